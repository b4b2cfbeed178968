// Cars that the player has left behind come back on the streets ahead of him.
#include "game/city/traffic/PlayersView.h"
#include "game/city/traffic/TrafficAgentUpdateManager.h"
#include "game/city/traffic/TrafficSystemPiece.h"

// Without lanes it can only come back where it stood.
bool TrafficAgentUpdateManager::ComesBackAhead(const CachedAgent& agent) const {
  return agent.cachedVehicle && !_cachedRoadPieces.empty();
}

void TrafficAgentUpdateManager::BringBackOne(vec3 player, vec3 way) {
  // Metres. From `seenFrom` on a car is a few pixels wide.
  constexpr float unseenFrom = 150, seenFrom = 280, farthest = 420, clearOfOthers = 25;
  constexpr int tries = 12;
  const auto record = std::ranges::find_if(cachedAgents, [this](const CachedAgent& agent) {
    return !agent.IsActive() && agent.cachedGameObject && ComesBackAhead(agent) &&
           agent.cachedVehicle->vehicleState == TrafficAgent::VehicleState::Moving;
  });
  if (record == cachedAgents.end()) return;
  if (places.empty())
    for (const auto& piece : RoadPieces())
      if (piece)
        for (const auto& node : piece->m_primaryRightLaneNodes)
          if (node) places.push_back({node->transform->WorldPosition(), node});

  std::vector<const Place*> ahead, around;
  for (const Place& place : places) {
    const vec3 there = place.at - player;
    const float distance = glm::length(there);
    if (distance < unseenFrom || distance > farthest) continue;
    (glm::dot(there, way) > distance * 0.6f ? ahead : around).push_back(&place);
  }
  const auto isFree = [&](vec3 at) {
    return std::ranges::none_of(cachedAgents, [&](const CachedAgent& other) {
      return other.IsActive() && other.cachedTransform &&
             glm::distance(other.cachedTransform->WorldPosition(), at) < clearOfOthers;
    });
  };
  for (const auto* some : {&ahead, &around})
    for (int i = 0; i < tries && !some->empty(); ++i) {
      const Place& place = *(*some)[size_t(Random::Range(0, int(some->size())))];
      if (!place.node || !isFree(place.at)) continue;
      if (glm::distance(place.at, player) < seenFrom && PlayersView::Sees(place.at)) continue;
      record->cachedVehicle->PlaceOn(*place.node);
      record->cachedVehicle->GameStarted();
      record->SyncFromTransformImmediate();
      changed = true;
      return;
    }
}
