#pragma once
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

constexpr const char* difficultyLoop = "DDA_MAIN";

// The difficulties that a loop may consist of.
struct DDAGameLoopDefaults {
  static constexpr const char* TenPhaseSequence[] = {"VERYEASY",    "VERYEASY", "EASY",     "BALANCED", "CHALLENGING",
                                                     "CHALLENGING", "VERYHARD", "VERYHARD", "BALANCED", "EASY"};
  static bool IsValidGamePhase(const std::string& category);  // in capitals or not
  static std::string ResolveVariantTag();                     // "v1": the variant that this player got
};

struct DDAGameLoopRegistrar {
  static void Register();  // before the first scene
};

}  // namespace StandardModules::DynamicDifficulty::Generic
