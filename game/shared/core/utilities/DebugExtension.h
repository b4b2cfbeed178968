#pragma once
#include "game/Game.h"

namespace standardmodules::Utils {

struct EditorUtils {
  static bool IsDevMode();  // setting "development"; off in the game that players get
};

}  // namespace standardmodules::Utils

// Log lines by topic, for developers. Players' devices only write them if `showLogInDevice` is set.
class DebugExtension {
 public:
  enum LogType { None = 0, System = 1, Gameplay = 2, Animation = 4, AI = 8, GUI = 16, Player = 32, All = 0xFFFF };
  static inline bool showLogInDevice = false;
  static inline int logLevel = All;  // the topics that developers want to read

  static void LogLevel(const std::string& message, LogType logType);
};
