// Cars that the player has left behind come back on the streets ahead of him, or into the one where he stands.
#include "game/city/traffic/PlayersView.h"
#include "game/city/traffic/TrafficAgentUpdateManager.h"
#include "game/city/traffic/TrafficSystemPiece.h"

namespace {

// Where a player who drives on is soon: streets farther aside or behind lend their cars to these. Metres.
constexpr float behindHim = 120, besideHim = 150;

using Way = std::vector<Ref<TrafficSystemNode>>;

bool LeadsThrough(vec3 player, const TrafficSystemNode& from, const TrafficSystemNode& to) {
  constexpr float ownLane = 2.2f;  // metres
  const vec3 start = from.transform->WorldPosition(), way = to.transform->WorldPosition() - start;
  const float share = Clamp01(glm::dot(player - start, way) / std::max(glm::dot(way, way), 0.01f));
  return glm::length(vec2((start + way * share - player).x, (start + way * share - player).z)) < ownLane;
}

constexpr float inSight = 150;  // metres

// By lot, from a hidden place to where the player sees it for a while; empty where it does not lead there, or to him.
// Counts the nodes at which he sees it.
Way WayIntoView(const TrafficSystemNode& from, vec3 player, int& seen) {
  constexpr size_t longest = 7, beyond = 8;  // nodes
  constexpr int seenAtLeast = 2;
  Way way;
  const auto isSeen = [&](const TrafficSystemNode& node) {
    const vec3 there = node.transform->WorldPosition();
    return glm::distance(there, player) < inSight && PlayersView::Sees(there);
  };
  seen = 0;
  const TrafficSystemNode* at = &from;
  while (seen < seenAtLeast) {
    Way next = at->m_connectedNodes;
    next.insert(next.end(), at->m_connectedChangeLaneNodes.begin(), at->m_connectedChangeLaneNodes.end());
    std::erase(next, nullptr);
    if (next.empty() || way.size() == longest) return {};
    const Ref<TrafficSystemNode> chosen = Random::OneOf(next);
    if (LeadsThrough(player, *at, *chosen)) return {};
    way.push_back(chosen);
    at = chosen.Get();
    seen += isSeen(*at);
  }
  for (size_t i = 0; i < beyond && !at->m_connectedNodes.empty() && at->m_connectedNodes.front(); ++i) {
    const TrafficSystemNode* next = at->m_connectedNodes.front().Get();
    if (LeadsThrough(player, *at, *next)) return {};
    at = next;
    seen += isSeen(*at);
  }
  return way;
}

}  // namespace

// Without lanes it can only come back where it stood.
bool TrafficAgentUpdateManager::ComesBackAhead(const CachedAgent& agent) const {
  return agent.cachedVehicle && !_cachedRoadPieces.empty();
}

// One that distance has switched off; else, for a player who drives on, one that he can't see and won't meet: the
// farthest from his way.
CachedAgent* TrafficAgentUpdateManager::LeftBehind(vec3 player, vec3 way, bool drivesOn) {
  CachedAgent* farthest = nullptr;
  float most = 0;
  const int driving = int(std::ranges::count_if(cachedAgents, &CachedAgent::IsActive));  // the first places were few
  for (CachedAgent& agent : cachedAgents) {
    if (!agent.cachedGameObject || !ComesBackAhead(agent)) continue;
    const bool onTheWay = agent.cachedVehicle->vehicleState == TrafficAgent::VehicleState::Moving;
    if (!agent.IsActive() && (onTheWay || driving < wantedCars)) return &agent;
    if (!onTheWay || !drivesOn) continue;
    const vec3 there = agent.cachedTransform->WorldPosition() - player;
    const float along = glm::dot(there, way), beside = glm::length(there - way * along);
    const float away = std::max(-along - behindHim, beside - besideHim);
    if (away <= most) continue;
    most = away;
    farthest = &agent;
  }
  return farthest && !PlayersView::Sees(farthest->cachedTransform->WorldPosition()) ? farthest : nullptr;
}

bool TrafficAgentUpdateManager::IsFree(vec3 at, const CachedAgent& comer) const {
  constexpr float clearOfOthers = 19;  // metres
  return std::ranges::none_of(cachedAgents, [&](const CachedAgent& other) {
    return &other != &comer && other.IsActive() && other.cachedTransform &&
           glm::distance(other.cachedTransform->WorldPosition(), at) < clearOfOthers;
  });
}

void TrafficAgentUpdateManager::FindPlaces() {
  for (const auto& piece : RoadPieces())
    if (piece)
      for (const auto& node : piece->m_primaryRightLaneNodes)
        if (node) places.push_back({node->transform->WorldPosition(), node});
}

void TrafficAgentUpdateManager::BringBackOne(vec3 player, vec3 way, float speed) {
  // Metres. From `seenFrom` on a car is a few pixels wide.
  constexpr float unseenFrom = 150, seenFrom = 280, farthest = 420, ownStreet = 14;
  constexpr int tries = 20;
  CachedAgent* record = LeftBehind(player, way, speed > 5);
  if (!record) return;
  if (places.empty()) FindPlaces();

  // The street that he drives along comes first, then those that he may turn into.
  std::vector<const Place*> street, crossing, around;
  for (const Place& place : places) {
    const vec3 there = place.at - player;
    const float distance = glm::length(there), along = glm::dot(there, way);
    if (distance < unseenFrom || distance > farthest) continue;
    const float beside = glm::length(there - way * along);
    if (along > 0 && beside < ownStreet)
      street.push_back(&place);
    else
      (along > 0 && beside < besideHim ? crossing : around).push_back(&place);
  }
  for (const auto* some : {&street, &crossing, &around}) {
    if (some == &around && record->IsActive()) return;  // it may as well stay
    for (int i = 0; i < tries && !some->empty(); ++i) {
      const Place& place = *Random::OneOf(*some);
      if (!place.node || !IsFree(place.at, *record)) continue;
      if (glm::distance(place.at, player) < seenFrom && PlayersView::Sees(place.at)) continue;
      return Bring(*record, *place.node);
    }
  }
}

void TrafficAgentUpdateManager::Bring(CachedAgent& record, TrafficSystemNode& node, const Way& route) {
  record.cachedGameObject->SetActive(false);
  record.cachedVehicle->PlaceOn(node, route);
  record.cachedVehicle->GameStarted();
  record.SyncFromTransformImmediate();
  changed = true;
}

// Few lanes lead into a short street, so those that do are kept for as long as he stands there.
void TrafficAgentUpdateManager::LookForEntrances(vec3 player) {
  constexpr float nearest = 50, elsewhere = 10;  // metres
  constexpr size_t most = 16;
  constexpr int tries = 8;
  if (glm::distance(player, std::exchange(entrancesOf, player)) > elsewhere) entrances.clear();
  if (places.empty()) FindPlaces();
  std::vector<const Place*> around;
  for (const Place& place : places)
    if (const float away = glm::distance(place.at, player); away > nearest && away < inSight) around.push_back(&place);
  for (int i = 0; i < tries && !around.empty(); ++i) {
    const Place* place = Random::OneOf(around);
    if (!place->node || PlayersView::Sees(place->at)) continue;
    int seen = 0;
    if (Way way = WayIntoView(*place->node, player, seen); !way.empty()) entrances.push_back({place, way, seen});
  }
  std::ranges::stable_sort(entrances, std::greater(), &Entrance::seen);
  if (entrances.size() > most) entrances.resize(most);
}

// Whoever stands would see his street fall asleep: what leaves it spreads over the whole city. A car from far away
// comes round the next corner instead.
void TrafficAgentUpdateManager::SendOneIntoView(vec3 player) {
  constexpr float farAway = 250;  // metres
  constexpr int enough = 10;
  int seen = 0;
  CachedAgent* farthest = nullptr;
  float most = farAway;
  for (CachedAgent& agent : cachedAgents) {
    if (!agent.IsActive() || !agent.cachedGameObject || !ComesBackAhead(agent)) continue;
    const vec3 there = agent.cachedTransform->WorldPosition();
    const float away = glm::distance(there, player);
    seen += away < inSight && PlayersView::Sees(there);
    if (away <= most || agent.cachedVehicle->vehicleState != TrafficAgent::VehicleState::Moving) continue;
    most = away;
    farthest = &agent;
  }
  if (seen >= enough || !farthest || PlayersView::Sees(farthest->cachedTransform->WorldPosition())) return;

  LookForEntrances(player);
  std::vector<const Entrance*> open;
  for (const Entrance& entrance : entrances)
    if (IsFree(entrance.from->at, *farthest) && !PlayersView::Sees(entrance.from->at)) open.push_back(&entrance);
  if (open.empty()) return;
  const Entrance& chosen = *Random::OneOf(open);
  if (chosen.from->node) Bring(*farthest, *chosen.from->node, chosen.route);
}
