#pragma once
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Spawns traffic as a mission does, leaving the player room to move off. `density`: fraction of the usual number of
// cars, at least 0.35.
inline void FillStreets(VKX_CarControllerV3& player, float density) {
  constexpr float room = 35;  // metres
  GameplayManager::Instance()->currentCar = &player;
  auto* traffic = TrafficAgentUpdateManager::Instance();
  traffic->SpawnTrafficForMission(player.object, {}, std::nullopt, room, density);
  traffic->SetIsgameStarted(true);
}
