// Cars that the player has left behind come back on the streets ahead of him, or into the one where he stands.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystemPiece.h"

namespace {

// Metres around a player who drives on: cars farther behind or aside are moved to the streets that he comes to.
constexpr float behindHim = 120, besideHim = 150;

using Way = std::vector<Ref<TrafficSystemNode>>;

bool LeadsThrough(vec3 player, const TrafficSystemNode& from, const TrafficSystemNode& to) {
  constexpr float ownLane = 2.2f;  // metres
  const vec3 start = from.transform->WorldPosition(), end = to.transform->WorldPosition();
  return ground::FlatLength(Lerp(start, end, ShareOfLeg(player, start, end)) - player) < ownLane;
}

constexpr float inSight = 150;  // metres

// Finds the way on which a player who stands still sees a car for as long as possible.
class WaysIntoView {
 public:
  explicit WaysIntoView(vec3 player) : player(player) {}

  // The way from a hidden place; empty if none leads into view, or only through the player. `hidden` counts the nodes
  // up to where he sees it.
  Way From(const TrafficSystemNode& place, int& hidden) {
    constexpr int seenAtLeast = 2;
    best.clear();
    mostSeen = seenAtLeast - 1;
    Way way;
    Follow(place, way, 0);
    const auto isSeen = [this](const auto& node) { return IsSeen(*node); };
    hidden = int(std::ranges::find_if(best, isSeen) - best.begin());
    return best;
  }

 private:
  void Follow(const TrafficSystemNode& at, Way& way, int seen) {
    constexpr size_t longest = 12;  // nodes
    if (seen > mostSeen) {
      mostSeen = seen;
      best = way;
    }
    if (way.size() == longest) return;
    for (const auto* nodes : {&at.m_connectedNodes, &at.m_connectedChangeLaneNodes})
      for (const auto& next : *nodes) {
        if (!next || LeadsThrough(player, at, *next)) continue;
        way.push_back(next);
        Follow(*next, way, seen + IsSeen(*next));
        way.pop_back();
      }
  }
  bool IsSeen(const TrafficSystemNode& node) {
    const auto [known, isNew] = inView.try_emplace(&node);
    const vec3 there = node.transform->WorldPosition();
    if (isNew) known->second = glm::distance(there, player) < inSight && PlayersView::Sees(there);
    return known->second;
  }

  vec3 player;
  Way best;
  int mostSeen = 0;
  std::map<const TrafficSystemNode*, bool> inView;
};

}  // namespace

// Without lanes a car can only come back where it stood.
bool TrafficAgentUpdateManager::ComesBackAhead(const CachedAgent& agent) const {
  return agent.cachedVehicle && !_cachedRoadPieces.empty();
}

// A car that was switched off because it was far away; else, for a player who drives on, one that he can't see and
// won't meet: the farthest from his way.
CachedAgent* TrafficAgentUpdateManager::LeftBehind(vec3 player, vec3 way, bool drivesOn) {
  CachedAgent* farthest = nullptr;
  float most = 0;
  // Not every car found a place when the mission began.
  const bool tooFew = std::ranges::count_if(cachedAgents, &CachedAgent::IsActive) < wantedCars;
  for (CachedAgent& agent : cachedAgents) {
    if (!agent.cachedGameObject || !ComesBackAhead(agent)) continue;
    const bool onTheWay = agent.cachedVehicle->vehicleState == TrafficAgent::VehicleState::Moving;
    if (!agent.IsActive() && (onTheWay || tooFew)) return &agent;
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

// Cars that wait on the other side of the street are not in the way.
bool TrafficAgentUpdateManager::LaneIsFree(const TrafficSystemNode& from, const TrafficSystemNode& to,
                                           const CachedAgent& comer) const {
  constexpr float clearInLane = 19, clear = 7, lane = 3;  // metres
  const vec3 place = from.transform->WorldPosition(), way = to.transform->WorldPosition() - place;
  const vec3 right = glm::normalize(vec3(way.z, 0, -way.x));
  return std::ranges::none_of(cachedAgents, [&](const CachedAgent& other) {
    if (&other == &comer || !other.IsActive() || !other.cachedTransform) return false;
    const vec3 there = other.cachedTransform->WorldPosition() - place;
    const float away = glm::length(there);
    return away < clear || (away < clearInLane && std::abs(glm::dot(there, right)) < lane);
  });
}

void TrafficAgentUpdateManager::FindPlaces() {
  for (const auto& piece : RoadPieces())
    if (piece)
      for (const auto& node : piece->m_primaryRightLaneNodes)
        if (node) places.push_back({node->transform->WorldPosition(), node});
}

void TrafficAgentUpdateManager::BringBackOne(vec3 player, vec3 way, float speed) {
  constexpr float unseenFrom = 150, farthest = 420, ownStreet = 14;  // metres
  static_assert(farthest < leastVehicleDistance, "cars farther away are switched off at once");
  constexpr float drivesOn = 5;  // m/s; slower, he sees who is taken away
  constexpr int tries = 20;
  CachedAgent* record = LeftBehind(player, way, speed > drivesOn);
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
      if (!place.node || !IsFree(place.at, *record) || PlayersView::Notices(place.at)) continue;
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

// Looks at some of the places around in each call, again and again: the player may look elsewhere.
void TrafficAgentUpdateManager::LookForEntrances(vec3 player) {
  constexpr float nearest = 20, farthest = 340, elsewhere = 10;  // metres
  static_assert(farthest < leastVehicleDistance, "cars farther away are switched off at once");
  constexpr int atOnce = 15;
  if (glm::distance(player, std::exchange(entrancesOf, player)) > elsewhere) entrances.clear();
  if (places.empty()) FindPlaces();
  WaysIntoView ways(player);
  int looked = 0;
  for (size_t i = 0; i < places.size() && looked < atOnce; ++i) {
    nextPlace = (nextPlace + 1) % places.size();
    const Place& place = places[nextPlace];
    const float away = glm::distance(place.at, player);
    if (!place.node || away < nearest || away > farthest) continue;
    ++looked;
    std::erase_if(entrances, [&](const Entrance& known) { return known.from == &place; });
    if (PlayersView::Notices(place.at)) continue;
    int hidden = 0;
    if (Way way = ways.From(*place.node, hidden); !way.empty()) entrances.push_back({&place, way, hidden});
  }
}

// A player who stands still would see his street become empty, since cars that leave it spread over the whole city. So
// a car from far away comes round the next corner.
void TrafficAgentUpdateManager::SendOneIntoView(vec3 player) {
  constexpr float farAway = 250;  // metres
  constexpr int enough = 12, queue = 8;
  constexpr int nextToHim = 3;  // nodes: no light on the way
  int seen = 0, standing = 0, waiting = 0;
  std::vector<std::pair<float, CachedAgent*>> far;
  for (CachedAgent& agent : cachedAgents) {
    if (!agent.IsActive() || !agent.cachedGameObject || !ComesBackAhead(agent)) continue;
    const TrafficSystemVehicle& car = *agent.cachedVehicle;
    const vec3 there = agent.cachedTransform->WorldPosition();
    const float away = glm::distance(there, player);
    const bool isNoticed = PlayersView::Notices(there);
    seen += isNoticed && away < inSight;
    standing += isNoticed && away < inSight && car.IsStopped();
    waiting += !isNoticed && car.FollowsRoute() && car.IsStopped();
    if (car.IsHeldUp()) return;  // by the player: the other lane has to be free for those who pass him
    if (away > farAway && car.vehicleState == TrafficAgent::VehicleState::Moving) far.emplace_back(away, &agent);
  }
  LookForEntrances(player);
  if (seen + standing / 3 >= enough) return;  // those who stand count more: they need room to drive on

  // Cars in a queue are missed least, and those behind them get on sooner.
  std::ranges::sort(far, std::greater(),
                    [](const auto& one) { return std::pair(one.second->cachedVehicle->IsStopped(), one.first); });
  const auto unseen = std::ranges::find_if(
      far, [](const auto& one) { return !PlayersView::Notices(one.second->cachedTransform->WorldPosition()); });
  if (unseen == far.end()) return;
  CachedAgent& agent = *unseen->second;

  // The shortest way first. Where many wait at lights already, others would only make the queue longer.
  const Entrance* chosen = nullptr;
  for (const Entrance& entrance : entrances) {
    if (chosen && chosen->hidden <= entrance.hidden) continue;
    if (waiting >= queue && entrance.hidden > nextToHim) continue;
    if (!entrance.from->node || !entrance.route.front() || PlayersView::Notices(entrance.from->at)) continue;
    if (LaneIsFree(*entrance.from->node, *entrance.route.front(), agent)) chosen = &entrance;
  }
  if (chosen) Bring(agent, *chosen->from->node, chosen->route);
}
