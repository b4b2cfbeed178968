#pragma once
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

constexpr const char* difficultyLoop = "DDA_MAIN";

// The loop of phases for dynamic difficulty adjustment (DDA), which the remote value GameLoopConfig sets.
struct DDAGameLoopDefaults {
  // An example of such a loop
  static constexpr const char* TenPhaseSequence[] = {"VERYEASY",    "VERYEASY", "EASY",     "BALANCED", "CHALLENGING",
                                                     "CHALLENGING", "VERYHARD", "VERYHARD", "BALANCED", "EASY"};
  static bool IsValidGamePhase(const std::string& category);  // ignores case
  static std::string ResolveVariantTag();                     // "v1" for variant 1 of the experiment
};

struct DDAGameLoopRegistrar {
  static void Register();
};

}  // namespace StandardModules::DynamicDifficulty::Generic
