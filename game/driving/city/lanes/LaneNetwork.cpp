#include "game/driving/city/lanes/LaneNetwork.h"

#include "engine/assets/Content.h"
#include "engine/base/Json.h"
#include "game/driving/city/lanes/GroundPlane.h"

using namespace ground;

namespace {

constexpr float maxFromLane = 15;     // a position this close to a lane is on its street
constexpr float junctionRadius = 26;  // from the centre of a junction to where its lanes begin

}  // namespace

const LaneNetwork& LaneNetwork::OfCity() {
  static const LaneNetwork city = [] {
    std::vector<Lane> lanes;
    Guard("[LaneNetwork]", [&] {
      for (const std::string& error : FromJson(ParseJson(Content::ReadOrThrow("city/lanes.json"), "lanes"), lanes))
        LogError("[LaneNetwork] city/lanes.json: {}", error);
    });
    return LaneNetwork(lanes);
  }();
  return city;
}

LaneNetwork::LaneNetwork(const std::vector<Lane>& lanes) {
  struct Member {
    size_t way;
    int lane;
  };
  std::map<std::string, Member> members;
  for (const Lane& lane : lanes) {
    if (lane.nodes.size() < 2) continue;
    const Spline line(lane.nodes);
    // Compares the lane with the outermost one of each way so far, because content lists lanes from the middle of the
    // street outwards.
    const auto sideBySide = [&](const Way& way) {
      const Spline& outermost = way.lanes.back();
      return glm::distance(outermost.At(0), line.At(0)) < Lane::besideNext &&
             glm::distance(outermost.At(outermost.Length()), line.At(line.Length())) < Lane::besideNext &&
             glm::dot(outermost.Direction(0), line.Direction(0)) > sameDirection;
    };
    const size_t way = size_t(std::find_if(ways.begin(), ways.end(), sideBySide) - ways.begin());
    if (way == ways.size()) ways.emplace_back();
    members[lane.name] = {way, int(ways[way].lanes.size())};
    ways[way].lanes.push_back(line);
    for (const vec3& node : lane.nodes) ways[way].bounds.Add(node);
  }
  for (const Lane& lane : lanes)
    for (const LaneTurn& turn : lane.next)
      if (members.count(lane.name) && members.count(turn.lane)) {
        const Member &from = members[lane.name], &to = members[turn.lane];
        ways[from.way].links.push_back({to.way, from.lane, to.lane});
      }
  FindOpposites();
  FindJunctions();
}

int LaneNetwork::Way::NearestLane(float fraction, vec3 position) const {
  int nearest = 0;
  for (int i = 1; i < int(lanes.size()); ++i)
    if (glm::distance(At(fraction, i), position) < glm::distance(At(fraction, nearest), position)) nearest = i;
  return nearest;
}

void LaneNetwork::FindOpposites() {
  for (size_t i = 0; i < ways.size(); ++i)
    for (size_t k = 0; k < ways.size(); ++k)
      if (k != i && glm::distance(ways[i].At(0), ways[k].At(1)) < Lane::besideOncoming &&
          glm::distance(ways[i].At(1), ways[k].At(0)) < Lane::besideOncoming)
        ways[i].opposite = k;
}

// All ways that continue from the end of a way begin at the same junction.
void LaneNetwork::FindJunctions() {
  std::vector<size_t> group(ways.size());  // the same number for all ways that begin at one junction
  std::iota(group.begin(), group.end(), size_t(0));
  const auto join = [&](size_t a, size_t b) {
    const size_t from = group[a], to = group[b];
    for (size_t& g : group)
      if (g == from) g = to;
  };
  for (const Way& way : ways) {
    std::optional<size_t> previous = way.opposite;  // also begins where this way ends
    for (const Link& link : way.links) {
      if (previous) join(link.way, *previous);
      previous = link.way;
    }
  }
  std::map<size_t, size_t> junctionOfGroup;
  std::vector<Bounds> junctionBounds;
  for (size_t i = 0; i < ways.size(); ++i) {
    const auto [found, isNew] = junctionOfGroup.try_emplace(group[i], junctionBounds.size());
    if (isNew) junctionBounds.emplace_back();
    ways[i].startJunction = found->second;
    junctionBounds[found->second].Add(ways[i].At(0));
  }
  for (Way& way : ways) {
    const std::optional<size_t> next = way.links.empty() ? way.opposite : way.links.front().way;
    way.endJunction = next ? ways[*next].startJunction : junctionBounds.size();
    if (!next) junctionBounds.emplace_back();  // a dead end
    junctionBounds[way.endJunction].Add(way.At(1));
  }
  for (const Bounds& place : junctionBounds) junctions.push_back(place.Centre());
}

const LaneNetwork::Open& LaneNetwork::OpenIn(uint32_t areas) const {
  constexpr float sampleSpacing = 25, searchRadius = 2.5f, exactRadius = 0.2f;
  if (openCache.areas == areas && openCache.ways.size() == ways.size()) return openCache;
  openCache = {areas, {}, {}};
  for (const Way& way : ways) {
    const int samples = std::max(2, int(way.Length() / sampleSpacing));
    bool open = true;
    for (int i = 0; i <= samples && open; ++i)
      open = Navigation::Nearest(way.At(float(i) / float(samples)), searchRadius, areas).has_value();
    openCache.ways.push_back(open);
  }
  for (const vec3& middle : junctions) {  // `exactRadius`: an open area may begin right beside a closed junction
    const auto ground = Navigation::Nearest(middle, searchRadius);
    openCache.junctions.push_back(ground && Navigation::Nearest(*ground, exactRadius, areas));
  }
  return openCache;
}

LaneNetwork::Place LaneNetwork::Find(vec3 position, const Open& open) const {
  constexpr float pastEnd = 1.5f;    // beyond this distance from the end of a lane, a position belongs to the junction
  constexpr float pastDeadEnd = 12;  // the same if the junction is closed, and can't be used
  constexpr float maxHeightDifference = 4;
  Place found;
  for (size_t i = 0; i < ways.size(); ++i) {
    const Way& way = ways[i];
    const Bounds around{way.bounds.low - maxFromLane, way.bounds.high + maxFromLane};
    if (!open.ways[i] || !around.Contains(position)) continue;
    const float at = way.lanes.front().Nearest(position);
    const vec3 offset = position - way.lanes.front().At(at);
    const size_t closerJunction = at * 2 < way.Length() ? way.startJunction : way.endJunction;
    const float maxPastEnd = open.junctions[closerJunction] ? pastEnd : pastDeadEnd;
    const bool pastItsEnds = std::abs(FlatDot(offset, way.lanes.front().Direction(at))) > maxPastEnd;
    if (pastItsEnds || std::abs(offset.y) > maxHeightDifference || FlatLength(offset) > maxFromLane) continue;
    found.onWays.push_back({i, at / way.Length(), FlatLength(offset)});
  }
  if (!found.onWays.empty()) {  // keep only both directions of the nearest street
    const auto nearest = *std::min_element(found.onWays.begin(), found.onWays.end(),
                                           [](const auto& a, const auto& b) { return a.away < b.away; });
    std::erase_if(found.onWays,
                  [&](const auto& b) { return b.way != nearest.way && b.way != ways[nearest.way].opposite; });
    return found;
  }
  float nearest = junctionRadius;
  for (size_t i = 0; i < junctions.size(); ++i)
    if (const float away = glm::distance(junctions[i], position); open.junctions[i] && away < nearest) {
      nearest = away;
      found.junction = i;
    }
  return found;
}

std::vector<vec3> LaneNetwork::FindRoute(vec3 car, vec3 heading, vec3 goal, uint32_t openAreas) const {
  if (ways.empty()) return {};
  const Open& open = OpenIn(openAreas);
  const Place start = Find(car, open), end = Find(goal, open);
  if ((start.onWays.empty() && !start.junction) || (end.onWays.empty() && !end.junction)) return {};
  if (start.junction && start.junction == end.junction) return {car, goal};
  const vec3 ahead = FlatUnit(heading);
  const std::vector<Leg> legs = Shortest(start, car, ahead, end, goal, open);
  return legs.empty() ? std::vector<vec3>() : Draw(legs, car, ahead, goal, start, end);
}

std::optional<float> LaneNetwork::CompareDirection(vec3 position, vec3 direction) const {
  // The ends of a lane don't count, because they are also the nearest points for positions on the junction beyond them.
  constexpr float ignoredAtEnds = 1;
  constexpr float margin = 5;  // ways farther away than this aren't searched
  float nearest = 2.2f;        // half the width of a lane
  std::optional<float> cosine;
  for (const Way& way : ways)
    for (const Spline& lane : way.lanes) {
      if (!Bounds{way.bounds.low - margin, way.bounds.high + margin}.Contains(position)) continue;
      const float at = lane.Nearest(position), away = FlatLength(position - lane.At(at));
      if (away >= nearest || at < ignoredAtEnds || at > lane.Length() - ignoredAtEnds) continue;
      nearest = away;
      cosine = FlatDot(lane.Direction(at), FlatUnit(direction));
    }
  return cosine;
}

std::optional<LaneNetwork::LanePoint> LaneNetwork::Beside(vec3 position, vec3 direction) const {
  float nearest = maxFromLane;
  std::optional<LanePoint> found;
  for (const Way& way : ways)
    for (const Spline& lane : way.lanes) {
      if (!Bounds{way.bounds.low - maxFromLane, way.bounds.high + maxFromLane}.Contains(position)) continue;
      const float at = lane.Nearest(position), away = FlatLength(position - lane.At(at));
      if (away >= nearest || FlatDot(lane.Direction(at), FlatUnit(direction)) < sameDirection) continue;
      nearest = away;
      found = {lane.At(at), lane.Direction(at)};
    }
  return found;
}
