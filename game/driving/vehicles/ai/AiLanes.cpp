#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

// How a computer driver deals with the cars around it. They aren't obstacles: the driver takes their speed and their
// position on the road into account, keeps to a lane beside them, and matches their speed behind them.

namespace {

constexpr float carLength = 4.6f, carWidth = 1.85f;  // metres, for the larger cars
constexpr float sight = 26;                          // metres: radius of the area that is searched for cars
constexpr float sightAhead = 14;                     // metres ahead of the car to the centre of that area
constexpr int maxCars = 12;                          // tracked at once

// Behind another car
constexpr float minGap = 1;              // metres from bumper to bumper
constexpr float easyBraking = 9;         // m/s², to brake within the rest of the gap
constexpr float minQueueSpeed = 3;       // m/s at least, so that nobody waits behind a stationary car
constexpr float followDistance = 18;     // metres; cars farther ahead are not in the way
constexpr float heldUpMargin = 2;        // m/s below `_queueSpeed` from which the car counts as held up
constexpr float muchSlowerBelow = 0.6f;  // fraction of the driver's speed; slower cars are overtaken without waiting
constexpr float clearlyFaster = 1.12f;   // the same if the driver's pace is this many times that car's speed
constexpr float brakesBehind = 1;        // m/s above `_queueSpeed`
constexpr float queueBrakeGrows = 6;     // m/s above it for full braking
constexpr float minQueueBrake = 0.1f, maxQueueBrake = 0.85f;
constexpr float minPatience = 0.2f, maxPatience = 1.4f;  // seconds behind a car before overtaking it

// Beside another car
constexpr float calmRoom = 0.9f, roughRoom = 0.3f;  // metres between the doors
constexpr float besideGap = 1.5f;                   // metres from bumper to bumper that still count as beside
constexpr float overlap = 1;           // metres by which two cars may overlap and still count as one behind the other
constexpr float yieldMargin = 1;       // m/s slower than a car that is let through first
constexpr float lookAheadTime = 1.5f;  // seconds before the car draws level with a slower one
constexpr float lookBackTime = 0.5f;   // seconds before a faster one draws level with the car

// Across the road
constexpr float lineStep = 2;                        // metres between two points of the line
constexpr int lineMean = 7;                          // points on each side that are averaged
constexpr int roomAhead = 7;                         // points ahead whose free road counts
constexpr int searchBack = 12, searchAhead = 24;     // points behind and ahead of the car that are searched for others
constexpr float kerbRoom = 0.9f;                     // metres from the middle of the car to the edge of the road
constexpr float tightRoom = 0.3f;                    // how much of that may be used up for overtaking, in metres
constexpr float widestLane = 3.1f, widestRoad = 12;  // metres from the middle
constexpr float offRoadFrom = 0.9f;                  // metres off the usable road
constexpr float carefulSpeed = 18;                   // m/s; at this speed leaving the road does no harm
constexpr float retryDelay = 0.5f;                   // seconds before it looks for a way past again
constexpr float avoidRate = 3, returnRate = 0.7f;    // m/s to the side: out of another car's way, and back to the line
constexpr float returnRateAtStart = 0.12f;           // while all cars are still side by side
constexpr double startDuration = 5;                  // seconds

static_assert(followDistance + carLength < sight + sightAhead && sight + sightAhead < float(searchAhead) * lineStep,
              "a car to follow must be seen, and found on the line");

// The lane that the race asks for with `lateralLaneOffset`
constexpr double lanesFrom = 4;                               // seconds after the start
constexpr float maxLaneOffset = 1.4f, minLaneOffset = 0.08f;  // metres
constexpr float bendWithoutLanes = 35;                        // degrees
constexpr float laneFromEdge = 2.4f;                          // metres
constexpr float edgeSearch = 3;                               // metres; farther away, the edge doesn't matter
static_assert(laneFromEdge < edgeSearch);

}  // namespace

// Builds the line that all drivers roughly follow. They aim ahead and therefore cut every bend, so the line is the
// course with each point moved to the mean of its neighbours.
void VKX_AICarController::BuildLine() {
  _line.clear();
  std::vector<vec3> corners = _racePath;
  if (isCircuitLoop) {
    corners.push_back(corners[0]);
  } else if (_hasStartOrigin) {  // the road leads there through the middle, not from the car's grid position
    const float before = std::max(glm::dot(corners[0] - _startOriginPos, _dragLaneForward), 1.f);
    corners.insert(corners.begin(), corners[0] - _dragLaneForward * before);
  }
  std::vector<vec3> middle;
  float covered = 0;  // metres along the current leg
  for (size_t i = 0; i + 1 < corners.size(); ++i) {
    const float length = HorizontalDist(corners[i], corners[i + 1]);
    for (; covered < length; covered += lineStep) middle.push_back(Lerp(corners[i], corners[i + 1], covered / length));
    covered -= length;
  }
  if (middle.empty()) middle = corners;
  const int count = int(middle.size());
  const auto pointAt = [&](int i) { return middle[isCircuitLoop ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
  for (int i = 0; i < count; ++i) {
    vec3 sum(0);
    for (int k = -lineMean; k <= lineMean; ++k) sum += pointAt(i + k);
    const vec3 position = sum / float(2 * lineMean + 1);
    const vec3 way = FlatDirection(pointAt(i + 1) - pointAt(i - 1), {0, 0, 1});
    const float roomToSide =
        std::min(engine::Navigation::DistanceToEdge(pointAt(i), widestRoad) - kerbRoom, widestLane);
    const float lineShift = glm::dot(position - pointAt(i), RightOf(way));
    _line.push_back({position, way, {std::min(-roomToSide - lineShift, 0.f), std::max(roomToSide - lineShift, 0.f)}});
  }
}

// Looks for the nearest point of the line, from `back` points before `around` to `ahead` points after it.
VKX_AICarController::RoadPlace VKX_AICarController::PlaceOnLine(vec3 point, int around, int back, int ahead) const {
  const int count = int(_line.size());
  RoadPlace best;
  float nearest = INFINITY;
  for (int i = around - back; i <= around + ahead; ++i) {
    if (!isCircuitLoop && (i < 0 || i >= count)) continue;
    const LinePoint& here = _line[(i % count + count) % count];
    const vec3 to = Flat(point - here.position);
    if (glm::dot(to, to) >= nearest) continue;
    nearest = glm::dot(to, to);
    best = {i, float(i) * lineStep + glm::dot(to, here.way), glm::dot(to, RightOf(here.way)), here.way};
  }
  return best;
}

void VKX_AICarController::FindCars(const RoadPlace& here) {
  static const uint32_t traffic = Layers::Mask({"TrafficSystem"});
  Collider* near[4 * maxCars];  // a car has several colliders
  const int parts = Physics::OverlapSphere(Position() + here.way * sightAhead, sight, near, AllCars() | traffic);
  _cars.clear();
  for (int i = 0; i < parts && _cars.size() < maxCars; ++i) {
    const RigidBody* body = near[i]->Body();
    if (!body || body == rigid || std::ranges::find(_cars, body, &RoadUser::body) != _cars.end()) continue;
    const RoadPlace there = PlaceOnLine(body->transform->WorldPosition(), here.index, searchBack, searchAhead);
    const float along = there.along - here.along;
    _cars.push_back({.body = body,
                     .gap = std::abs(along) - carLength,
                     .aside = there.aside,
                     .speed = glm::dot(body->Velocity(), there.way),
                     .ahead = along > 0,
                     .isRacing = !(traffic >> body->object->layer & 1)});
  }
}

bool VKX_AICarController::RoadUser::IsInLane(float laneAside) const {
  return std::abs(aside - laneAside) < carWidth && gap > -overlap;
}

// Returns `lateralLaneOffset`, reduced in bends. It is 0 just after the start, on the way to the finish, and where the
// road has no room for it.
float VKX_AICarController::RequestedLane(const Aim& aim) const {
  if (IsOnFinalLeg() || Time::now - raceStartLoggingTime <= lanesFrom) return 0;
  if (std::abs(lateralLaneOffset) <= minLaneOffset || glm::dot(aim.look, aim.look) <= 0.01f) return 0;
  const vec3 here = _racePath[_pathIdx];
  const float bend = glm::degrees(ComputeDeflectionRad(GetPrevPathPoint(_pathIdx), here, GetNextPathPoint(_pathIdx)));
  const float offset =
      glm::clamp(lateralLaneOffset * (1 - Clamp01(bend / bendWithoutLanes)), -maxLaneOffset, maxLaneOffset);
  if (std::abs(offset) <= minLaneOffset) return 0;
  const vec3 aside = aim.point + RightOf(glm::normalize(aim.look)) * offset;
  const auto road = engine::Navigation::Nearest(aside, 1.2f);
  const bool free = road && HorizontalDist(*road, aside) < 0.5f &&
                    engine::Navigation::DistanceToEdge(*road, edgeSearch) >= laneFromEdge;
  return free ? offset : 0;
}

// The free road on both sides of the line, about as far ahead as the driver aims.
VKX_AICarController::Room VKX_AICarController::RoomAhead(const RoadPlace& here) const {
  const int count = int(_line.size());
  Room room{-INFINITY, INFINITY};
  for (int i = here.index; i <= here.index + roomAhead; ++i) {
    const LinePoint& point = _line[isCircuitLoop ? i % count : std::min(i, count - 1)];
    room = {std::max(room.left, point.room.left), std::min(room.right, point.room.right)};
  }
  return room;
}

VKX_AICarController::RoadPlace VKX_AICarController::FindSelf() {
  const int count = int(_line.size());
  RoadPlace here = PlaceOnLine(Position(), _lineIndex, searchBack, searchAhead);
  if (_lineIndex < 0 || std::abs(here.aside) > widestRoad) here = PlaceOnLine(Position(), 0, 0, count - 1);
  _lineIndex = (here.index + count) % count;
  here.along += float(_lineIndex - here.index) * lineStep;
  here.index = _lineIndex;
  return here;
}

// Returns where to drive, in metres to the right of the line.
float VKX_AICarController::ChooseLane(const Aim& aim, float speed) {
  const RoadPlace here = FindSelf();
  if (std::isnan(_lane)) _lane = here.aside;  // starts from the current position
  const float wantedLane = RequestedLane(aim);
  // Only in steps without sensor updates: every second one, which FreeLane() relies on.
  static_assert(RaycastSkipFrames == 1);
  if (_fixedUpdateCounter > 0) {
    const Room road = RoomAhead(here);
    ReactToCars(here, road, speed);
    float lane = FreeLane(here, road, wantedLane, speed);
    if (_alone) lane = MistakeLane(road, lane);
    _targetLane = lane - wantedLane;
  }
  const float currentReturnRate = Time::now - raceStartLoggingTime < startDuration ? returnRateAtStart : returnRate;
  _lane = MoveTowards(_lane, _targetLane, (_targetLane == 0 ? currentReturnRate : avoidRate) * Time::fixedStep);
  // On the first leg of a sprint the route begins at the car's grid position, so the aim is already beside the line.
  const bool fromGrid = _pathIdx == 0 && !isCircuitLoop;
  const float aimAside = fromGrid ? PlaceOnLine(aim.point, here.index, searchBack, searchAhead).aside : 0;
  return wantedLane + _lane - aimAside;
}

// Sets how fast the driver can go among the cars around, and which lanes they leave free.
void VKX_AICarController::ReactToCars(const RoadPlace& here, const Room& road, float speed) {
  // Metres between the middles of two cars side by side
  const float spacing = carWidth + Lerp(calmRoom, roughRoom, Clamp01(archetype.bumpingTendency * 2));
  FindCars(here);
  _freeLanes = road;
  _queueSpeed = INFINITY;
  _alone = true;
  for (const RoadUser& car : _cars) {
    if (car.IsInLane(here.aside)) {
      if (!car.ahead || !car.isRacing) continue;
      const float gap = car.gap - minGap;
      const float allowedExcess = gap > 0 ? std::sqrt(2 * easyBraking * gap) : -yieldMargin;
      _queueSpeed = std::min(_queueSpeed, car.speed + allowedExcess);
      continue;
    }
    const float approachDistance = car.ahead ? (speed - car.speed) * lookAheadTime : (car.speed - speed) * lookBackTime;
    if (car.gap > besideGap + std::max(approachDistance, 0.f)) continue;
    _alone = false;
    if (car.aside - here.aside > 0)
      _freeLanes.right = std::min(_freeLanes.right, car.aside - spacing);
    else
      _freeLanes.left = std::max(_freeLanes.left, car.aside + spacing);
    // If the road is too narrow for both, the car behind lets the other one through first.
    const bool tooNarrow = _freeLanes.left > _freeLanes.right;
    if (tooNarrow && car.ahead && car.isRacing) _queueSpeed = std::min(_queueSpeed, car.speed - yieldMargin);
  }
  _isBlocked = _queueSpeed < minQueueSpeed;
  _queueSpeed = std::max(_queueSpeed, minQueueSpeed);

  // A car that is carried off the road slows down before it hits something.
  const float metresOffRoad = std::max(road.left - here.aside, here.aside - road.right);
  if (metresOffRoad > offRoadFrom && speed > carefulSpeed) _queueSpeed = std::min(_queueSpeed, speed - metresOffRoad);
}

// Returns the free lane nearest to the wanted one, or to the one for overtaking the car in front.
float VKX_AICarController::FreeLane(const RoadPlace& here, const Room& road, float wantedLane, float speed) {
  const RoadUser* front = nullptr;
  for (const RoadUser& car : _cars)
    if (car.ahead && car.gap < followDistance && (car.IsInLane(here.aside) || _overtakingSide != 0) &&
        (!front || car.gap < front->gap))
      front = &car;
  float lane = wantedLane;
  if (front) {
    if (speed > _queueSpeed - heldUpMargin) _heldUpTime += 2 * Time::fixedStep;  // since the last call
    const float patience = Lerp(minPatience, maxPatience, Clamp01(archetype.patienceLevel));
    const bool muchSlower =
        front->speed < muchSlowerBelow * speed || (std::isfinite(pace) && front->speed * clearlyFaster < pace);
    if (muchSlower || _heldUpTime > patience) lane = OvertakingLane(*front, road, here.aside, wantedLane);
  } else
    _heldUpTime = _overtakingSide = 0;
  const auto [left, right] = _freeLanes;
  if (left <= right) return glm::clamp(lane, left, right);
  return glm::clamp((left + right) / 2, road.left, road.right);  // no free lane: halfway between both limits
}

// Returns the lane for overtaking the slower car: on the nearer side, if there is road and no other car. The driver
// sticks to the chosen side. If that gets blocked, it waits for a while before it tries again.
float VKX_AICarController::OvertakingLane(const RoadUser& slower, const Room& road, float aside, float wantedLane) {
  const float spacing = carWidth + calmRoom;
  const auto free = [&](float side) {
    const float lane = slower.aside + side * spacing;
    if (lane < road.left - tightRoom || lane > road.right + tightRoom) return false;
    return std::ranges::none_of(_cars, [&](const RoadUser& car) {
      return &car != &slower && std::abs(car.aside - lane) < carWidth && car.gap < slower.gap + carLength &&
             (car.ahead || car.gap < besideGap);
    });
  };
  if (_overtakingSide != 0 && !free(_overtakingSide)) {
    _overtakingSide = 0;
    _heldUpTime = -retryDelay;
  }
  const float nearSide = aside < slower.aside ? -1.f : 1.f;
  if (_overtakingSide == 0 && _heldUpTime >= 0) {
    if (free(nearSide))
      _overtakingSide = nearSide;
    else if (free(-nearSide))
      _overtakingSide = -nearSide;
  }
  return _overtakingSide != 0 ? slower.aside + _overtakingSide * spacing : wantedLane;
}

// Slows down behind a slower car.
void VKX_AICarController::KeepDistance(float speed) {
  const float over = speed - _queueSpeed;
  if (over <= 0 || carController->direction != 1) return;
  gasInput = 0;
  if (over > brakesBehind)
    brakeInput = std::max(brakeInput, glm::clamp(over / queueBrakeGrows, minQueueBrake, maxQueueBrake));
}
