#include "engine/assets/Content.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/traffic/Lane.h"                  // up: puts the car back into a lane
#include "game/driving/missions/guidance/WayPointTracker.h"  // up: puts the car back onto the course
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"

namespace {

constexpr float pivotHeight = 0.4f;    // metres above the road
constexpr float liftHeight = 3;        // metres; used if there is no road for the car
constexpr float maxRoadDistance = 80;  // metres to the road where the car is put back
constexpr float stoppedBelow = 5;      // km/h

struct RoadPlace {
  vec3 point;  // on the road
  vec3 way;    // direction of its lane
};

bool IsRoad(const Collider& ground) { return ground.object->tag == "Road"; }

// Everything but pavements: OverlapBox() only compares bounding boxes, and on a slope theirs reach far above the road.
uint32_t Obstacles() {
  static const uint32_t layers = ~Layers::Mask({"Pedestrian"});
  return layers;
}

Hit GroundBelow(vec3 position, float metres = 10) {
  static const uint32_t groundLayers = ~(RoadProbes::AllCars() | Layers::Mask({"ZoneDetector"}));
  return Physics::Ray(position + vec3(0, 0.5f, 0), {0, -1, 0}, metres, groundLayers);
}

// Whether there is road right below, with room for the car to stand and a car's length ahead to drive off.
bool HasFreeRoadBelow(vec3 position, quat heading, const RigidBody& car) {
  const Hit ground = GroundBelow(position);
  if (!ground || !IsRoad(*ground.collider)) return false;
  // Metres: the box around the car that has to be free.
  constexpr float kerb = 0.3f, behind = 2.4f, ahead = 6.5f, width = 2, height = 2;
  const vec3 middle(0, (height + kerb) / 2, (ahead - behind) / 2), size(width, height - kerb, ahead + behind);
  Collider* found[16];
  const int count = Physics::OverlapBox(ground.point + heading * middle, size / 2.f, heading, found, Obstacles());
  return std::all_of(found, found + count, [&](const Collider* c) { return IsRoad(*c) || c->Body() == &car; });
}

// Looks at the height of a bumper, because the boards that close a course are lower than a car.
bool HasWallBetween(vec3 from, vec3 to) {
  constexpr vec3 bumper(0, 0.5f, 0);  // metres
  for (vec3* position : {&from, &to})
    if (const Hit ground = GroundBelow(*position)) *position = ground.point + bumper;
  const vec3 across = to - from;
  const float length = glm::length(across);
  return length > 0.1f && Physics::Ray(from, across / length, length, RoadProbes::CourseWalls());
}

// Points along all lanes of the city, a car's length apart. Empty if there is no city.
const std::vector<RoadPlace>& PlacesOnLanes() {
  static const std::vector<RoadPlace> places = [] {
    constexpr float apart = 5;  // metres
    std::vector<RoadPlace> found;
    Guard("[Vehicles] Lanes", [&] {
      std::vector<Lane> lanes;
      for (const std::string& error : FromJson(ParseJson(Content::ReadOrThrow("city/lanes.json"), "lanes"), lanes))
        LogError("[Vehicles] lanes: {}", error);
      for (const Lane& lane : lanes)
        for (size_t i = 0; i + 1 < lane.nodes.size(); ++i) {
          const vec3 way = lane.nodes[i + 1] - lane.nodes[i];
          const float length = glm::length(way);
          for (float along = 0; along < length; along += apart)
            found.push_back({lane.nodes[i] + way * (along / length), way / length});
        }
    });
    return found;
  }();
  return places;
}

enum class Stuck { No, Tipped, Blocked };  // Blocked: on the throttle, but not moving

Stuck FindStuck(const VKX_CarControllerV3& car) {
  constexpr float maxRoll = 60;  // degrees to either side
  const float roll = car.transform->Angles().z;
  if (roll > maxRoll && roll < 360 - maxRoll) return Stuck::Tipped;
  const bool onBrakes = car.brakeInput >= 0.5f || car.handbrakeInput >= 0.5f;
  const bool wantsToDrive = car.canControl && !car.externalController && car.gasInput > 0.5f && !onBrakes;
  return wantsToDrive && car.speed < stoppedBelow ? Stuck::Blocked : Stuck::No;
}

}  // namespace

const WayPointTracker* VKX_CarControllerV3::Course() const {
  const WayPointTracker* course = Get<WayPointTracker>();
  return course && course->canFollowWaypoints && course->currentWaypoint() < course->MaxWayPoints() ? course : nullptr;
}

// The nearest point between the previous waypoint and the next one, which is certain to be inside the walls. Without a
// course it is the given position.
static vec3 NearestOnCourse(const WayPointTracker* course, vec3 position) {
  if (!course) return position;
  const vec3 from = course->GetPreviousWaypoint(), to = course->GetCurrentWaypoint();
  return Lerp(from, to, FractionAlong(position, from, to));
}

bool VKX_CarControllerV3::IsOffCourse(vec3 position) const {
  return HasWallBetween(NearestOnCourse(Course(), position), position);
}

// Moves the place and heading of the car to the nearest free road inside the walls.
static bool FindRoad(const VKX_CarControllerV3& car, vec3& position, quat& heading) {
  const WayPointTracker* course = car.Course();
  const vec3 inside = NearestOnCourse(course, position);
  std::vector<std::pair<float, const RoadPlace*>> near;
  for (const RoadPlace& road : PlacesOnLanes())
    if (const float distance = glm::distance(road.point, position); distance < maxRoadDistance)
      near.emplace_back(distance, &road);
  std::ranges::sort(near, {}, &std::pair<float, const RoadPlace*>::first);
  for (const auto& [distance, road] : near) {
    if (HasWallBetween(inside, road->point)) continue;
    vec3 way = RoadProbes::FlatDirection(road->way, {0, 0, 1});
    if (course) way = RoadProbes::FlatDirection(course->GetCurrentWaypoint() - road->point, way);
    if (!HasFreeRoadBelow(road->point, LookRotation(way), *car.rigid)) continue;
    position = road->point;
    heading = LookRotation(way);
    return true;
  }
  return false;
}

// Whether something that `wanted` accepts is right in front of the car.
static bool IsAhead(const Transform& car, const std::function<bool(const Collider&)>& wanted) {
  constexpr vec3 bumper(0, 0.8f, 2.5f), size(1.8f, 0.8f, 2);  // metres
  Collider* found[16];
  const int count = Physics::OverlapBox(car.ToWorld(bumper), size / 2.f, car.WorldRotation(), found, Obstacles());
  return std::any_of(found, found + count, [&](const Collider* c) { return wanted(*c); });
}

// Whether the car pushes against another car or a ball.
static bool IsPushingMovable(const VKX_CarControllerV3& car) {
  return IsAhead(*car.transform, [&](const Collider& c) { return c.Body() && c.Body() != car.rigid.Get(); });
}

// Whether the car pushes against something that can't move.
static bool IsPushingWall(const VKX_CarControllerV3& car) {
  return IsAhead(*car.transform, [](const Collider& c) { return !c.Body() && !IsRoad(c); });
}

// Puts a stuck car back onto the road, unless something movable holds it up. Before that, a car that is wedged against
// a wall is turned to where there is room.
void VKX_CarControllerV3::ResetWhenStuck() {
  constexpr float slow = 10;                           // km/h
  constexpr float wedgedAfter = 0.4f, resetAfter = 3;  // seconds
  const Stuck stuck = FindStuck(*this);
  if (stuck == Stuck::No) resetTime = 0;  // short tilts don't add up
  if (speed >= slow || !VKX_Settings::Instance().autoReset || rigid->Kinematic()) return;
  forceResetTime = std::min(minSlowTime, forceResetTime + Time::delta);
  if (stuck == Stuck::No || speed >= stoppedBelow) return;

  const vec3 position = transform->WorldPosition();
  const bool wasWedged = resetTime > wedgedAfter;
  resetTime += Time::delta;
  const bool getsWedged = stuck == Stuck::Blocked && !wasWedged && resetTime > wedgedAfter;
  if (getsWedged && IsPushingWall(*this) && !IsOffCourse(position)) glances.TurnToFreeSpace();
  if (resetTime <= resetAfter) return;
  if (stuck == Stuck::Tipped || IsOffCourse(position) || !IsPushingMovable(*this)) ForceResetCar();
  resetTime = 0;
}

// Puts the car on its wheels: where it is if there is free road, otherwise on the nearest free road. If the throttle is
// open, the car rolls off at once.
void VKX_CarControllerV3::ForceResetCar() {
  if (forceResetTime < minSlowTime) return;
  forceResetTime = 0;
  vec3 position = transform->WorldPosition();
  quat heading = FromEuler({0, transform->Angles().y, 0});
  const bool stays = HasFreeRoadBelow(position, heading, *rigid) && !IsOffCourse(position);
  const bool hasRoad = stays || FindRoad(*this, position, heading);
  if (!hasRoad) return transform->SetWorldPose(position + vec3(0, liftHeight, 0), heading);
  teleportedThisUpdate = !stays;
  transform->SetWorldPose(GroundBelow(position).point + vec3(0, pivotHeight, 0), heading);
  rigid->Halt();
  glances.Stop();
  const Ref<VKX_Camera> camera = VKX_SceneManager::Instance().activePlayerCamera;
  if (camera && camera->playerCar == this) {  // otherwise the camera would swing round
    camera->direction = 1;
    camera->ResetCamera();
  }
  constexpr float rollSpeed = 8;    // m/s
  constexpr double startPhase = 3;  // seconds after the start in which a rolling car would be an advantage
  if (!canControl || Time::now - controlSince < startPhase) return;
  direction = 1;
  currentGear = 0;
  changingGear = false;
  launched = launchedAtStart;
  rigid->SetVelocity(transform->Forward() * (rollSpeed * Clamp01(gasInput)));
}

// A car can fly over the hedges and railings around the city, and there is no ground behind them.
void VKX_CarControllerV3::ResetWhenLost() {
  constexpr float fastFall = 15;     // m/s
  constexpr float highestJump = 99;  // metres above the ground
  const vec3 position = transform->WorldPosition();
  if (!_isCarAirborne) lastGround = position;
  if (externalController || rigid->Velocity().y > -fastFall || GroundBelow(position, highestJump)) return;
  transform->SetWorldPosition(lastGround);
  rigid->Halt();
  forceResetTime = minSlowTime;
  ForceResetCar();
  teleportedThisUpdate = true;
}
