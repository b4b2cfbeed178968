// Moves traffic cars that the player has left behind to the streets ahead, or into the street where the player has
// stopped.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"

namespace {

// Metres. While the player is driving, cars farther behind or to the side are moved to the streets ahead.
constexpr float maxBehind = 120, maxBeside = 150;

using NodeRoute = std::vector<Ref<TrafficSystemNode>>;

bool WouldHit(vec3 player, const TrafficSystemNode& from, const TrafficSystemNode& to) {
  constexpr float minClearance = 2.2f;  // metres
  const vec3 start = from.transform->WorldPosition(), end = to.transform->WorldPosition();
  return ground::FlatLength(Lerp(start, end, FractionAlong(player, start, end)) - player) < minClearance;
}

constexpr float viewDistance = 150;  // metres; cars farther away don't count as in view

// Finds the route on which a player who has stopped sees a car for as long as possible.
class EntranceSearch {
 public:
  explicit EntranceSearch(vec3 player) : player(player) {}

  // Returns the best route from a position out of view. Empty if none leads into view without hitting the player.
  // `hiddenNodes` is the number of nodes before the car comes into view.
  NodeRoute RouteFrom(const TrafficSystemNode& point, int& hiddenNodes) {
    constexpr int minSeen = 2;  // nodes in view
    best.clear();
    mostSeen = minSeen - 1;
    NodeRoute route;
    Follow(point, route, 0);
    const auto isSeen = [this](const auto& node) { return IsSeen(*node); };
    hiddenNodes = int(std::ranges::find_if(best, isSeen) - best.begin());
    return best;
  }

 private:
  // Tries all routes on from a node. `seen` counts the nodes in view so far.
  void Follow(const TrafficSystemNode& at, NodeRoute& route, int seen) {
    constexpr size_t maxNodes = 12;
    if (seen > mostSeen) {
      mostSeen = seen;
      best = route;
    }
    if (route.size() == maxNodes) return;
    for (const auto* nodes : {&at.m_connectedNodes, &at.m_connectedChangeLaneNodes})
      for (const auto& next : *nodes) {
        if (!next || WouldHit(player, at, *next)) continue;
        route.push_back(next);
        Follow(*next, route, seen + IsSeen(*next));
        route.pop_back();
      }
  }
  bool IsSeen(const TrafficSystemNode& node) {
    const auto [known, isNew] = inView.try_emplace(&node);
    const vec3 there = node.transform->WorldPosition();
    if (isNew) known->second = glm::distance(there, player) < viewDistance && PlayersView::CanSee(there);
    return known->second;
  }

  vec3 player;
  NodeRoute best;
  int mostSeen = 0;
  std::map<const TrafficSystemNode*, bool> inView;
};

}  // namespace

// In a scene without lanes, a car can only reappear where it was.
bool TrafficAgentUpdateManager::CanRelocate(const CachedAgent& record) const {
  return record.cachedVehicle && !_cachedRoadPieces.empty();
}

// Returns an inactive car that should be driving: it was too far away, has been removed, or couldn't be placed when the
// mission began. If there is none and the player is moving, returns the active car that is farthest out of the way,
// unless it is in view.
CachedAgent* TrafficAgentUpdateManager::FindLeftBehind(vec3 player, vec3 forward, bool moving) {
  CachedAgent* farthest = nullptr;
  float farthestAway = 0;
  const bool tooFew = std::ranges::count_if(cachedAgents, &CachedAgent::IsActive) < wantedCars;
  for (CachedAgent& record : cachedAgents) {
    if (!record.cachedGameObject || !CanRelocate(record)) continue;
    const bool wasPlaced = record.cachedVehicle->vehicleState == TrafficAgent::VehicleState::Moving;
    if (!record.IsActive() && (wasPlaced || tooFew)) return &record;
    if (!wasPlaced || !moving) continue;
    const vec3 there = record.cachedTransform->WorldPosition() - player;
    const float along = glm::dot(there, forward), beside = glm::length(there - forward * along);
    const float away = std::max(-along - maxBehind, beside - maxBeside);  // metres beyond these limits
    if (away <= farthestAway) continue;
    farthestAway = away;
    farthest = &record;
  }
  return farthest && !PlayersView::CanSee(farthest->cachedTransform->WorldPosition()) ? farthest : nullptr;
}

bool TrafficAgentUpdateManager::IsFree(vec3 at, const CachedAgent& newcomer) const {
  constexpr float minSpacing = 19;  // metres
  return std::ranges::none_of(cachedAgents, [&](const CachedAgent& other) {
    return &other != &newcomer && other.IsActive() && other.cachedTransform &&
           glm::distance(other.cachedTransform->WorldPosition(), at) < minSpacing;
  });
}

// Unlike IsFree(), this ignores cars that wait on the other side of the street.
bool TrafficAgentUpdateManager::LaneIsFree(const TrafficSystemNode& from, const TrafficSystemNode& to,
                                           const CachedAgent& newcomer) const {
  constexpr float clearInLane = 19;   // metres to a car in the same lane
  constexpr float clear = 7;          // metres to any other car
  constexpr float laneHalfWidth = 3;  // metres to the side, up to which a car counts as in the same lane
  const vec3 point = from.transform->WorldPosition(), way = to.transform->WorldPosition() - point;
  const vec3 right = glm::normalize(vec3(way.z, 0, -way.x));
  return std::ranges::none_of(cachedAgents, [&](const CachedAgent& other) {
    if (&other == &newcomer || !other.IsActive() || !other.cachedTransform) return false;
    const vec3 there = other.cachedTransform->WorldPosition() - point;
    const float away = glm::length(there);
    return away < clear || (away < clearInLane && std::abs(glm::dot(there, right)) < laneHalfWidth);
  });
}

void TrafficAgentUpdateManager::FindSpawnPoints() {
  for (const auto& piece : RoadPieces())
    if (piece)
      for (const auto& node : piece->m_primaryRightLaneNodes)
        if (node) spawnPoints.push_back({node->transform->WorldPosition(), node});
}

void TrafficAgentUpdateManager::RelocateOne(vec3 player, vec3 forward, float speed) {
  constexpr float minDistance = 150, farthest = 420, streetHalfWidth = 14;  // metres
  static_assert(farthest < minVehicleDistance, "cars farther away are switched off at once");
  constexpr float movingSpeed = 5;  // m/s; a slower player would see the car disappear
  constexpr int tries = 20;
  CachedAgent* record = FindLeftBehind(player, forward, speed > movingSpeed);
  if (!record) return;
  if (spawnPoints.empty()) FindSpawnPoints();

  // Prefers the street ahead, then those that the player may turn into.
  std::vector<const SpawnPoint*> street, sideStreets, around;
  for (const SpawnPoint& point : spawnPoints) {
    const vec3 there = point.at - player;
    const float distance = glm::length(there), along = glm::dot(there, forward);
    if (distance < minDistance || distance > farthest) continue;
    const float beside = glm::length(there - forward * along);
    if (along > 0 && beside < streetHalfWidth)
      street.push_back(&point);
    else if (along > 0 && beside < maxBeside)
      sideStreets.push_back(&point);
    else
      around.push_back(&point);
  }
  for (const auto* candidates : {&street, &sideStreets, &around}) {
    if (candidates == &around && record->IsActive()) return;  // it may as well stay where it is
    for (int i = 0; i < tries && !candidates->empty(); ++i) {
      const SpawnPoint& point = *Random::OneOf(*candidates);
      if (!point.node || !IsFree(point.at, *record) || PlayersView::WouldNotice(point.at)) continue;
      return Relocate(*record, *point.node);
    }
  }
}

void TrafficAgentUpdateManager::Relocate(CachedAgent& record, TrafficSystemNode& node, const NodeRoute& route) {
  record.cachedGameObject->SetActive(false);
  record.cachedVehicle->PlaceOn(node, route);
  record.cachedVehicle->GameStarted();
  record.SyncFromTransformImmediate();
  activeChanged = true;
}

// Checks some of the nearby spawn points in each call, over and over, because the player may look elsewhere.
void TrafficAgentUpdateManager::FindEntrances(vec3 player) {
  constexpr float nearest = 20, farthest = 340, maxMoved = 10;  // metres
  static_assert(farthest < minVehicleDistance, "cars farther away are switched off at once");
  constexpr int perCall = 15;
  if (glm::distance(player, searchedFrom) > maxMoved) entrances.clear();
  searchedFrom = player;
  if (spawnPoints.empty()) FindSpawnPoints();
  EntranceSearch search(player);
  int checked = 0;
  for (size_t i = 0; i < spawnPoints.size() && checked < perCall; ++i) {
    lastChecked = (lastChecked + 1) % spawnPoints.size();
    const SpawnPoint& point = spawnPoints[lastChecked];
    const float away = glm::distance(point.at, player);
    if (!point.node || away < nearest || away > farthest) continue;
    ++checked;
    std::erase_if(entrances, [&](const Entrance& known) { return known.from == &point; });
    if (PlayersView::WouldNotice(point.at)) continue;
    int hiddenNodes = 0;
    const NodeRoute route = search.RouteFrom(*point.node, hiddenNodes);
    if (!route.empty()) entrances.push_back({&point, route, hiddenNodes});
  }
}

// While the player isn't moving, the street would gradually become empty, since cars that leave it spread over the
// whole city. So a car from far away is sent around the next corner.
void TrafficAgentUpdateManager::SendOneIntoView(vec3 player) {
  constexpr float farAway = 250;  // metres
  constexpr int enough = 12;      // cars in view; if there are that many, no others are sent
  constexpr int queue = 8;  // cars waiting at lights; behind so many, another one would only make the queue longer
  constexpr int nearbyNodes = 3;  // so few nodes that there is no traffic light on the way
  int inView = 0, stoppedInView = 0, waiting = 0;
  std::vector<std::pair<float, CachedAgent*>> far;
  for (CachedAgent& record : cachedAgents) {
    if (!record.IsActive() || !record.cachedGameObject || !CanRelocate(record)) continue;
    const TrafficSystemVehicle& car = *record.cachedVehicle;
    const vec3 there = record.cachedTransform->WorldPosition();
    const float away = glm::distance(there, player);
    const bool isNoticed = PlayersView::WouldNotice(there);
    const bool isInView = isNoticed && away < viewDistance;
    inView += isInView;
    stoppedInView += isInView && car.IsStopped();
    waiting += !isNoticed && car.FollowsRoute() && car.IsStopped();
    if (car.IsHeldUp()) return;  // by the player; the other lane must stay free for cars that pass
    if (away > farAway && car.vehicleState == TrafficAgent::VehicleState::Moving) far.emplace_back(away, &record);
  }
  FindEntrances(player);
  if (inView + stoppedInView / 3 >= enough) return;  // stationary cars count more, since they need room to drive on

  // Prefers cars in queues: they are missed least, and the cars behind them can move up.
  std::ranges::sort(far, std::greater(),
                    [](const auto& car) { return std::pair(car.second->cachedVehicle->IsStopped(), car.first); });
  const auto unseen = std::ranges::find_if(
      far, [](const auto& car) { return !PlayersView::WouldNotice(car.second->cachedTransform->WorldPosition()); });
  if (unseen == far.end()) return;
  CachedAgent& record = *unseen->second;

  // Chooses the shortest route.
  const Entrance* chosen = nullptr;
  for (const Entrance& entrance : entrances) {
    if (chosen && chosen->hiddenNodes <= entrance.hiddenNodes) continue;
    if (waiting >= queue && entrance.hiddenNodes > nearbyNodes) continue;
    if (!entrance.from->node || !entrance.route.front() || PlayersView::WouldNotice(entrance.from->at)) continue;
    if (LaneIsFree(*entrance.from->node, *entrance.route.front(), record)) chosen = &entrance;
  }
  if (chosen) Relocate(record, *chosen->from->node, chosen->route);
}
