#include "tools/city/Course.h"

#include "engine/base/Spline.h"

using namespace engine;

namespace {

constexpr float gridAhead = 24;      // metres from the line of a round course to its grid, which lies beyond it
constexpr float firstWaypoint = 21;  // metres ahead of the grid
constexpr float lastWaypoint = 12;   // metres before the goal
constexpr float onStraights = 42;    // metres from waypoint to waypoint
constexpr float perWaypoint = 0.4f;  // radians that the road turns from one to the next in a bend
constexpr float sharp = 0.85f;       // cosine of the angle from which streets meet in a corner
constexpr float nearCurve = 13;      // metres from a crossing's middle to the curved street that begins at its kerb

vec2 Flat2(vec3 p) { return {p.x, p.z}; }

}  // namespace

Course::Course(const PlanLayout& layout, const TrackPlan& plan) : layout(layout), plan(plan) {
  if (plan.path.size() < 2) Fail("has no way", {0, 0});
  std::vector<vec2> path;
  for (const vec2 place : plan.path) path.push_back(OnStreet(place));
  if (plan.laps > 1) path.push_back(path.front());
  corners.push_back({path[0].x, layout.plan.ground, path[0].y});
  for (size_t i = 1; i < path.size(); ++i) Follow(path[i - 1], path[i]);
  RoundCorners();
  CheckRoad();
  LayTrack();
  const float lastRow =
      2 - TrackData::GridSlot(track.number, TrackData::gridSlots - 1).y;  // metres behind the start, and some room
  const vec3 ahead(std::sin(glm::radians(track.startAngle)), 0, std::cos(glm::radians(track.startAngle)));
  for (const float along : {toGate, 0.f, -lastRow})
    if (const vec2 place = Flat2(track.start + ahead * along); layout.RoadHalfWidth(place, false) == 0)
      Fail("has its grid on a crossing", place);
}

void Course::Fail(const std::string& what, vec2 place) const {
  throw std::runtime_error(
      fmt::format("{} {} \"{}\" {} at {:.0f}, {:.0f}", plan.mode, plan.number, plan.name, what, place.x, place.y));
}

// A place beside the grid means the nearest one on a curved street.
vec2 Course::OnStreet(vec2 place) const {
  for (const StreetPiece& piece : layout.pieces)
    if (piece.Holds(place)) return place;
  vec2 nearest(INFINITY);
  for (const CurvedStreet& curve : layout.plan.curves)
    for (const vec3& p : layout.Points(curve, 1))
      if (glm::distance(Flat2(p), place) < glm::distance(nearest, place)) nearest = Flat2(p);
  return nearest;
}

// Straight streets run along the grid.
bool Course::StraightRoad(vec2 from, vec2 to) const {
  if (std::min(std::abs(to.x - from.x), std::abs(to.y - from.y)) > 0.5f) return false;
  const int steps = int(glm::distance(from, to) / 3) + 1;
  for (int i = 0; i <= steps; ++i)
    if (layout.RoadHalfWidth(glm::mix(from, to, float(i) / float(steps))) == 0) return false;
  return true;
}

// Adds the way to the next place of the plan.
void Course::Follow(vec2 from, vec2 to) {
  float height = layout.plan.ground;
  const auto add = [&](vec3 p) {
    if (glm::distance(Flat2(corners.back()), Flat2(p)) > 0.5f) corners.push_back(p);
  };
  if (!StraightRoad(from, to))
    for (const CurvedStreet& curve : layout.plan.curves) {
      const std::vector<vec3> points = layout.Points(curve, 2);
      const auto nearest = [&](vec2 place) {
        size_t best = 0;
        for (size_t i = 0; i < points.size(); ++i)
          if (glm::distance(Flat2(points[i]), place) < glm::distance(Flat2(points[best]), place)) best = i;
        return best;
      };
      const size_t first = nearest(from), last = nearest(to);
      if (first == last || glm::distance(Flat2(points[first]), from) > nearCurve ||
          glm::distance(Flat2(points[last]), to) > nearCurve)
        continue;
      constexpr float close = 4;  // metres: nearer ones could lie behind where the course begins or ends
      for (size_t i = first; i != last; first < last ? ++i : --i)
        if (glm::distance(Flat2(points[i]), from) > close && glm::distance(Flat2(points[i]), to) > close)
          add(points[i]);
      height = points[last].y;
      break;
    }
  add({to.x, height, to.y});  // if no street leads there, CheckRoad says so
}

// Corners where streets meet become arcs that a car can drive, from the outside of the road to its inside and out
// again: wide roads give room for wide ones.
void Course::RoundCorners() {
  constexpr float reach = 3.6f;      // of an arc along both streets, as a multiple of half their width
  constexpr float outside = 0.3f;    // share of half the width that the way swings out before an arc
  constexpr float swingLength = 22;  // metres in which it does so
  const auto along = [&] {           // metres up to each corner
    std::vector<float> metres{0};
    for (size_t i = 1; i < corners.size(); ++i)
      metres.push_back(metres.back() + glm::distance(corners[i - 1], corners[i]));
    return metres;
  }();
  const auto at = [&](float metres) {
    const size_t i = size_t(std::clamp<long>(std::upper_bound(along.begin(), along.end(), metres) - along.begin(), 1,
                                             long(along.size()) - 1));
    return glm::mix(corners[i - 1], corners[i], Clamp01((metres - along[i - 1]) / (along[i] - along[i - 1])));
  };
  struct Meeting {
    size_t at;
    vec3 in, out;  // ways
  };
  std::vector<Meeting> meetings;
  for (size_t i = 1; i + 1 < corners.size(); ++i) {
    const vec3 in = glm::normalize(corners[i] - corners[i - 1]), out = glm::normalize(corners[i + 1] - corners[i]);
    if (glm::dot(in, out) < sharp) meetings.push_back({i, in, out});
  }
  std::vector<vec3> rounded{corners.front()};
  size_t next = 1;
  const auto straightOn = [&](float until) {
    for (; next < corners.size() && along[next] < until; ++next) rounded.push_back(corners[next]);
    rounded.push_back(at(until));
  };
  for (size_t k = 0; k < meetings.size(); ++k) {
    const auto& [i, in, out] = meetings[k];
    const float corner = along[i], before = corner - (k ? along[meetings[k - 1].at] : 0),
                after = (k + 1 < meetings.size() ? along[meetings[k + 1].at] : along.back()) - corner;
    const float narrower =
        std::min(layout.RoadHalfWidth(Flat2(at(corner - 20))), layout.RoadHalfWidth(Flat2(at(corner + 20))));
    // Less than half of the way to the next corner, or their arcs would overlap.
    const float room = std::min(before, after) * 0.48f, radius = std::min(narrower * reach, room * 0.66f),
                swing = std::min(swingLength, room - radius);
    const float aside = narrower * outside * swing / swingLength;
    straightOn(corner - radius - swing);
    const vec3 from = at(corner - radius) - out * aside, to = at(corner + radius) + in * aside,
               middle = corners[i] + (in - out) * aside;
    for (int s = 0; s <= 8; ++s) {
      const float t = float(s) / 8;
      rounded.push_back(glm::mix(glm::mix(from, middle, t), glm::mix(middle, to, t), t));
    }
    rounded.push_back(at(corner + radius + swing));
    while (next < corners.size() && along[next] <= corner + radius + swing) ++next;
  }
  for (; next < corners.size(); ++next) rounded.push_back(corners[next]);

  float left = 0;  // metres to the next point of the line
  for (size_t i = 1; i < rounded.size(); ++i) {
    const float length = glm::distance(rounded[i - 1], rounded[i]);
    float there = left;
    for (; there < length; there += apart) line.push_back(glm::mix(rounded[i - 1], rounded[i], there / length));
    left = there - length;
  }
}

// Lists the bends after straights on which rivals get too fast to see a bend in time. Bends with a shorter straight
// between them must not both be listed: see VKX_AIBrakeZone.
void Course::FindBends() {
  constexpr float tight = 27, fastStraight = 40, sideways = 25;  // metres, metres, m/s² that tyres hold
  constexpr float slight = 0.4f;                                 // radians
  float straight = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    if (std::abs(TurnAt(i)) < 1 / tight) {
      straight += apart;
      continue;
    }
    const size_t begins = i;
    float radius = tight, turned = 0;
    for (; i < line.size() && std::abs(TurnAt(i)) >= 1 / tight; ++i) {
      radius = std::min(radius, 1 / std::abs(TurnAt(i)));
      turned += std::abs(TurnAt(i)) * apart;
    }
    if (turned < slight) {
      straight += float(i - begins) * apart;
      continue;
    }
    if (straight > fastStraight) track.bends.push_back({line[begins], std::round(3.6f * std::sqrt(sideways * radius))});
    straight = 0;
  }
}

void Course::CheckRoad() const {
  // Boards and barriers stand beside both lines: Dressing::Sides.
  constexpr float behindStart = 62, beforeGoal = 32, straight = 0.035f;  // metres; radians a metre
  for (size_t i = 0; i < line.size(); ++i)
    if (std::abs(TurnAt(i)) > straight &&
        ((plan.laps == 1 && float(i) * apart < behindStart) || float(line.size() - i) * apart < beforeGoal))
      Fail("bends too close to its start or goal", Flat2(line[i]));
  constexpr float aside = 0.6f;  // metres; in corners the kerbs are round
  for (size_t i = 1; i < line.size(); i += 2) {
    const vec2 ahead = glm::normalize(Flat2(line[i]) - Flat2(line[i - 1])), right(ahead.y, -ahead.x);
    for (const float side : {-aside, 0.f, aside})
      if (layout.RoadHalfWidth(Flat2(line[i]) + right * side) == 0) Fail("leaves the road", Flat2(line[i]));
  }
}

vec3 Course::At(float metres) const { return line[size_t(std::clamp(metres / apart, 0.f, float(line.size() - 1)))]; }

void Course::LayTrack() {
  const bool round = plan.laps > 1;
  const float length = float(line.size() - 1) * apart, start = round ? gridAhead : 0;
  const auto angle = [&](float metres) {
    const vec3 way = At(metres + 3) - At(metres);
    return std::round(glm::degrees(std::atan2(way.x, way.z)) * 10) / 10;
  };
  track.number = plan.number;
  track.laps = plan.laps;
  track.name = plan.name;
  track.light = plan.light;
  track.dressing = fmt::format("city/{}_{}", plan.mode == "Racing" ? "track" : plan.mode, plan.number);
  track.start = At(start);
  track.startAngle = angle(start);
  track.goal = round ? line.front() : line.back();
  track.goalAngle = angle(round ? 0 : length - 4);
  constexpr float widest = 8;  // metres that a gate spans on each side
  track.startHalfWidth = std::min(widest, layout.RoadHalfWidth(Flat2(track.start)));
  track.goalHalfWidth = std::min(widest, layout.RoadHalfWidth(Flat2(track.goal)));
  FindBends();
  track.waypoints = Waypoints(start + firstWaypoint, length - lastWaypoint);
  CloseSideStreets();
  PlaceOnlookers();
}

// Round the boss's car, and away from it until the whole grid is seen below the gate. Other races begin without it.
Json Course::Flight() const {
  // The countdown lasts as long as the flight, in whole seconds. `introLasts` in Countdown.cpp cuts off a longer one.
  constexpr float takes = 3, leaves = 2, step = 0.1f;              // seconds
  constexpr float near = 6.2f, far = 24, low = 1.1f, high = 2.6f;  // metres from the car, and above the road
  constexpr float side = 38, turns = -26;                          // degrees from ahead of it; for each second
  const quat heading = FromEuler({0, track.startAngle, 0});
  const vec2 slot = TrackData::GridSlot(track.number, 0);
  const vec3 boss = track.start + heading * vec3(slot.x, 0, slot.y);
  Json places = Json::array(), angles = Json::array();
  float yaw = 0;
  for (int i = 0; float(i) * step <= takes + step / 2; ++i) {
    const float time = float(i) * step, gone = glm::smoothstep(leaves, takes, time);
    const vec3 beside = FromEuler({0, (side + turns * time) * (1 - gone), 0}) * vec3(0, 0, glm::mix(near, far, gone));
    const vec3 place = boss + heading * beside + vec3(0, glm::mix(low, high, gone), 0);
    const vec3 turned = ToEuler(LookRotation(boss + vec3(0, 1, 0) - place));
    yaw += i ? DeltaAngle(yaw, turned.y) : turned.y;  // never the long way round
    places.push_back({time, {place.x, place.y, place.z}});
    angles.push_back({time, {DeltaAngle(0, turned.x), yaw, 0}});
  }
  return {{"states", {{"Flight", {{"length", takes}, {"tracks", {{"position", places}, {"angles", angles}}}}}}}};
}

float Course::HalfWidth(size_t point) const { return layout.RoadHalfWidth(Flat2(line[point])); }

float Course::TurnAt(size_t i) const {
  constexpr size_t reach = 4;  // points to each side
  if (i < reach || i + reach >= line.size()) return 0;
  const vec2 in = glm::normalize(Flat2(line[i]) - Flat2(line[i - reach])),
             out = glm::normalize(Flat2(line[i + reach]) - Flat2(line[i]));
  return std::atan2(in.y * out.x - in.x * out.y, glm::dot(in, out)) / (float(reach) * apart);
}

// Far apart on straights, closer the more the road turns.
std::vector<vec3> Course::Waypoints(float from, float to) const {
  const auto cost = [&](size_t i) { return apart * std::max(1 / onStraights, std::abs(TurnAt(i)) / perWaypoint); };
  const size_t first = size_t(from / apart), last = size_t(to / apart);
  float whole = 0;
  for (size_t i = first; i < last; ++i) whole += cost(i);
  const float each = whole / std::max(1.f, std::round(whole));
  std::vector<vec3> waypoints{line[first]};
  float spent = 0;
  for (size_t i = first; i < last; ++i)
    if ((spent += cost(i)) >= each - 1e-3f) {
      spent -= each;
      waypoints.push_back(line[i + 1]);
    }
  return waypoints;
}

void Course::CloseSideStreets() {
  for (size_t i = 1; i + 1 < corners.size(); ++i) {
    const vec2 b = Flat2(corners[i]), in = glm::normalize(b - Flat2(corners[i - 1])),
               out = glm::normalize(Flat2(corners[i + 1]) - b);
    if (glm::dot(in, out) > 0.5f) continue;
    for (const StreetPiece& p : layout.pieces) {
      if (!p.crossing || !p.Holds(b)) continue;
      const vec2 middle = p.Centre(), half((p.x1 - p.x0) / 2, (p.z1 - p.z0) / 2);
      for (const vec2 way : {in, -out}) {
        const vec2 across(std::abs(way.y), std::abs(way.x));
        const vec2 mouth = middle + way * (glm::dot(glm::abs(way), half) + 3.f);
        const float road = glm::dot(across, half);
        // Closed with its pavements. A crossing doesn't know the classes of its streets, so their width tells; of two
        // with the same width the last one counts, today that of markets for lanes, too.
        float pavement = 0;
        for (const auto& [name, kind] : layout.plan.classes)
          if (std::abs(kind.half - road) < 0.1f) pavement = kind.pavement;
        closures.push_back({{mouth.x, layout.plan.ground, mouth.y}, {-way.x, 0, -way.y}, road + pavement});
      }
    }
  }
}

// Where nothing else stands along the course for some seconds. Now on one side, now on the other.
void Course::PlaceOnlookers() {
  constexpr float half = 6, fromKerb = 0.5f;     // metres: of a group; to its boards
  constexpr float apart = 90, fromDressed = 75;  // metres: to the next group; to lines and closed streets
  constexpr size_t room = 12;                    // points to each side without a crossing or a bend
  constexpr float straight = 0.002f;             // radians a metre
  const auto near = [](vec3 a, vec3 b, float metres) { return glm::distance(a, b) < metres; };
  for (size_t i = room; i + room < line.size(); ++i) {
    const vec3 place = line[i];
    bool free = !near(place, track.start, fromDressed) && !near(place, track.goal, fromDressed) &&
                std::abs(place.y - layout.plan.ground) < 0.1f;
    for (const Closure& c : closures) free = free && !near(place, c.middle, fromDressed);
    for (const Closure& c : onlookers) free = free && !near(place, c.middle, apart);
    const float road = layout.RoadHalfWidth(Flat2(place), false);
    for (size_t k = i - room; free && k <= i + room; ++k)
      free = std::abs(TurnAt(k)) < straight && layout.RoadHalfWidth(Flat2(line[k]), false) == road;
    if (!free || road == 0) continue;
    const vec3 ahead = glm::normalize(line[i + 2] - line[i - 2]);
    const vec3 aside = vec3(ahead.z, 0, -ahead.x) * (onlookers.size() % 2 ? -1.f : 1.f);
    onlookers.push_back({place + aside * (road + fromKerb), -aside, half});
  }
}

float Course::SharedWith(const Course& other) const {
  constexpr size_t step = 6;  // points
  constexpr float near = 8;   // metres
  int shared = 0, all = 0;
  for (size_t i = step; i < line.size(); i += step, ++all) {
    const vec3 way = line[i] - line[i - 1];
    for (size_t k = step; k < other.line.size(); k += step)
      if (glm::distance(line[i], other.line[k]) < near && glm::dot(way, other.line[k] - other.line[k - 1]) > 0.7f) {
        ++shared;
        break;
      }
  }
  return float(shared) / float(std::max(1, all));
}

Course::Character Course::GetCharacter() const {
  constexpr float bending = 0.006f, slight = 0.35f;  // radians: a metre, and of a whole bend that nobody would notice
  Character c;
  c.length = float(line.size() - 1) * apart * float(plan.laps);
  c.narrowest = INFINITY;
  float turned = 0, straight = 0, sharpest = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    const float turn = TurnAt(i), half = layout.RoadHalfWidth(Flat2(line[i]), false);
    sharpest = std::max(sharpest, std::abs(turn));
    if (std::abs(turn) < bending || turn * turned < 0) {
      if (std::abs(turned) > slight) ++c.bends;
      turned = 0;
    }
    turned += std::abs(turn) < bending ? 0 : turn * apart;
    straight = std::abs(turn) < bending ? straight + apart : 0;
    c.straight = std::max(c.straight, straight);
    if (half > 0) c.narrowest = std::min(c.narrowest, 2 * half);
    c.widest = std::max(c.widest, 2 * half);
    if (i) c.climb += std::max(0.f, line[i].y - line[i - 1].y);
  }
  c.tightest = sharpest > 0 ? 1 / sharpest : 0;
  return c;
}
