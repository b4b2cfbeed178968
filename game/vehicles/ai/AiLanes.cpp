#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/vehicles/ai/VKX_AICarController.h"

// How he gets on with the cars around him. They are no obstacles that he steers around: he knows their speed and where
// on the road they drive, keeps a lane beside them, and behind them their speed.

namespace {

constexpr float carLength = 4.6f, carWidth = 1.85f;  // metres, of the larger ones
constexpr float sight = 26, sightAhead = 14;         // metres: a circle around a place so far ahead of him
constexpr int mostCars = 12;                         // that he minds at once

// Behind another car
constexpr float leastGap = 1;     // metres from bumper to bumper
constexpr float easyBraking = 9;  // m/s² with which he takes the rest of the gap
constexpr float notices = 2;      // m/s before the car ahead really slows him
constexpr float stands = 0.6f;    // share of his own speed below which he does not wait to see what happens
constexpr float leastPatience = 0.3f, mostPatience = 3;  // seconds that he follows before he goes past

// Beside another car
constexpr float calmRoom = 0.9f, roughRoom = 0.3f;  // metres between the doors
constexpr float besideGap = 1.5f;                   // metres from bumper to bumper that still count as beside
constexpr float seesComing = 1.5f,
                seesBehind = 0.5f;  // seconds before he is beside a slower car, or a faster beside him

// Across the road
constexpr float kerbRoom = 0.9f, widestLane = 3.1f;  // metres from the edge of the road; from its middle
constexpr float evades = 3, closesIn = 0.7f;         // m/s: out of somebody's way; back to the middle

// The lane that the race layer wishes
constexpr double lanesFrom = 4;                     // seconds after the start
constexpr float widestWish = 1.4f, noWish = 0.08f;  // metres
constexpr float bendWithoutLanes = 35;              // degrees
constexpr float laneFromEdge = 2.4f;                // metres

}  // namespace

uint32_t VKX_AICarController::AllCars() {
  static const uint32_t layers = Layers::Mask({"Car", "AiCar", "PlayerCar"});
  return layers;
}

VKX_AICarController::RoadPlace VKX_AICarController::PlaceOnRoad(vec3 point) const {
  const std::vector<vec3>& road = _speedScanChain;
  RoadPlace best;
  float nearest = INFINITY, before = 0;
  for (size_t i = 0; i + 1 < road.size(); ++i) {
    const vec3 leg = Flat(road[i + 1] - road[i]), to = Flat(point - road[i]);
    const float length = std::max(glm::length(leg), 0.1f);
    const vec3 way = leg / length;
    float along = std::min(glm::dot(to, way), length);
    if (i > 0) along = std::max(along, 0.f);  // the road goes on behind its first point
    const float away = glm::length(to - way * along);
    if (away < nearest) {
      nearest = away;
      best = {before + along, glm::dot(to, RightOf(way)), way};
    }
    before += length;
  }
  return best;
}

int VKX_AICarController::LookForCars(const RoadPlace& here, std::span<RoadUser> found) const {
  Collider* near[4 * mostCars];
  const int parts = Physics::OverlapSphere(Position() + here.way * sightAhead, sight, near, AllCars());
  const RigidBody* seen[mostCars];
  int cars = 0;
  for (int i = 0; i < parts && cars < int(found.size()); ++i) {
    const RigidBody* body = near[i]->Body();
    if (!body || body == rigid || std::find(seen, seen + cars, body) != seen + cars) continue;
    const RoadPlace there = PlaceOnRoad(body->transform->WorldPosition());
    const float along = there.along - here.along;
    seen[cars] = body;
    found[size_t(cars++)] = {std::abs(along) - carLength, there.aside, glm::dot(body->Velocity(), there.way),
                             along > 0};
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
  const bool free =
      road && HorizontalDist(*road, aside) < 0.5f && engine::Navigation::DistanceToEdge(*road, 3) >= laneFromEdge;
  return free ? offset : 0;
}

// Metres to the right of the middle of the road.
float VKX_AICarController::ChooseLane(const Aim& aim, float speed) {
  if (std::isnan(_lane)) _lane = PlaceOnRoad(Position()).aside;  // where he starts
  const float wish = WishedLane(aim), failed = MistakeLane();
  if (_fixedUpdateCounter > 0) {  // in the steps between those of the sensors
    _roadHalf = glm::clamp(engine::Navigation::DistanceToEdge(aim.point, 5) - kerbRoom, 0.f, widestLane);
    MindCars(wish, speed);
  }
  const float to = failed != 0 ? failed : _laneAside;
  _lane = MoveTowards(_lane, to, (to == 0 ? closesIn : evades) * Time::fixedStep);
  return wish + _lane;
}

void VKX_AICarController::MindCars(float wish, float speed) {
  const RoadPlace here = PlaceOnRoad(Position());
  RoadUser users[mostCars];
  const std::span<const RoadUser> all(users, size_t(LookForCars(here, users)));
  const float room = carWidth + Lerp(calmRoom, roughRoom, Clamp01(archetype.bumpingTendency * 2));

  float left = -_roadHalf, right = _roadHalf;  // what the cars beside him leave
  const RoadUser* slower = nullptr;
  _queueSpeed = INFINITY;
  _alone = true;
  for (const RoadUser& car : all) {
    const float side = car.aside - here.aside;
    if (std::abs(side) < carWidth && car.gap > -0.5f) {  // one behind the other
      if (!car.ahead) continue;
      const float gap = car.gap - leastGap;
      const float speedThere = car.speed + (gap > 0 ? std::sqrt(2 * easyBraking * gap) : -1);
      if (speedThere > _queueSpeed) continue;
      _queueSpeed = speedThere;
      slower = &car;
      continue;
    }
    const float nears = car.ahead ? (speed - car.speed) * seesComing : (car.speed - speed) * seesBehind;
    if (car.gap > besideGap + std::max(nears, 0.f)) continue;
    _alone = false;
    if (side > 0)
      right = std::min(right, car.aside - room);
    else
      left = std::max(left, car.aside + room);
  }

  const bool heldUp = slower && speed > _queueSpeed - notices;
  _heldUp = heldUp ? _heldUp + 2 * Time::fixedStep : std::max(_heldUp - Time::fixedStep, 0.f);
  if (_heldUp == 0) _passSide = 0;
  const float patience = Lerp(leastPatience, mostPatience, Clamp01(archetype.patienceLevel));
  float lane = wish;
  if (heldUp && (_passSide != 0 || _heldUp > patience || slower->speed < stands * speed))
    lane = LanePast(*slower, all, here.aside);
  lane = left <= right ? glm::clamp(lane, left, right) : (left + right) / 2;
  _laneAside = lane - wish;
}

// Past the slower one on the side that is nearer, when there is road and nobody drives there.
float VKX_AICarController::LanePast(const RoadUser& slower, std::span<const RoadUser> all, float here) {
  const float room = carWidth + calmRoom;
  const auto free = [&](float side) {
    const float lane = slower.aside + side * room;
    if (std::abs(lane) > _roadHalf + 0.3f) return false;
    return std::none_of(all.begin(), all.end(), [&](const RoadUser& car) {
      return &car != &slower && std::abs(car.aside - lane) < carWidth && car.gap < slower.gap + carLength &&
             (car.ahead || car.gap < besideGap);
    });
  };
  const float near = here < slower.aside ? -1.f : 1.f;
  for (const float side : {_passSide != 0 ? _passSide : near, -near})
    if (free(side)) {
      _passSide = side;
      return slower.aside + side * room;
    }
  return here;
}

// Behind who is slower.
void VKX_AICarController::KeepDistance(float speed) {
  const float over = speed - _queueSpeed;
  if (over <= 0 || carController->direction != 1) return;
  gasInput = 0;
  if (over > 1) brakeInput = std::max(brakeInput, glm::clamp(over / 6, 0.1f, 0.85f));
}
