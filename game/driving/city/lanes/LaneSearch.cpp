// Finds the shortest way over the lanes.
#include <queue>

#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/LaneNetwork.h"

using namespace ground;

namespace {

// `beforeWall` has to be more than `clearOfWall` (LaneLine.cpp), where the middle of that turn is.
constexpr float beforeWall = 24;    // from a crossing with closed land behind it to where a car begins to turn round
constexpr float turningRound = 60;  // a detour of up to this length is better than turning round
constexpr float turningOff = 4;     // the same for a bend
static_assert(turningRound > 2 * beforeWall, "no way gets shorter by turning round");

}  // namespace

// Reaches the ways one after the other, the nearest end first.
struct LaneNetwork::Search {
  struct Reached {
    float metres = INFINITY;  // to the end of the way
    std::optional<size_t> before;
  };
  using Next = std::pair<float, size_t>;  // metres, way

  const LaneNetwork& city;
  const Open& open;
  std::vector<Reached> reached = std::vector<Reached>(city.ways.size());
  std::priority_queue<Next, std::vector<Next>, std::greater<>> next = {};

  void Reach(size_t way, float metres, std::optional<size_t> before) {
    if (!open.ways[way] || metres >= reached[way].metres) return;
    reached[way] = {metres, before};
    next.push({metres, way});
  }
  void BeginOn(size_t crossing, vec3 car, vec3 heading) {
    for (size_t i = 0; i < city.ways.size(); ++i) {
      if (city.ways[i].begins != crossing) continue;
      const vec3 there = city.ways[i].At(0) - car;
      constexpr float behind = -0.2f;  // cosine between the car's heading and the way to the lane
      const float turn = FlatDot(Unit(there), heading) < behind ? turningRound : 0;
      Reach(i, glm::length(there) + turn + city.ways[i].Length(), std::nullopt);
    }
  }
  void GoOnFrom(size_t number, float metres) {
    const Way& way = city.ways[number];
    const bool closed = !open.crossings[way.ends];
    if (!closed)
      for (const Link& link : way.links) {
        const Way& onto = city.ways[link.way];
        const bool bends = FlatDot(way.Direction(1), onto.Direction(0)) < sameDirection;
        const float between = glm::distance(way.At(1), onto.At(0));
        Reach(link.way, metres + between + (bends ? turningOff : 0) + onto.Length(), number);
      }
    // Before a wall it neither drives to the end of this side nor from the beginning of the other. In a short street
    // that saves less than is counted here: see TurnBeforeWalls().
    if (way.opposite)
      Reach(*way.opposite, metres + turningRound - (closed ? 2 * beforeWall : 0) + city.ways[*way.opposite].Length(),
            number);
  }
  std::vector<Leg> LegsTo(size_t last) const {
    std::vector<Leg> legs;
    for (std::optional<size_t> way = last; way; way = reached[*way].before) legs.push_back({*way});
    std::reverse(legs.begin(), legs.end());
    return legs;
  }
};

std::vector<LaneNetwork::Leg> LaneNetwork::Shortest(const Place& car, vec3 at, vec3 heading, const Place& goal, vec3 to,
                                                    const Open& open) const {
  constexpr float across = 0.35f;  // cosine: a car that stands across the street may go either way
  Search search{*this, open};
  float best = INFINITY;
  std::vector<Leg> found;
  std::vector<Place::Beside> starts;  // ways on which the car already is
  for (const Place::Beside& b : car.beside) {
    const Way& way = ways[b.way];
    if (FlatDot(way.Direction(b.share), heading) <= -across) continue;
    starts.push_back(b);
    for (const Place::Beside& g : goal.beside)  // just ahead, on this side of the street or the other
      for (const bool same : {true, false}) {
        if (same ? g.way != b.way : g.way != way.opposite) continue;
        const float share = same ? g.share : 1 - g.share, metres = (share - b.share) * way.Length();
        if (metres <= 0 || metres >= best) continue;
        best = metres;
        found = {{b.way, b.share, share}};
      }
    search.Reach(b.way, (1 - b.share) * way.Length(), std::nullopt);
  }
  if (car.crossing) search.BeginOn(*car.crossing, at, heading);

  std::optional<Leg> last;  // by which the goal is reached
  const auto arrive = [&](size_t way, float share, float metres) {
    if (metres >= best) return;
    best = metres;
    last = {way, 0, share};
  };
  while (!search.next.empty()) {
    const auto [metres, way] = search.next.top();
    search.next.pop();
    if (metres > search.reached[way].metres) continue;
    // Where the car stands on this way, a goal ahead was found above, and one behind it isn't reached by driving on.
    const bool begun =
        !search.reached[way].before && std::ranges::any_of(starts, [&](const auto& start) { return start.way == way; });
    for (const Place::Beside& g : goal.beside)
      if (!begun && g.way == way) arrive(way, g.share, metres - (1 - g.share) * ways[way].Length());
    if (goal.crossing && ways[way].ends == *goal.crossing) arrive(way, 1, metres + glm::distance(ways[way].At(1), to));
    search.GoOnFrom(way, metres);
  }
  if (!last) return found;

  found = search.LegsTo(last->way);
  found.back().to = last->to;
  for (const Place::Beside& start : starts)
    if (start.way == found.front().way) found.front().from = start.share;
  TurnBeforeWalls(found, open);
  return found;
}

void LaneNetwork::TurnBeforeWalls(std::vector<Leg>& legs, const Open& open) const {
  for (size_t i = 0; i + 1 < legs.size(); ++i) {
    const Way& way = ways[legs[i].way];
    if (open.crossings[way.ends]) continue;
    constexpr float mostCut = 0.45f;  // of a street: in a short one the car turns round just beyond the middle
    const float cut = std::min(mostCut, beforeWall / way.Length());
    legs[i].to = std::max(legs[i].from, 1 - cut);
    legs[i + 1].from = std::min(legs[i + 1].to, 1 - legs[i].to);
  }
}
