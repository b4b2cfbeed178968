#include "game/city/guidance/LaneNetwork.h"

#include <queue>

#include "engine/assets/Content.h"
#include "engine/base/Json.h"
#include "game/city/guidance/GroundPlane.h"

using namespace ground;

namespace {

constexpr float besideLane = 7.5f;    // between neighbouring lanes of one direction, at most
constexpr float besideStreet = 15;    // from a lane to anything on its street
constexpr float aroundCrossing = 26;  // from the middle of a crossing to where lanes begin
constexpr float beforeWall = 24;      // from a crossing with closed land behind it to where one begins to turn round
constexpr float clearOfWall = 12;     // and to the middle of that turn
constexpr float turningRound = 60;    // as long a detour is better than turning round
constexpr float turningOff = 4;       // the same for a bend
constexpr float pointsEvery = 4;
constexpr float ontoLane = 22;  // to get from the car to its lane
constexpr float offLane = 7;    // from the lane to the goal: at the kerb cars are parked before it

float Smooth(float t) {
  t = Clamp01(t);
  return t * t * (3 - 2 * t);
}

// A bend that leaves one lane and joins another in their directions.
void AddBend(std::vector<vec3>& line, vec3 from, vec3 out, vec3 to, vec3 in, float reach) {
  const float length = glm::distance(from, to) + reach;
  const int pieces = std::max(2, int(length / 2));
  for (int i = 1; i < pieces; ++i) {
    const float t = float(i) / float(pieces), left = 1 - t;
    line.push_back(left * left * left * from + 3 * left * left * t * (from + out * reach) +
                   3 * left * t * t * (to - in * reach) + t * t * t * to);
  }
}

// Round a place in the middle of the street, as wide as a car has to turn. False where there is no room for that.
bool AddTurningCircle(std::vector<vec3>& line, vec3 from, vec3 out, vec3 to, vec3 place) {
  constexpr float radius = 4.5f, beforeMiddle = 0.5f, insideKerb = 1;
  constexpr int pieces = 7;
  const vec3 right(out.z, 0, -out.x), street = (from + to) * 0.5f;
  const float ahead = std::max(FlatDot(place - street, out) - beforeMiddle, radius);
  const vec3 middle = street + out * ahead;
  std::vector<vec3> circle;
  for (int i = 0; i <= pieces; ++i) {
    const float turned = glm::pi<float>() * float(i) / pieces;
    circle.push_back(middle + radius * (right * std::cos(turned) + out * std::sin(turned)));
    if (!Navigation::Nearest(circle.back(), insideKerb)) return false;
  }
  const float reach = glm::distance(from, circle.front()) / 2;
  AddBend(line, from, out, circle.front(), out, reach);
  line.insert(line.end(), circle.begin(), circle.end());
  AddBend(line, circle.back(), -out, to, -out, reach);
  return true;
}

// How far a bend reaches along both lanes, so that it comes close to a part of a circle.
float ReachOf(vec3 from, vec3 out, vec3 to, vec3 in) {
  const float distance = glm::distance(from, to), ahead = FlatDot(out, in);
  if (ahead < -0.7f) return 11;  // round the middle of the crossing
  const float turn = std::acos(glm::clamp(ahead, -1.f, 1.f));
  return turn < 0.05f ? distance / 3 : distance * (2.f / 3) * std::tan(turn / 4) / std::sin(turn / 2);
}

}  // namespace

const LaneNetwork& LaneNetwork::OfCity() {
  static const LaneNetwork city = [] {
    std::vector<Lane> lanes;
    Guard("[WayPointTracker]", [&] {
      for (const std::string& fault : FromJson(ParseJson(Content::Need("city/lanes.json"), "lanes"), lanes))
        LogError("[WayPointTracker] lanes: {}", fault);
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
    const auto sideBySide = [&](const Way& way) {
      const Spline& last = way.lanes.back();
      return glm::distance(last.At(0), line.At(0)) < besideLane &&
             glm::distance(last.At(last.Length()), line.At(line.Length())) < besideLane &&
             glm::dot(last.Direction(0), line.Direction(0)) > 0.7f;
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

// The two directions of a street.
void LaneNetwork::JoinSides() {
  constexpr float apart = 9;
  for (size_t i = 0; i < ways.size(); ++i)
    for (size_t k = 0; k < ways.size(); ++k)
      if (k != i && glm::distance(ways[i].At(0), ways[k].At(1)) < apart &&
          glm::distance(ways[i].At(1), ways[k].At(0)) < apart)
        ways[i].opposite = k;
}

// Whatever leads on from a way begins at the crossing at which it ends.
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
    if (next) places[way.ends].Add(way.At(1));
    if (!next) places.emplace_back().Add(way.At(1));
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
  constexpr float beyondEnds = 1.5f, beforeClosed = 12, upAndDown = 4;
  Place found;
  for (size_t i = 0; i < ways.size(); ++i) {
    const Way& way = ways[i];
    const Bounds around{way.bounds.low - besideStreet, way.bounds.high + besideStreet};
    if (!open.ways[i] || !around.Contains(place)) continue;
    const float at = way.lanes.front().Nearest(place);
    const vec3 apart = place - way.lanes.front().At(at);
    const bool deadEnd = !open.crossings[at * 2 < way.Length() ? way.begins : way.ends];
    const bool pastItsEnds =
        std::abs(FlatDot(apart, way.lanes.front().Direction(at))) > (deadEnd ? beforeClosed : beyondEnds);
    if (pastItsEnds || std::abs(apart.y) > upAndDown || FlatLength(apart) > besideStreet) continue;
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

std::vector<LaneNetwork::Leg> LaneNetwork::Shortest(const Place& car, vec3 at, vec3 heading, const Place& goal, vec3 to,
                                                    const Open& open) const {
  constexpr float across = 0.35f;  // who stands so much across the street may go either way
  struct Reached {
    float metres = INFINITY;  // to the end of the way
    std::optional<size_t> before;
  };
  std::vector<Reached> reached(ways.size());
  std::priority_queue<std::pair<float, size_t>, std::vector<std::pair<float, size_t>>, std::greater<>> next;
  const auto reach = [&](size_t way, float metres, std::optional<size_t> before) {
    if (!open.ways[way] || metres >= reached[way].metres) return;
    reached[way] = {metres, before};
    next.push({metres, way});
  };

  float best = INFINITY;
  std::vector<Leg> found;
  std::vector<std::pair<size_t, float>> starts;  // ways on which the car already is, and where
  const auto mayGo = [&](const Place::Beside& b) { return FlatDot(ways[b.way].Direction(b.share), heading) > -across; };
  for (const Place::Beside& b : car.beside) {
    if (!mayGo(b)) continue;
    starts.push_back({b.way, b.share});
    const float left = (1 - b.share) * ways[b.way].Length();
    for (const Place::Beside& g : goal.beside)  // just ahead, on this side of the street or the other
      for (const bool same : {true, false}) {
        if (same ? g.way != b.way : g.way != ways[b.way].opposite) continue;
        const float share = same ? g.share : 1 - g.share, metres = (share - b.share) * ways[b.way].Length();
        if (metres > 0 && metres < best) {
          best = metres;
          found = {{b.way, b.share, share}};
        }
      }
    reach(b.way, left, std::nullopt);
  }
  if (car.crossing)
    for (size_t i = 0; i < ways.size(); ++i) {
      if (ways[i].begins != *car.crossing) continue;
      const vec3 there = ways[i].At(0) - at;
      const float turn = FlatDot(Unit(there), heading) < -0.2f ? turningRound : 0;
      reach(i, glm::length(there) + turn + ways[i].Length(), std::nullopt);
    }

  std::optional<size_t> last;  // way by which the goal is reached
  float lastShare = 1;
  while (!next.empty()) {
    const auto [metres, way] = next.top();
    next.pop();
    if (metres > reached[way].metres) continue;
    const bool begun = std::any_of(starts.begin(), starts.end(), [&](const auto& s) { return s.first == way; }) &&
                       !reached[way].before;
    if (!begun)
      for (const Place::Beside& g : goal.beside)
        if (const float there = metres - (1 - g.share) * ways[way].Length(); g.way == way && there < best) {
          best = there;
          last = way;
          lastShare = g.share;
        }
    if (goal.crossing && ways[way].ends == *goal.crossing)
      if (const float there = metres + glm::distance(ways[way].At(1), to); there < best) {
        best = there;
        last = way;
        lastShare = 1;
      }
    const bool closed = !open.crossings[ways[way].ends];
    if (!closed)
      for (const Link& link : ways[way].links) {
        const bool bends = FlatDot(ways[way].Direction(1), ways[link.way].Direction(0)) < 0.7f;
        const float between = glm::distance(ways[way].At(1), ways[link.way].At(0));
        reach(link.way, metres + between + (bends ? turningOff : 0) + ways[link.way].Length(), way);
      }
    if (const auto back = ways[way].opposite)
      reach(*back, metres + turningRound - (closed ? 2 * beforeWall : 0) + ways[*back].Length(), way);
  }
  if (!last) return found;

  found.clear();
  for (std::optional<size_t> way = last; way; way = reached[*way].before) found.push_back({*way});
  std::reverse(found.begin(), found.end());
  found.back().to = lastShare;
  for (const auto& [way, share] : starts)
    if (way == found.front().way) found.front().from = share;
  for (size_t i = 0; i + 1 < found.size(); ++i) {  // before a wall
    const Way& way = ways[found[i].way];
    if (open.crossings[way.ends]) continue;
    const float cut = std::min(0.45f, beforeWall / way.Length());
    found[i].to = std::max(found[i].from, 1 - cut);
    found[i + 1].from = std::min(found[i + 1].to, 1 - found[i].to);
  }
  return found;
}

std::vector<vec3> LaneNetwork::Draw(const std::vector<Leg>& legs, vec3 car, vec3 heading, vec3 goal, const Place& start,
                                    const Place& end) const {
  const auto nearestLane = [&](const Leg& leg, float share, vec3 place) {
    int nearest = 0;
    for (int i = 1; i < int(ways[leg.way].lanes.size()); ++i)
      if (glm::distance(ways[leg.way].At(share, i), place) < glm::distance(ways[leg.way].At(share, nearest), place))
        nearest = i;
    return nearest;
  };
  std::vector<vec3> line;
  int lane = start.crossing ? 0 : nearestLane(legs.front(), legs.front().from, car);
  if (start.crossing) {
    const vec3 joins = ways[legs.front().way].At(0), in = ways[legs.front().way].Direction(0);
    line.push_back(car);
    AddBend(line, car, heading, joins, in, glm::distance(car, joins) / 3);
  }
  size_t firstLeg = 0;
  for (size_t i = 0; i < legs.size(); ++i) {
    const Leg& leg = legs[i];
    const Way& way = ways[leg.way];

    // The lane from which one can turn off, and that into which one does.
    int leave = lane, join = 0;
    const bool turnsRound = i + 1 < legs.size() && way.opposite == legs[i + 1].way;
    if (turnsRound) leave = 0;
    if (i + 1 < legs.size() && !turnsRound) {
      int fewest = 100;
      for (const Link& link : way.links)
        if (link.way == legs[i + 1].way && std::abs(link.lane - lane) < fewest) {
          fewest = std::abs(link.lane - lane);
          leave = link.lane;
          join = link.nextLane;
        }
    }
    const int pieces = std::max(1, int((leg.to - leg.from) * way.Length() / pointsEvery));
    for (int k = 0; k <= pieces; ++k) {
      const float done = float(k) / float(pieces), share = Lerp(leg.from, leg.to, done);
      line.push_back(Lerp(way.At(share, lane), way.At(share, leave), Smooth((done - 0.1f) / 0.5f)));
    }
    if (i == 0) firstLeg = line.size();
    lane = join;
    if (i + 1 == legs.size()) break;
    const Way& next = ways[legs[i + 1].way];
    const vec3 to = next.At(legs[i + 1].from, join), in = next.Direction(legs[i + 1].from, join),
               out = way.Direction(leg.to, leave);
    const vec3 leaves = line.back();
    const vec3 turnsAt = leg.to < 1 ? way.At(1) - out * clearOfWall : crossings[way.ends];
    if (!turnsRound || !AddTurningCircle(line, leaves, out, to, turnsAt))
      AddBend(line, leaves, out, to, in, ReachOf(leaves, out, to, in));
  }

  // From the car over to its lane, and from the lane over to the goal.
  if (end.crossing) line.push_back(goal);
  const auto shift = [&](size_t from, int step, size_t count, vec3 by, float within) {
    float metres = 0;
    vec3 before = line[from];
    for (size_t i = 0; i < count; ++i) {
      vec3& point = line[size_t(int(from) + int(i) * step)];
      metres += glm::distance(point, before);
      before = point;
      point += by * (1 - Smooth(metres / within));
    }
  };
  const auto room = [&](size_t from, size_t to, float wanted) {
    float metres = 0;
    for (size_t i = from + 1; i <= to; ++i) metres += glm::distance(line[i - 1], line[i]);
    return std::max(std::min(metres, wanted), 0.1f);
  };
  if (!start.crossing) shift(0, 1, firstLeg, car - line.front(), room(0, firstLeg - 1, ontoLane));
  if (!end.crossing) {
    const size_t last = line.size() - 1;
    const Leg& leg = legs.back();
    const float length = (leg.to - leg.from) * ways[leg.way].Length();
    const size_t count = std::min(line.size(), size_t(length / pointsEvery) + 1);
    shift(last, -1, count, goal - line.back(), room(last + 1 - count, last, offLane));
  }
  return line;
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
  float nearest = 2.2f;  // half a lane
  std::optional<float> agrees;
  for (const Way& way : ways)
    for (const Spline& lane : way.lanes) {
      if (!Bounds{way.bounds.low - 5.f, way.bounds.high + 5.f}.Contains(place)) continue;
      const float at = lane.Nearest(place), away = FlatLength(place - lane.At(at));
      if (away >= nearest || at < 1 || at > lane.Length() - 1) continue;
      nearest = away;
      agrees = FlatDot(lane.Direction(at), FlatUnit(direction));
    }
  return agrees;
}
