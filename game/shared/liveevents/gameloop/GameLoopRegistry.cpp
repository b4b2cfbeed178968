#include "game/shared/liveevents/gameloop/GameLoopRegistry.h"

#include "engine/base/Format.h"
#include "engine/base/OrderedMap.h"

namespace StandardModules::GameLoop {
namespace {

// By loop id, in the order of their registration.
OrderedMap<std::string, GameLoopRegistration>& Registrations() {
  static OrderedMap<std::string, GameLoopRegistration> registrations;
  return registrations;
}

}  // namespace

void GameLoopRegistry::Register(GameLoopRegistration registration) {
  registration.LoopId = std::string(Trimmed(registration.LoopId));
  if (registration.LoopId.empty()) throw std::invalid_argument("A game loop needs a loop id.");
  const std::string id = registration.LoopId;
  Registrations()[id] = std::move(registration);
}

void GameLoopRegistry::InitializeAll() {
  for (const auto& [id, loop] : Registrations()) {
    GameLoopManager::RegisterPresentation(id, loop.DebugLabel, loop.DebugTagProvider);
    GameLoopManager::Initialize(id, loop.ConfigProvider ? loop.ConfigProvider() : "", loop.FallbackSequence,
                                loop.IsValidEntry, loop.RequireExplicitModeKey);
  }
}

}  // namespace StandardModules::GameLoop
