#include "tools/city/courses/Course.h"

#include "engine/base/Spline.h"

using namespace engine;

namespace {

constexpr float gridAhead = 24;        // metres from the finish line of a circuit to the grid, which is beyond it
constexpr float firstWaypoint = 21;    // metres ahead of the grid
constexpr float lastWaypoint = 12;     // metres before the finish
constexpr float waypointSpacing = 42;  // metres between waypoints
constexpr float waypointTurn = 0.4f;   // in bends, radians that the road turns between waypoints
constexpr float sharp = 0.85f;         // corners are rounded if the cosine of their angle is below this
// The longest distance in metres from a junction to a curved street that begins at its kerb.
constexpr float nearCurve = 13;

vec2 XZ(vec3 p) { return {p.x, p.z}; }

// A path on which positions are given in metres from its start.
struct MeasuredPath {
  const std::vector<vec3>& points;
  std::vector<float> metres{0};  // up to each point

  explicit MeasuredPath(const std::vector<vec3>& path) : points(path) {
    for (size_t i = 1; i < points.size(); ++i)
      metres.push_back(metres.back() + glm::distance(points[i - 1], points[i]));
  }
  vec3 At(float position) const {
    const long next = std::upper_bound(metres.begin(), metres.end(), position) - metres.begin();
    const size_t i = size_t(std::clamp<long>(next, 1, long(metres.size()) - 1));
    return glm::mix(points[i - 1], points[i], Clamp01((position - metres[i - 1]) / (metres[i] - metres[i - 1])));
  }
};

std::vector<vec3> SpaceEvenly(const std::vector<vec3>& path, float spacing) {
  std::vector<vec3> points;
  float ahead = 0;  // metres to the next point
  for (size_t i = 1; i < path.size(); ++i) {
    const float length = glm::distance(path[i - 1], path[i]);
    for (; ahead < length; ahead += spacing) points.push_back(glm::mix(path[i - 1], path[i], ahead / length));
    ahead -= length;
  }
  return points;
}

}  // namespace

Course::Course(const PlanLayout& layout, const TrackPlan& plan) : layout(layout), plan(plan) {
  std::vector<vec2> path;
  for (const vec2 position : plan.path) path.push_back(OnStreet(position));
  corners.push_back({path[0].x, layout.plan.ground, path[0].y});
  for (size_t i = 1; i < path.size(); ++i) Follow(path[i - 1], path[i]);
  RoundCorners();
  CheckRoad();
  LayTrack();
  const float lastRow =
      2 - TrackData::GridSlot(track.number, TrackData::gridSlots - 1).y;  // metres back to the last row, and some room
  const vec3 ahead(std::sin(glm::radians(track.startAngle)), 0, std::cos(glm::radians(track.startAngle)));
  for (const float along : {gateDistance, 0.f, -lastRow})
    if (const vec2 position = XZ(track.start + ahead * along); layout.RoadHalfWidth(position, false) == 0)
      Fail("has its grid on a crossing", position);
}

void Course::Fail(const std::string& what, vec2 position) const {
  throw std::runtime_error(fmt::format("{} {} \"{}\" {} at {:.0f}, {:.0f}", plan.mode, plan.number, plan.name, what,
                                       position.x, position.y));
}

// A planned position that is on no straight street is moved to the nearest curved one.
vec2 Course::OnStreet(vec2 position) const {
  for (const StreetPiece& piece : layout.pieces)
    if (piece.Holds(position)) return position;
  vec2 nearest(INFINITY);
  for (const CurvedStreet& curve : layout.plan.curves)
    for (const vec3& p : layout.Points(curve, 1))
      if (glm::distance(XZ(p), position) < glm::distance(nearest, position)) nearest = XZ(p);
  return nearest;
}

// Whether a straight street connects these positions. Straight streets always run along an axis.
bool Course::StraightRoad(vec2 from, vec2 to) const {
  if (std::min(std::abs(to.x - from.x), std::abs(to.y - from.y)) > 0.5f) return false;
  const int steps = int(glm::distance(from, to) / 3) + 1;
  for (int i = 0; i <= steps; ++i)
    if (layout.RoadHalfWidth(glm::mix(from, to, float(i) / float(steps))) == 0) return false;
  return true;
}

// Adds the path to the next position of the plan.
void Course::Follow(vec2 from, vec2 to) {
  float height = layout.plan.ground;
  const auto add = [&](vec3 p) {
    if (glm::distance(XZ(corners.back()), XZ(p)) > 0.5f) corners.push_back(p);
  };
  if (!StraightRoad(from, to))
    for (const CurvedStreet& curve : layout.plan.curves) {
      const std::vector<vec3> points = layout.Points(curve, 2);
      const auto nearest = [&](vec2 position) {
        size_t best = 0;
        for (size_t i = 0; i < points.size(); ++i)
          if (glm::distance(XZ(points[i]), position) < glm::distance(XZ(points[best]), position)) best = i;
        return best;
      };
      const size_t first = nearest(from), last = nearest(to);
      if (first == last || glm::distance(XZ(points[first]), from) > nearCurve ||
          glm::distance(XZ(points[last]), to) > nearCurve)
        continue;
      constexpr float close = 4;  // metres; closer points could be before the start or beyond the end of the course
      for (size_t i = first; i != last; first < last ? ++i : --i)
        if (glm::distance(XZ(points[i]), from) > close && glm::distance(XZ(points[i]), to) > close) add(points[i]);
      height = points[last].y;
      break;
    }
  add({to.x, height, to.y});  // CheckRoad() throws if no street leads there
}

// Replaces sharp corners with arcs that a car can drive, from the outside of the road to its inside and out again. Wide
// roads get wide arcs.
void Course::RoundCorners() {
  constexpr float reach = 3.6f;      // length of an arc along both streets, as a multiple of half their width
  constexpr float outside = 0.3f;    // how far the path swings out before an arc, as a fraction of half the width
  constexpr float swingLength = 22;  // metres over which it does so
  const MeasuredPath path(corners);
  const auto directionTo = [&](size_t corner) { return glm::normalize(corners[corner] - corners[corner - 1]); };
  std::vector<size_t> stops{0};  // the sharp corners, and both ends of the path
  for (size_t i = 1; i + 1 < corners.size(); ++i)
    if (glm::dot(directionTo(i), directionTo(i + 1)) < sharp) stops.push_back(i);
  stops.push_back(corners.size() - 1);

  std::vector<vec3> rounded{corners.front()};
  size_t next = 1;  // index of the first corner after the last arc
  for (size_t k = 1; k + 1 < stops.size(); ++k) {
    const float corner = path.metres[stops[k]];
    // Less than half of the distance to the next corner, so that arcs don't overlap.
    const float room = std::min(corner - path.metres[stops[k - 1]], path.metres[stops[k + 1]] - corner) * 0.48f;
    const float halfWidth =  // of the narrower street
        std::min(layout.RoadHalfWidth(XZ(path.At(corner - 20))), layout.RoadHalfWidth(XZ(path.At(corner + 20))));
    const float radius = std::min(halfWidth * reach, room * 0.66f), swing = std::min(swingLength, room - radius);
    const float turnBegins = corner - radius, turnEnds = corner + radius;

    for (; path.metres[next] < turnBegins - swing; ++next) rounded.push_back(corners[next]);
    rounded.push_back(path.At(turnBegins - swing));
    const vec3 in = directionTo(stops[k]), out = directionTo(stops[k] + 1);
    const float aside = halfWidth * outside * swing / swingLength;
    const vec3 from = path.At(turnBegins) - out * aside, middle = corners[stops[k]] + (in - out) * aside,
               to = path.At(turnEnds) + in * aside;
    for (int s = 0; s <= 8; ++s) {
      const float t = float(s) / 8;
      rounded.push_back(glm::mix(glm::mix(from, middle, t), glm::mix(middle, to, t), t));
    }
    rounded.push_back(path.At(turnEnds + swing));
    while (path.metres[next] <= turnEnds + swing) ++next;
  }
  rounded.insert(rounded.end(), corners.begin() + long(next), corners.end());
  line = SpaceEvenly(rounded, spacing);
}

// Lists the bends after long straights, which rivals would otherwise notice too late. Two bends with a shorter straight
// in between must not both be listed: see VKX_AIBrakeZone. Corners between two avenues aren't listed: their arcs have
// so few points that the curvature falls below the limit in between. Rivals stay on the road there all the same.
void Course::FindBends() {
  constexpr float maxRadius = 27;    // metres; bends with a larger radius don't count
  constexpr float minStraight = 40;  // metres before the bend
  constexpr float grip = 25;         // m/s²; lateral grip of the tyres
  constexpr float minTurn = 0.4f;    // radians; bends that turn less don't count
  float straight = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    if (std::abs(CurvatureAt(i)) < 1 / maxRadius) {
      straight += spacing;
      continue;
    }
    const size_t begins = i;
    float radius = maxRadius, turned = 0;
    for (; i < line.size() && std::abs(CurvatureAt(i)) >= 1 / maxRadius; ++i) {
      radius = std::min(radius, 1 / std::abs(CurvatureAt(i)));
      turned += std::abs(CurvatureAt(i)) * spacing;
    }
    if (turned < minTurn) {
      straight += float(i - begins) * spacing;
      continue;
    }
    if (straight > minStraight) track.bends.push_back({line[begins], std::round(3.6f * std::sqrt(grip * radius))});
    straight = 0;
  }
}

void Course::CheckRoad() const {
  // At the start and the finish, boards and barriers stand beside the road: see Dressing::Sides().
  constexpr float afterStart = 62, beforeGoal = 32, straight = 0.035f;  // metres, metres, radians per metre
  for (size_t i = 0; i < line.size(); ++i)
    if (std::abs(CurvatureAt(i)) > straight &&
        (float(i) * spacing < afterStart || float(line.size() - i) * spacing < beforeGoal))
      Fail("bends too close to its start or goal", XZ(line[i]));
  constexpr float aside = 0.6f;  // metres to each side; only a little, because kerbs are rounded at corners
  for (size_t i = 1; i < line.size(); i += 2) {
    const vec2 ahead = glm::normalize(XZ(line[i]) - XZ(line[i - 1])), right(ahead.y, -ahead.x);
    for (const float side : {-aside, 0.f, aside})
      if (layout.RoadHalfWidth(XZ(line[i]) + right * side) == 0) Fail("leaves the road", XZ(line[i]));
  }
}

vec3 Course::At(float metres) const { return line[std::clamp(metres / spacing, 0.f, float(line.size() - 1))]; }

void Course::LayTrack() {
  const bool round = plan.laps > 1;
  const float start = round ? gridAhead : 0;
  if (float(line.size()) * spacing <= start + firstWaypoint + lastWaypoint) Fail("is too short", plan.path.front());
  const float length = float(line.size() - 1) * spacing;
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
  constexpr float widest = 8;  // metres on each side that a gate can span
  track.startHalfWidth = std::min(widest, layout.RoadHalfWidth(XZ(track.start)));
  track.goalHalfWidth = std::min(widest, layout.RoadHalfWidth(XZ(track.goal)));
  FindBends();
  track.waypoints = Waypoints(start + firstWaypoint, length - lastWaypoint);
  CloseSideStreets();
  PlaceOnlookers();
}

// The camera flight before a race against a boss: it circles the boss's car, and then moves away until the whole grid
// is visible below the gate.
Json Course::Flight() const {
  // Players only see the first `shownFlight` seconds of the clip (Countdown.cpp).
  constexpr float duration = TrackData::flightTime;
  constexpr float departure = 2, step = 0.1f;                      // seconds; the camera moves away from `departure` on
  constexpr float near = 6.2f, far = 24, low = 1.1f, high = 2.6f;  // metres from the car, and above the road
  constexpr float side = 38;    // degrees from the front of the car, at the beginning
  constexpr float turns = -26;  // degrees per second
  const quat heading = FromEuler({0, track.startAngle, 0});
  const vec2 slot = TrackData::GridSlot(track.number, 0);
  const vec3 boss = track.start + heading * vec3(slot.x, 0, slot.y);
  Json positions = Json::array(), angles = Json::array();
  float yaw = 0;
  for (int i = 0; float(i) * step <= duration + step / 2; ++i) {
    const float time = float(i) * step, departed = glm::smoothstep(departure, duration, time);
    const vec3 beside =
        FromEuler({0, (side + turns * time) * (1 - departed), 0}) * vec3(0, 0, glm::mix(near, far, departed));
    const vec3 position = boss + heading * beside + vec3(0, glm::mix(low, high, departed), 0);
    const vec3 turned = ToEuler(LookRotation(boss + vec3(0, 1, 0) - position));
    yaw += i ? DeltaAngle(yaw, turned.y) : turned.y;  // the shorter way round
    positions.push_back({time, {position.x, position.y, position.z}});
    angles.push_back({time, {DeltaAngle(0, turned.x), yaw, 0}});
  }
  return {{"states", {{"Flight", {{"length", duration}, {"tracks", {{"position", positions}, {"angles", angles}}}}}}}};
}

float Course::HalfWidth(size_t point) const { return layout.RoadHalfWidth(XZ(line[point])); }

float Course::CurvatureAt(size_t i) const {
  constexpr size_t reach = 4;  // points to each side
  if (i < reach || i + reach >= line.size()) return 0;
  const vec2 in = glm::normalize(XZ(line[i]) - XZ(line[i - reach])),
             out = glm::normalize(XZ(line[i + reach]) - XZ(line[i]));
  return std::atan2(in.y * out.x - in.x * out.y, glm::dot(in, out)) / (float(reach) * spacing);
}

// Waypoints are far apart on straights, and closer together the more the road turns.
std::vector<vec3> Course::Waypoints(float from, float to) const {
  // The length from point `i` to the next one, as a fraction of the distance between two waypoints there.
  const auto waypointFraction = [&](size_t i) {
    return spacing * std::max(1 / waypointSpacing, std::abs(CurvatureAt(i)) / waypointTurn);
  };
  const size_t first = size_t(from / spacing), last = size_t(to / spacing);
  float total = 0;
  for (size_t i = first; i < last; ++i) total += waypointFraction(i);
  const float interval = total / std::max(1.f, std::round(total));
  std::vector<vec3> waypoints{line[first]};
  float covered = 0;
  for (size_t i = first; i < last; ++i)
    if ((covered += waypointFraction(i)) >= interval - 1e-3f) {
      covered -= interval;
      waypoints.push_back(line[i + 1]);
    }
  return waypoints;
}

void Course::CloseSideStreets() {
  const auto onGround = [&](vec2 position) { return vec3(position.x, layout.plan.ground, position.y); };
  // Metres to the boards, which stand in front of the benches of bus stops, and of the shop windows in a lane.
  constexpr float fromKerb = 2.6f;
  for (size_t i = 1; i + 1 < corners.size(); ++i) {
    const vec2 b = XZ(corners[i]), in = glm::normalize(b - XZ(corners[i - 1])),
               out = glm::normalize(XZ(corners[i + 1]) - b);
    if (glm::dot(in, out) > 0.5f) continue;
    for (const StreetPiece& p : layout.pieces) {
      if (!p.junction || !p.Holds(b)) continue;
      const vec2 middle = p.Centre(), half((p.x1 - p.x0) / 2, (p.z1 - p.z0) / 2);
      const auto toBoards = [&](vec2 way) { return way * (glm::dot(glm::abs(way), half) + fromKerb); };
      const vec2 corner = middle + toBoards(in) + toBoards(-out);
      for (const vec2 way : {in, -out}) {
        const vec2 across(std::abs(way.y), std::abs(way.x)), mouth = middle + toBoards(way);
        const float road = glm::dot(across, half);
        // The pavements are closed, too. A junction doesn't know the classes of its streets, so they are recognised by
        // their width. If two classes have the same width, the last one counts: lanes currently have the pavement of
        // markets.
        float pavement = 0;
        for (const auto& [name, kind] : layout.plan.classes)
          if (std::abs(kind.half - road) < 0.1f) pavement = kind.pavement;
        const Block* behind = layout.BlockAt(mouth + way * Closure::toMascot);  // none if a street is there
        const bool hasRoom = !behind || (behind->use != "plots" && behind->use != "port");
        closures.push_back({onGround(mouth), {-way.x, 0, -way.y}, road + pavement, hasRoom, onGround(corner)});
      }
    }
  }
}

// Places groups of onlookers where there has been nothing else beside the course for a while, on alternating sides.
void Course::PlaceOnlookers() {
  constexpr float half = 6;           // metres; half the length of a group
  constexpr float fromKerb = 0.5f;    // metres from the kerb to its boards
  constexpr float spacing = 90;       // metres between groups
  constexpr float fromDressed = 75;   // metres from the start, the finish and closed streets
  constexpr size_t room = 12;         // points on each side without a junction or a bend
  constexpr float straight = 0.002f;  // radians per metre
  const auto near = [](vec3 a, vec3 b, float metres) { return glm::distance(a, b) < metres; };
  for (size_t i = room; i + room < line.size(); ++i) {
    const vec3 position = line[i];
    bool free = !near(position, track.start, fromDressed) && !near(position, track.goal, fromDressed) &&
                std::abs(position.y - layout.plan.ground) < 0.1f;
    for (const Closure& c : closures) free = free && !near(position, c.middle, fromDressed);
    for (const Closure& c : onlookers) free = free && !near(position, c.middle, spacing);
    const float road = layout.RoadHalfWidth(XZ(position), false);
    for (size_t k = i - room; free && k <= i + room; ++k)
      free = std::abs(CurvatureAt(k)) < straight && layout.RoadHalfWidth(XZ(line[k]), false) == road;
    if (!free || road == 0) continue;
    const auto isMarket = [&](const StreetPiece& piece) { return piece.kind.stalls && piece.Holds(XZ(position)); };
    if (std::ranges::any_of(layout.pieces, isMarket)) continue;  // the stalls stand where the group would
    const vec3 ahead = glm::normalize(line[i + 2] - line[i - 2]);
    const vec3 aside = vec3(ahead.z, 0, -ahead.x) * (onlookers.size() % 2 ? -1.f : 1.f);
    onlookers.push_back({position + aside * (road + fromKerb), -aside, half});
  }
}

float Course::SharedWith(const Course& other) const {
  constexpr size_t step = 6;  // points
  constexpr float near = 8;   // metres
  int shared = 0, checked = 0;
  for (size_t i = step; i < line.size(); i += step, ++checked) {
    const vec3 way = line[i] - line[i - 1];
    for (size_t k = step; k < other.line.size(); k += step)
      if (glm::distance(line[i], other.line[k]) < near && glm::dot(way, other.line[k] - other.line[k - 1]) > 0.7f) {
        ++shared;
        break;
      }
  }
  return float(shared) / float(std::max(1, checked));
}

Course::Stats Course::GetStats() const {
  constexpr float minCurvature = 0.006f;  // radians per metre
  constexpr float minTurn = 0.35f;        // radians; bends that turn less don't count
  Stats c;
  c.length = float(line.size() - 1) * spacing * float(plan.laps);
  c.narrowest = INFINITY;
  float turned = 0, straight = 0, sharpest = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    const float turn = CurvatureAt(i), half = layout.RoadHalfWidth(XZ(line[i]), false);
    sharpest = std::max(sharpest, std::abs(turn));
    if (std::abs(turn) < minCurvature || turn * turned < 0) {
      if (std::abs(turned) > minTurn) ++c.bends;
      turned = 0;
    }
    turned += std::abs(turn) < minCurvature ? 0 : turn * spacing;
    straight = std::abs(turn) < minCurvature ? straight + spacing : 0;
    c.straight = std::max(c.straight, straight);
    if (half > 0) c.narrowest = std::min(c.narrowest, 2 * half);
    c.widest = std::max(c.widest, 2 * half);
    if (i) c.climb += std::max(0.f, line[i].y - line[i - 1].y);
  }
  c.tightest = sharpest > 0 ? 1 / sharpest : 0;
  return c;
}
