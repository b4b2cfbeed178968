#include "game/shared/liveevents/difficulty/DDAGameLoop.h"

#include "engine/base/Format.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/liveevents/gameloop/GameLoopRegistry.h"

namespace StandardModules::DynamicDifficulty::Generic {
namespace {
const AtStartup registerDifficultyLoop(StartupPhase::BeforeFirstScene, DDAGameLoopRegistrar::Register);
}

bool DDAGameLoopDefaults::IsValidGamePhase(const std::string& category) {
  return Parse<GamePhase>(UpperCase(category)).has_value();
}

std::string DDAGameLoopDefaults::ResolveVariantTag() {
  return fmt::format("v{}", BaseDynamicDifficultyController::GameLoopVariant());
}

void DDAGameLoopRegistrar::Register() {
  GameLoopRegistry::Register({.LoopId = difficultyLoop,
                              .ConfigProvider = [] { return Remote().GameLoopConfig; },
                              .FallbackSequence = {},
                              .IsValidEntry = DDAGameLoopDefaults::IsValidGamePhase,
                              .DebugLabel = "DDA Loop",
                              .DebugTagProvider = DDAGameLoopDefaults::ResolveVariantTag,
                              .RequireExplicitModeKey = true});
}

}  // namespace StandardModules::DynamicDifficulty::Generic
