#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

// How a computer driver deals with the cars around him. He does not treat them as obstacles: he knows their speed and
// where on the road they drive, keeps a lane beside them, and behind them their speed.

namespace {

constexpr float carLength = 4.6f, carWidth = 1.85f;  // metres, of the larger ones
constexpr float sight = 26, sightAhead = 14;         // metres: radius of a circle; how far ahead its centre is
constexpr int mostCars = 12;                         // that he watches at once

// Behind another car
constexpr float leastGap = 1;           // metres from bumper to bumper
constexpr float easyBraking = 9;        // m/s² with which he brakes within the rest of the gap
constexpr float creeps = 3;             // m/s at least: nobody waits behind a car that stands
constexpr float follows = 18;           // metres; farther ahead nobody is in his way
constexpr float notices = 2;            // m/s below the speed that is left to him, from which he counts as held up
constexpr float stands = 0.6f;          // a car slower than this share of his own speed is passed without waiting
constexpr float clearlyFaster = 1.12f;  // the same when he means to drive this many times its speed
constexpr float brakesBehind = 1;       // m/s above the speed that is left to him
constexpr float queueBrakeGrows = 6;    // m/s above it at which he would brake fully
constexpr float leastQueueBrake = 0.1f, mostQueueBrake = 0.85f;
constexpr float leastPatience = 0.2f, mostPatience = 1.4f;  // seconds that he follows before he goes past

// Beside another car
constexpr float calmRoom = 0.9f, roughRoom = 0.3f;  // metres between the doors
constexpr float besideGap = 1.5f;                   // metres from bumper to bumper that still count as beside
constexpr float overlap = 1;        // metres side by side that two cars may share and still follow each other
constexpr float dropsBack = 1;      // m/s that he drives slower than a car that he lets go first
constexpr float seesComing = 1.5f;  // seconds before he draws level with a slower car
constexpr float seesBehind = 0.5f;  // seconds before a faster one draws level with him

// Across the road
constexpr float lineStep = 2;                        // metres between two points of the line
constexpr int lineMean = 7;                          // points on each side that are averaged
constexpr int roomAhead = 7;                         // points before him whose free road counts
constexpr int seenBack = 12, seenAhead = 24;         // points around him, among which cars are looked for
constexpr float kerbRoom = 0.9f, tightRoom = 0.3f;   // metres to the edge of the road; what he gives up of it to pass
constexpr float widestLane = 3.1f, widestRoad = 12;  // metres from the middle
constexpr float carriedOut = 0.9f;                   // metres beyond what he means to use of the road
constexpr float carefulSpeed = 18;                   // m/s at which he can leave it without harm
constexpr float thinksAgain = 0.5f;                  // seconds after he found no way past
constexpr float evades = 3, closesIn = 0.7f;         // m/s: out of somebody's way; back to the middle
constexpr float closesInAtStart = 0.12f;             // as long as everybody is still side by side
constexpr double startTakes = 5;                     // seconds

static_assert(follows + carLength < sight + sightAhead && sight + sightAhead < float(seenAhead) * lineStep,
              "whom he follows has to be seen, and found on the line");

// The lane that the race layer wishes
constexpr double lanesFrom = 4;                     // seconds after the start
constexpr float widestWish = 1.4f, noWish = 0.08f;  // metres
constexpr float bendWithoutLanes = 35;              // degrees
constexpr float laneFromEdge = 2.4f;                // metres
constexpr float edgeSearch = 3;                     // metres: beyond, the edge does not matter
static_assert(laneFromEdge < edgeSearch);

}  // namespace

// A driver who looks ahead cuts every bend, so all drive on nearly the same curve: the course, smoothed by moving each
// point to the mean of its neighbours.
void VKX_AICarController::FindLine() {
  _line.clear();
  std::vector<vec3> corners = _racePath;
  if (isCircuitLoop) {
    corners.push_back(corners[0]);
  } else if (_hasStartOrigin) {  // the road leads there through the middle, not from his place on the grid
    const float before = std::max(glm::dot(corners[0] - _startOriginPos, _dragLaneForward), 1.f);
    corners.insert(corners.begin(), corners[0] - _dragLaneForward * before);
  }
  std::vector<vec3> middle;
  float left = 0;  // metres of the leg that are done already
  for (size_t i = 0; i + 1 < corners.size(); ++i) {
    const float length = HorizontalDist(corners[i], corners[i + 1]);
    for (; left < length; left += lineStep) middle.push_back(Lerp(corners[i], corners[i + 1], left / length));
    left -= length;
  }
  if (middle.empty()) middle = corners;
  const int count = int(middle.size());
  const auto at = [&](int i) {
    return middle[size_t(isCircuitLoop ? (i + count) % count : std::clamp(i, 0, count - 1))];
  };
  for (int i = 0; i < count; ++i) {
    vec3 sum(0);
    for (int k = -lineMean; k <= lineMean; ++k) sum += at(i + k);
    const vec3 place = sum / float(2 * lineMean + 1), way = FlatDirection(at(i + 1) - at(i - 1), {0, 0, 1});
    const float half = std::min(engine::Navigation::DistanceToEdge(at(i), widestRoad) - kerbRoom, widestLane);
    const float cut = glm::dot(place - at(i), RightOf(way));
    _line.push_back({place, way, {std::min(-half - cut, 0.f), std::max(half - cut, 0.f)}});
  }
}

// Looks for the nearest point of the line, from `back` points before `around` to `ahead` points after it.
VKX_AICarController::RoadPlace VKX_AICarController::PlaceOnLine(vec3 point, int around, int back, int ahead) const {
  const int count = int(_line.size());
  RoadPlace best;
  float nearest = INFINITY;
  for (int i = around - back; i <= around + ahead; ++i) {
    if (!isCircuitLoop && (i < 0 || i >= count)) continue;
    const LinePoint& here = _line[size_t((i % count + count) % count)];
    const vec3 to = Flat(point - here.place);
    if (glm::dot(to, to) >= nearest) continue;
    nearest = glm::dot(to, to);
    best = {i, float(i) * lineStep + glm::dot(to, here.way), glm::dot(to, RightOf(here.way)), here.way};
  }
  return best;
}

int VKX_AICarController::LookForCars(const RoadPlace& here, std::span<RoadUser> found) const {
  static const uint32_t traffic = Layers::Mask({"TrafficSystem"});
  Collider* near[4 * mostCars];  // a car has several
  const int parts = Physics::OverlapSphere(Position() + here.way * sightAhead, sight, near, AllCars() | traffic);
  const RigidBody* seen[mostCars];
  int cars = 0;
  for (int i = 0; i < parts && cars < int(found.size()); ++i) {
    const RigidBody* body = near[i]->Body();
    if (!body || body == rigid || std::find(seen, seen + cars, body) != seen + cars) continue;
    const RoadPlace there = PlaceOnLine(body->transform->WorldPosition(), here.index, seenBack, seenAhead);
    const float along = there.along - here.along;
    seen[cars] = body;
    found[size_t(cars++)] = {std::abs(along) - carLength, there.aside, glm::dot(body->Velocity(), there.way), along > 0,
                             !(traffic >> body->object->layer & 1)};
  }
  return cars;
}

// What the race layer asks for, where the road allows it.
float VKX_AICarController::WishedLane(const Aim& aim) const {
  if (FinalLeg() || Time::now - raceStartLoggingTime <= lanesFrom || std::abs(lateralLaneOffset) <= noWish ||
      glm::dot(aim.look, aim.look) <= 0.01f)
    return 0;
  const vec3 here = _racePath[size_t(_pathIdx)];
  const float bend = glm::degrees(ComputeDeflectionRad(GetPrevPathPoint(_pathIdx), here, GetNextPathPoint(_pathIdx)));
  const float offset = glm::clamp(lateralLaneOffset * (1 - Clamp01(bend / bendWithoutLanes)), -widestWish, widestWish);
  if (std::abs(offset) <= noWish) return 0;
  const vec3 aside = aim.point + RightOf(glm::normalize(aim.look)) * offset;
  const auto road = engine::Navigation::Nearest(aside, 1.2f);
  const bool free = road && HorizontalDist(*road, aside) < 0.5f &&
                    engine::Navigation::DistanceToEdge(*road, edgeSearch) >= laneFromEdge;
  return free ? offset : 0;
}

// The road that lies free on both sides of the line, about as far as he aims.
VKX_AICarController::Room VKX_AICarController::RoomAhead(const RoadPlace& here) const {
  const int count = int(_line.size());
  Room room{-INFINITY, INFINITY};
  for (int i = here.index; i <= here.index + roomAhead; ++i) {
    const LinePoint& point = _line[size_t(isCircuitLoop ? i % count : std::min(i, count - 1))];
    room = {std::max(room.left, point.room.left), std::min(room.right, point.room.right)};
  }
  return room;
}

VKX_AICarController::RoadPlace VKX_AICarController::FindMyself() {
  const int count = int(_line.size());
  RoadPlace here = PlaceOnLine(Position(), _onLine, seenBack, seenAhead);
  if (_onLine < 0 || std::abs(here.aside) > widestRoad) here = PlaceOnLine(Position(), 0, 0, count - 1);
  _onLine = (here.index + count) % count;
  here.along += float(_onLine - here.index) * lineStep;
  here.index = _onLine;
  return here;
}

// Where he drives, in metres to the right of the line.
float VKX_AICarController::ChooseLane(const Aim& aim, float speed) {
  const RoadPlace here = FindMyself();
  if (std::isnan(_lane)) _lane = here.aside;  // where he starts
  const float wish = WishedLane(aim);
  // Only in the steps in which the sensors rest: every second one, which MindCars reckons with.
  static_assert(RaycastSkipFrames == 1);
  if (_fixedUpdateCounter > 0) {
    const Room road = RoomAhead(here);
    const float lane = MindCars(here, road, wish, speed);
    _laneAside = (_alone ? MistakeLane(road, lane) : lane) - wish;
  }
  const float closes = Time::now - raceStartLoggingTime < startTakes ? closesInAtStart : closesIn;
  _lane = MoveTowards(_lane, _laneAside, (_laneAside == 0 ? closes : evades) * Time::fixedStep);
  // On the first leg of a sprint he aims along the way from his place on the grid.
  const bool fromGrid = _pathIdx == 0 && !isCircuitLoop;
  return wish + _lane - (fromGrid ? PlaceOnLine(aim.point, here.index, seenBack, seenAhead).aside : 0);
}

// Gives the lane that the others leave him, as near as can be to the one that he wishes.
float VKX_AICarController::MindCars(const RoadPlace& here, const Room& road, float wish, float speed) {
  RoadUser users[mostCars];
  const std::span<const RoadUser> all(users, size_t(LookForCars(here, users)));
  const float room = carWidth + Lerp(calmRoom, roughRoom, Clamp01(archetype.bumpingTendency * 2));

  float left = road.left, right = road.right;  // what the cars beside him leave of it
  const RoadUser* front = nullptr;             // the car that he follows or passes
  _queueSpeed = INFINITY;
  _alone = true;
  for (const RoadUser& car : all) {
    const float side = car.aside - here.aside;
    const bool inLane = std::abs(side) < carWidth && car.gap > -overlap;
    if (car.ahead && car.gap < follows && (inLane || _passSide != 0) && (!front || car.gap < front->gap)) front = &car;
    if (inLane) {
      if (!car.ahead || !car.races) continue;
      const float gap = car.gap - leastGap;
      _queueSpeed = std::min(_queueSpeed, car.speed + (gap > 0 ? std::sqrt(2 * easyBraking * gap) : -dropsBack));
      continue;
    }
    const float nears = car.ahead ? (speed - car.speed) * seesComing : (car.speed - speed) * seesBehind;
    if (car.gap > besideGap + std::max(nears, 0.f)) continue;
    _alone = false;
    if (side > 0)
      right = std::min(right, car.aside - room);
    else
      left = std::max(left, car.aside + room);
    // Without enough road for both, the driver behind lets the other go first.
    if (left > right && car.ahead && car.races) _queueSpeed = std::min(_queueSpeed, car.speed - dropsBack);
  }
  _pushes = _queueSpeed < creeps;
  _queueSpeed = std::max(_queueSpeed, creeps);

  // Carried out of the road he slows down, before something stops him.
  const float out = std::max(road.left - here.aside, here.aside - road.right);
  if (out > carriedOut && speed > carefulSpeed) _queueSpeed = std::min(_queueSpeed, speed - out);

  // Once he has been held up he looks for a way past, before the next bend rather than in it.
  if (!front)
    _heldUp = _passSide = 0;
  else if (speed > _queueSpeed - notices)
    _heldUp += 2 * Time::fixedStep;  // since the last look
  const float patience = Lerp(leastPatience, mostPatience, Clamp01(archetype.patienceLevel));
  const bool muchSlower =
      front && (front->speed < stands * speed || (std::isfinite(pace) && front->speed * clearlyFaster < pace));
  const bool passes = front && (muchSlower || _heldUp > patience);
  const float lane = passes ? LanePast(*front, all, road, here.aside, wish) : wish;
  return left <= right ? glm::clamp(lane, left, right) : glm::clamp((left + right) / 2, road.left, road.right);
}

// Passes the slower car on the nearer side, when there is road and nobody drives there. He keeps to the side that he
// has chosen, and thinks again only after a while.
float VKX_AICarController::LanePast(const RoadUser& slower, std::span<const RoadUser> all, const Room& road, float here,
                                    float wish) {
  const float room = carWidth + calmRoom;
  const auto free = [&](float side) {
    const float lane = slower.aside + side * room;
    if (lane < road.left - tightRoom || lane > road.right + tightRoom) return false;
    return std::none_of(all.begin(), all.end(), [&](const RoadUser& car) {
      return &car != &slower && std::abs(car.aside - lane) < carWidth && car.gap < slower.gap + carLength &&
             (car.ahead || car.gap < besideGap);
    });
  };
  if (_passSide != 0 && !free(_passSide)) {
    _passSide = 0;
    _heldUp = -thinksAgain;
  }
  const float near = here < slower.aside ? -1.f : 1.f;
  if (_passSide == 0 && _heldUp >= 0) {
    if (free(near))
      _passSide = near;
    else if (free(-near))
      _passSide = -near;
  }
  return _passSide != 0 ? slower.aside + _passSide * room : wish;
}

// Slows down behind a slower car.
void VKX_AICarController::KeepDistance(float speed) {
  const float over = speed - _queueSpeed;
  if (over <= 0 || carController->direction != 1) return;
  gasInput = 0;
  if (over > brakesBehind)
    brakeInput = std::max(brakeInput, glm::clamp(over / queueBrakeGrows, leastQueueBrake, mostQueueBrake));
}
