#pragma once
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

constexpr const char* difficultyLoop = "DDA_MAIN";

// DDA is dynamic difficulty adjustment. This is its loop of ten games, as in the remote value GameLoopConfig, and the
// entries that are valid in such a loop.
struct DDAGameLoopDefaults {
  static constexpr const char* TenPhaseSequence[] = {"VERYEASY",    "VERYEASY", "EASY",     "BALANCED", "CHALLENGING",
                                                     "CHALLENGING", "VERYHARD", "VERYHARD", "BALANCED", "EASY"};
  static bool IsValidGamePhase(const std::string& category);  // ignores case
  static std::string ResolveVariantTag();                     // "v1" for variant 1 of the experiment
};

struct DDAGameLoopRegistrar {
  static void Register();  // before the first scene
};

}  // namespace StandardModules::DynamicDifficulty::Generic
