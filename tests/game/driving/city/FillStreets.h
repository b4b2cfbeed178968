#pragma once
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Traffic as in a mission of this player: a share of all its cars, 0.35 at least, which leaves him room to set out.
inline void FillStreets(VKX_CarControllerV3& player, float share) {
  constexpr float room = 35;  // metres
  GameplayManager::Instance()->currentCar = &player;
  auto* traffic = TrafficAgentUpdateManager::Instance();
  traffic->SpawnTrafficForMission(player.object, {}, std::nullopt, room, share);
  traffic->SetIsgameStarted(true);
}
