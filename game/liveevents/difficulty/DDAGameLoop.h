#pragma once
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

constexpr const char* difficultyLoop = "DDA_MAIN";

// What a row of difficulties may consist of.
struct DDAGameLoopDefaults {
  static constexpr const char* TenPhaseSequence[] = {"VERYEASY",    "VERYEASY", "EASY",     "BALANCED", "CHALLENGING",
                                                     "CHALLENGING", "VERYHARD", "VERYHARD", "BALANCED", "EASY"};
  static bool IsValidGamePhase(const std::string& category);  // in capitals or not
  static std::string ResolveVariantTag();                     // "v1": the variant in which this player is
};

struct DDAGameLoopRegistrar {
  static void Register();  // before the first scene
};

}  // namespace StandardModules::DynamicDifficulty::Generic
