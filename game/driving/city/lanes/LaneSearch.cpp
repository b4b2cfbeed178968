// Finds the shortest route along the lanes.
#include <queue>

#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/LaneNetwork.h"

using namespace ground;

namespace {

constexpr float uTurnCost = 60;  // extra metres that a U-turn counts as; a shorter detour is preferred
constexpr float turnCost = 4;    // the same for other turns

}  // namespace

// Dijkstra's algorithm: reaches the ways in order of the distance to their ends.
struct LaneNetwork::Search {
  static_assert(uTurnCost > 2 * uTurnStart, "no way gets shorter by turning round");
  struct Reached {
    float metres = INFINITY;  // from the car to the end of the way
    std::optional<size_t> previous;
  };
  using Next = std::pair<float, size_t>;  // metres, way

  const LaneNetwork& city;
  const Open& open;
  std::vector<Reached> reached = std::vector<Reached>(city.ways.size());
  std::priority_queue<Next, std::vector<Next>, std::greater<>> frontier = {};

  void Reach(size_t way, float metres, std::optional<size_t> previous) {
    if (!open.ways[way] || metres >= reached[way].metres) return;
    reached[way] = {metres, previous};
    frontier.push({metres, way});
  }
  void BeginOn(size_t junction, vec3 car, vec3 heading) {
    for (size_t i = 0; i < city.ways.size(); ++i) {
      if (city.ways[i].startJunction != junction) continue;
      const vec3 toLane = city.ways[i].At(0) - car;
      constexpr float behind = -0.2f;  // cosine between the heading and the direction to the lane
      const float turn = FlatDot(Unit(toLane), heading) < behind ? uTurnCost : 0;
      Reach(i, glm::length(toLane) + turn + city.ways[i].Length(), std::nullopt);
    }
  }
  void ExpandFrom(size_t index, float metres) {
    const Way& way = city.ways[index];
    const bool closed = !open.junctions[way.endJunction];
    if (!closed)
      for (const Link& link : way.links) {
        const Way& onto = city.ways[link.way];
        const bool bends = FlatDot(way.Direction(1), onto.Direction(0)) < sameDirection;
        const float acrossJunction = glm::distance(way.At(1), onto.At(0));
        Reach(link.way, metres + acrossJunction + (bends ? turnCost : 0) + onto.Length(), index);
      }
    // Before a closed junction the car drives neither to the end of this way nor from the start of the opposite one. On
    // a short street that saves less than assumed here: see PlaceUTurns().
    if (way.opposite)
      Reach(*way.opposite, metres + uTurnCost - (closed ? 2 * uTurnStart : 0) + city.ways[*way.opposite].Length(),
            index);
  }
  std::vector<Leg> LegsTo(size_t last) const {
    std::vector<Leg> legs;
    for (std::optional<size_t> way = last; way; way = reached[*way].previous) legs.push_back({*way});
    std::reverse(legs.begin(), legs.end());
    return legs;
  }
};

// The leg to a goal that is ahead on the same street, on this side or the other.
std::optional<LaneNetwork::Leg> LaneNetwork::GoalAhead(const std::vector<Place::OnWay>& starts,
                                                       const Place& goal) const {
  std::optional<Leg> shortest;
  for (const Place::OnWay& start : starts)
    for (const Place::OnWay& g : goal.onWays) {
      if (g.way != start.way && g.way != ways[start.way].opposite) continue;
      const Leg leg{start.way, start.fraction, g.way == start.way ? g.fraction : 1 - g.fraction};
      if (Metres(leg) > 0 && (!shortest || Metres(leg) < Metres(*shortest))) shortest = leg;
    }
  return shortest;
}

std::vector<LaneNetwork::Leg> LaneNetwork::Shortest(const Place& car, vec3 carPosition, vec3 heading, const Place& goal,
                                                    vec3 goalPosition, const Open& open) const {
  constexpr float across = 0.35f;  // cosine; a car that stands across the street may start in either direction
  std::vector<Place::OnWay> starts = car.onWays;  // ways that the car is already on
  std::erase_if(starts, [&](const Place::OnWay& start) {
    return FlatDot(ways[start.way].Direction(start.fraction), heading) <= -across;
  });
  Search search{*this, open};
  for (const Place::OnWay& start : starts)
    search.Reach(start.way, (1 - start.fraction) * ways[start.way].Length(), std::nullopt);
  if (car.junction) search.BeginOn(*car.junction, carPosition, heading);

  const std::optional<Leg> ahead = GoalAhead(starts, goal);
  float best = ahead ? Metres(*ahead) : INFINITY;
  std::optional<Leg> lastLeg;  // of the best route, unless that is `ahead`
  const auto arrive = [&](size_t way, float fraction, float metres) {
    if (metres >= best) return;
    best = metres;
    lastLeg = {way, 0, fraction};
  };
  while (!search.frontier.empty()) {
    const auto [metres, way] = search.frontier.top();
    search.frontier.pop();
    if (metres > search.reached[way].metres) continue;  // a shorter route has been found since
    // If the car starts on this way, GoalAhead() has found a goal ahead, and a goal behind it can't be reached by
    // driving on.
    const bool startedHere = !car.junction && !search.reached[way].previous;
    for (const Place::OnWay& g : goal.onWays)
      if (!startedHere && g.way == way) arrive(way, g.fraction, metres - (1 - g.fraction) * ways[way].Length());
    if (goal.junction && ways[way].endJunction == *goal.junction)
      arrive(way, 1, metres + glm::distance(ways[way].At(1), goalPosition));
    search.ExpandFrom(way, metres);
  }
  if (!lastLeg) return ahead ? std::vector{*ahead} : std::vector<Leg>();

  std::vector<Leg> legs = search.LegsTo(lastLeg->way);
  legs.back().to = lastLeg->to;
  for (const Place::OnWay& start : starts)
    if (start.way == legs.front().way) legs.front().from = start.fraction;
  PlaceUTurns(legs, open);
  return legs;
}

// U-turns at closed junctions happen on the street before them.
void LaneNetwork::PlaceUTurns(std::vector<Leg>& legs, const Open& open) const {
  for (size_t i = 0; i + 1 < legs.size(); ++i) {
    const Way& way = ways[legs[i].way];
    if (open.junctions[way.endJunction]) continue;
    constexpr float maxCut = 0.45f;  // fraction of the street; on a short one the car turns just past the middle
    const float cut = std::min(maxCut, uTurnStart / way.Length());
    legs[i].to = std::max(legs[i].from, 1 - cut);
    legs[i + 1].from = std::min(legs[i + 1].to, 1 - legs[i].to);
  }
}
