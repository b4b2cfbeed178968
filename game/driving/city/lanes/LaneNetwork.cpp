#include "game/driving/city/lanes/LaneNetwork.h"

#include "engine/assets/Content.h"
#include "engine/base/Json.h"
#include "game/driving/city/lanes/GroundPlane.h"

using namespace ground;

namespace {

constexpr float besideStreet = 15;    // from a lane to anything on its street
constexpr float aroundCrossing = 26;  // from the middle of a crossing to where lanes begin

}  // namespace

const LaneNetwork& LaneNetwork::OfCity() {
  static const LaneNetwork city = [] {
    std::vector<Lane> lanes;
    Guard("[LaneNetwork]", [&] {
      for (const std::string& fault : FromJson(ParseJson(Content::Need("city/lanes.json"), "lanes"), lanes))
        LogError("[LaneNetwork] city/lanes.json: {}", fault);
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
    // Each lane is compared with the last one of each way: the city lists them from the middle of the street outwards.
    const auto sideBySide = [&](const Way& way) {
      const Spline& last = way.lanes.back();
      return glm::distance(last.At(0), line.At(0)) < Lane::besideNext &&
             glm::distance(last.At(last.Length()), line.At(line.Length())) < Lane::besideNext &&
             glm::dot(last.Direction(0), line.Direction(0)) > sameDirection;
    };
    const auto same = std::find_if(ways.begin(), ways.end(), sideBySide);
    const size_t way = size_t(same - ways.begin());
    if (same == ways.end()) ways.emplace_back();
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
  JoinSides();
  FindCrossings();
}

int LaneNetwork::Way::NearestLane(float share, vec3 place) const {
  int nearest = 0;
  for (int i = 1; i < int(lanes.size()); ++i)
    if (glm::distance(At(share, i), place) < glm::distance(At(share, nearest), place)) nearest = i;
  return nearest;
}

// The two directions of a street.
void LaneNetwork::JoinSides() {
  for (size_t i = 0; i < ways.size(); ++i)
    for (size_t k = 0; k < ways.size(); ++k)
      if (k != i && glm::distance(ways[i].At(0), ways[k].At(1)) < Lane::besideOncoming &&
          glm::distance(ways[i].At(1), ways[k].At(0)) < Lane::besideOncoming)
        ways[i].opposite = k;
}

// All ways that lead on from a way begin at the crossing where that way ends.
void LaneNetwork::FindCrossings() {
  std::vector<size_t> group(ways.size());  // of the ways that begin at one crossing
  std::iota(group.begin(), group.end(), size_t(0));
  const auto join = [&](size_t a, size_t b) {
    const size_t from = group[a], to = group[b];
    for (size_t& g : group)
      if (g == from) g = to;
  };
  for (const Way& way : ways) {
    std::optional<size_t> first = way.opposite;
    for (const Link& link : way.links) {
      if (first) join(link.way, *first);
      first = link.way;
    }
  }
  std::map<size_t, size_t> numbers;
  std::vector<Bounds> places;
  for (size_t i = 0; i < ways.size(); ++i) {
    const auto [found, isNew] = numbers.try_emplace(group[i], places.size());
    if (isNew) places.emplace_back();
    ways[i].begins = found->second;
    places[found->second].Add(ways[i].At(0));
  }
  for (Way& way : ways) {
    const std::optional<size_t> next = way.links.empty() ? way.opposite : way.links.front().way;
    way.ends = next ? ways[*next].begins : places.size();
    if (!next) places.emplace_back();
    places[way.ends].Add(way.At(1));
  }
  for (const Bounds& place : places) crossings.push_back(place.Centre());
}

const LaneNetwork::Open& LaneNetwork::OpenIn(uint32_t areas) const {
  constexpr float sampled = 25, near = 2.5f, onIt = 0.2f;
  if (known.areas == areas && known.ways.size() == ways.size()) return known;
  known = {areas, {}, {}};
  for (const Way& way : ways) {
    const int samples = std::max(2, int(way.Length() / sampled));
    bool open = true;
    for (int i = 0; i <= samples && open; ++i)
      open = Navigation::Nearest(way.At(float(i) / float(samples)), near, areas).has_value();
    known.ways.push_back(open);
  }
  for (const vec3& middle : crossings) {  // open land may begin right beside a closed crossing
    const auto ground = Navigation::Nearest(middle, near);
    known.crossings.push_back(ground && Navigation::Nearest(*ground, onIt, areas));
  }
  return known;
}

LaneNetwork::Place LaneNetwork::Find(vec3 place, const Open& open) const {
  constexpr float pastEnd = 1.5f;    // farther on, a place belongs to the crossing
  constexpr float pastDeadEnd = 12;  // the same before closed land, where the crossing can't be used
  constexpr float aboveOrBelow = 4;
  Place found;
  for (size_t i = 0; i < ways.size(); ++i) {
    const Way& way = ways[i];
    const Bounds around{way.bounds.low - besideStreet, way.bounds.high + besideStreet};
    if (!open.ways[i] || !around.Contains(place)) continue;
    const float at = way.lanes.front().Nearest(place);
    const vec3 apart = place - way.lanes.front().At(at);
    const bool deadEnd = !open.crossings[at * 2 < way.Length() ? way.begins : way.ends];
    const bool pastItsEnds =
        std::abs(FlatDot(apart, way.lanes.front().Direction(at))) > (deadEnd ? pastDeadEnd : pastEnd);
    if (pastItsEnds || std::abs(apart.y) > aboveOrBelow || FlatLength(apart) > besideStreet) continue;
    found.beside.push_back({i, at / way.Length(), FlatLength(apart)});
  }
  if (!found.beside.empty()) {  // both directions of the nearest street
    const auto nearest = *std::min_element(found.beside.begin(), found.beside.end(),
                                           [](const auto& a, const auto& b) { return a.away < b.away; });
    std::erase_if(found.beside,
                  [&](const auto& b) { return b.way != nearest.way && b.way != ways[nearest.way].opposite; });
    return found;
  }
  float nearest = aroundCrossing;
  for (size_t i = 0; i < crossings.size(); ++i)
    if (const float away = glm::distance(crossings[i], place); open.crossings[i] && away < nearest) {
      nearest = away;
      found.crossing = i;
    }
  return found;
}

std::vector<vec3> LaneNetwork::FindWay(vec3 car, vec3 heading, vec3 goal, uint32_t openAreas) const {
  if (ways.empty()) return {};
  const Open& open = OpenIn(openAreas);
  const Place start = Find(car, open), end = Find(goal, open);
  if ((start.beside.empty() && !start.crossing) || (end.beside.empty() && !end.crossing)) return {};
  if (start.crossing && start.crossing == end.crossing) return {car, goal};
  const vec3 ahead = FlatUnit(heading);
  const std::vector<Leg> legs = Shortest(start, car, ahead, end, goal, open);
  return legs.empty() ? std::vector<vec3>() : Draw(legs, car, ahead, goal, start, end);
}

std::optional<float> LaneNetwork::Agrees(vec3 place, vec3 direction) const {
  constexpr float ends = 1;  // of a lane: nearest to them is also what lies beyond, on the crossing
  float nearest = 2.2f;      // half a lane
  std::optional<float> agrees;
  for (const Way& way : ways)
    for (const Spline& lane : way.lanes) {
      if (!Bounds{way.bounds.low - 5.f, way.bounds.high + 5.f}.Contains(place)) continue;
      const float at = lane.Nearest(place), away = FlatLength(place - lane.At(at));
      if (away >= nearest || at < ends || at > lane.Length() - ends) continue;
      nearest = away;
      agrees = FlatDot(lane.Direction(at), FlatUnit(direction));
    }
  return agrees;
}

std::optional<LaneNetwork::OnLane> LaneNetwork::Beside(vec3 place, vec3 direction) const {
  float nearest = besideStreet;
  std::optional<OnLane> found;
  for (const Way& way : ways)
    for (const Spline& lane : way.lanes) {
      if (!Bounds{way.bounds.low - besideStreet, way.bounds.high + besideStreet}.Contains(place)) continue;
      const float at = lane.Nearest(place), away = FlatLength(place - lane.At(at));
      if (away >= nearest || FlatDot(lane.Direction(at), FlatUnit(direction)) < sameDirection) continue;
      nearest = away;
      found = {lane.At(at), lane.Direction(at)};
    }
  return found;
}
