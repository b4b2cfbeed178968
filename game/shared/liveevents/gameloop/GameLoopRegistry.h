#pragma once
#include "game/shared/liveevents/gameloop/GameLoopManager.h"

namespace StandardModules::GameLoop {

// How a part of the game describes its loop.
struct GameLoopRegistration {
  std::string LoopId;
  std::function<std::string()> ConfigProvider;  // the text of its rows, asked for at each initialization
  GameLoopManager::Entries FallbackSequence;
  GameLoopManager::Validator IsValidEntry;  // none: every name is valid
  std::string DebugLabel;                   // instead of the id
  std::function<std::string()> DebugTagProvider;
  bool RequireExplicitModeKey = false;
};

// All loops of the game. Each is registered before the first scene, and gets its rows once the remote values are known.
class GameLoopRegistry {
 public:
  static void Register(GameLoopRegistration registration);  // replaces an earlier one; throws without an id
  static void InitializeAll();
};

}  // namespace StandardModules::GameLoop

using StandardModules::GameLoop::GameLoopRegistration;
using StandardModules::GameLoop::GameLoopRegistry;
