#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

vec3 Turned(vec3 direction, float degrees) {  // to the right
  return glm::angleAxis(glm::radians(degrees), vec3(0, 1, 0)) * direction;
}

vec3 TurnTowards(vec3 from, vec3 to, float fraction) {
  const float angle = std::acos(glm::clamp(glm::dot(from, to), -1.f, 1.f));
  if (angle < 1e-3f) return to;
  return glm::normalize((std::sin((1 - fraction) * angle) * from + std::sin(fraction * angle) * to) / std::sin(angle));
}

struct Viewpoint {
  const SceneObject* self;  // the driver's own car, which is no obstacle
  uint32_t layers;
  vec3 origin;  // where the probes start
  vec3 position, forward, velocity;
};

// Returns the hit if it is an obstacle that drivers avoid, otherwise none.
Hit Obstacle(const Viewpoint& view, const Hit& hit) {
  const bool counts = hit && hit.collider->object->Root() != view.self &&
                      VKX_AICarController::IsAvoidableObstacleCollider(hit.collider, hit.normal);
  return counts ? hit : Hit();
}

// Length of the probes: metres at a standstill, additional metres per m/s, and the limits.
struct Reach {
  float standing, perSpeed, least, most;
  float At(float speed) const { return glm::clamp(perSpeed * speed + standing, least, most); }
};
constexpr Reach reachAhead{10, 0.82f, 10, 26}, reachAside{8, 0.4f, 8, 17};

// Short probes to the sides. One that hits something steers the car away from there.
struct Whisker {
  float turn;    // degrees to the right of straight ahead
  float length;  // metres; 0: `reachAside`
  float push;    // of the steering: 1 is fully to the right
};
constexpr Whisker whiskers[] = {{15, 0, -0.75f},    {-15, 0, 0.75f},    {35, 9.5f, -0.55f},
                                {-35, 9.5f, 0.55f}, {75, 2.6f, -0.65f}, {-75, 2.6f, 0.65f}};

// Returns the whisker's push, which is harder the closer the wall is, and raises `urgency`. A wall only counts if the
// car is close beside it or drives towards it, however far the whisker reaches.
float CastConvergenceWhisker(const Viewpoint& view, const Nearby& nearby, const Whisker& whisker, vec3 reach,
                             float& urgency) {
  constexpr float tooNear = 2.35f, closingSpeed = 1.1f;  // metres to the wall; m/s towards it
  constexpr float mostUrgent = 0.85f;                    // for a wall right beside the car
  const float length = glm::length(reach);
  const vec3 way = reach / length;
  const Hit hit = Obstacle(view, nearby.Ray(view.origin, way, length));
  if (!hit) return 0;
  const vec3 normal = RoadProbes::FlatDirection(hit.normal, -way);
  const vec3 approach = glm::dot(view.velocity, view.velocity) > 1 ? view.velocity : view.forward * 4.f;
  if (glm::dot(normal, view.position - hit.point) >= tooNear && glm::dot(approach, normal) >= -closingSpeed) return 0;
  const float closeness = 1 - Clamp01(hit.distance / length), weight = (closeness + closeness * closeness) / 2;
  urgency = std::max(urgency, mostUrgent * weight);
  return weight * whisker.push;
}

// Which way to go round an obstacle ahead: 1 right, −1 left. The direction of the road matters more than the side that
// the obstacle faces: one on the outside of a bend would otherwise push the car off the road.
float ChooseSide(const Viewpoint& view, const Hit& hit, vec3 normal, float preferred) {
  constexpr float aside = 36, sight = 18;  // degrees from straight ahead, and metres that are checked there
  constexpr float enoughRoom = 7.5f;       // free metres that are enough
  constexpr float clearlyMore = 3.5f;      // metres more than on the other side
  constexpr float slanted = 0.3f;          // sine of the angle from which an obstacle faces one side
  const vec3 right = RoadProbes::RightOf(view.forward);
  const auto open = [&](float side) {
    return VKX_AICarController::ProbeOpenDistance(view.self, view.origin, Turned(view.forward, aside * side), sight,
                                                  view.layers);
  };
  if (std::abs(preferred) > 0.1f && open(preferred) > enoughRoom) return preferred;
  const float facing = glm::dot(right, normal);
  if (std::abs(facing) > slanted) return facing > 0 ? 1.f : -1.f;
  const float openRight = open(1), openLeft = open(-1);
  if (std::abs(openRight - openLeft) > clearlyMore) return openRight > openLeft ? 1.f : -1.f;
  return glm::dot(right, view.position - hit.collider->GetBounds().Centre()) >= 0 ? 1.f : -1.f;
}

}  // namespace

bool VKX_AICarController::IsAvoidableObstacleCollider(const Collider* collider, vec3 hitNormal) {
  return IsObstacle(collider, hitNormal, {.steepest = 0.45f, .lowest = 0.6f, .wide = 4, .flattest = 0.12f});
}

float VKX_AICarController::ProbeOpenDistance(const SceneObject* self, vec3 origin, vec3 direction, float most,
                                             uint32_t layers) {
  const Hit hit = Obstacle({self, layers}, Physics::Ray(origin, direction, most, layers));
  return hit ? hit.distance : most;
}

VKX_AICarController::WallPush VKX_AICarController::EvaluatePredictiveWallAvoidance(const SceneObject* self,
                                                                                   uint32_t layers, vec3 position,
                                                                                   vec3 forward, vec3 velocity,
                                                                                   float frontOffset,
                                                                                   float preferredSide) {
  constexpr float minSlideSpeed = 2.5f;  // m/s from which the direction of travel counts, not just that of the nose
  constexpr float slideWeight = 0.65f;   // weight of the direction of travel
  constexpr float eyesAhead = 0.85f;     // fraction of the way from the middle of the car to its front wheels
  constexpr vec3 eyes(0, 0.96f, 0);      // metres above the middle
  constexpr float halfWidth = 0.62f;     // metres, for the room that the car needs
  WallPush result;
  const float speed = glm::length(velocity);
  vec3 way = forward;
  if (speed > minSlideSpeed && glm::dot(velocity / speed, forward) > 0.2f)
    way = TurnTowards(forward, velocity / speed, slideWeight);
  const vec3 origin = position + forward * (eyesAhead * frontOffset) + eyes;
  const Viewpoint view{self, layers, origin, position, forward, velocity};
  const float length = reachAhead.At(speed);

  vec3 reaches[std::size(whiskers)];
  Bounds area{view.origin - halfWidth, view.origin + halfWidth};
  area.Add(view.origin + way * length - halfWidth);
  area.Add(view.origin + way * length + halfWidth);
  for (size_t i = 0; i < std::size(whiskers); ++i) {
    const float ahead = whiskers[i].length > 0 ? whiskers[i].length : reachAside.At(speed);
    reaches[i] = Turned(forward, whiskers[i].turn) * ahead;
    area.Add(view.origin + reaches[i]);
  }
  const Nearby nearby(area, layers);

  // First the obstacle ahead, then those that the whiskers touch. An obstacle ahead counts if the car drives towards
  // it, is beside it, or is close to it.
  constexpr float minClosing = 0.4f;                           // m/s towards the obstacle
  constexpr float beside = 2.4f;                               // metres to its surface
  constexpr float close = 8.5f;                                // metres ahead
  constexpr float frontWeight = 0.78f, whiskerWeight = 0.45f;  // weights in the steering if both find something
  float front = 0;
  if (const Hit hit = Obstacle(view, nearby.Sphere(view.origin, halfWidth, way, length))) {
    result.front = hit.distance;
    const vec3 normal = FlatDirection(hit.normal, -way);
    const float closing = -glm::dot(speed > 1 ? velocity : forward * 5.f, normal);
    if (closing > minClosing || glm::dot(normal, position - hit.point) < beside || hit.distance < close) {
      const float closeness = 1 - Clamp01(hit.distance / length);
      result.urgency = Clamp01(1.15f * closeness + 0.25f);
      front = ChooseSide(view, hit, normal, preferredSide) * glm::clamp(0.9f * closeness + 0.4f, 0.4f, 1.f);
    }
  }
  float sum = 0;
  for (size_t i = 0; i < std::size(whiskers); ++i)
    sum += CastConvergenceWhisker(view, nearby, whiskers[i], reaches[i], result.urgency);
  sum = glm::clamp(sum, -1.f, 1.f);
  result.push = std::abs(front) > 0.05f ? glm::clamp(frontWeight * front + whiskerWeight * sum, -1.f, 1.f) : sum;
  result.urgency = Clamp01(result.urgency);
  return result;
}

void VKX_AICarController::FixedRaycasts() {
  if (isDragRace || _completedSprintRunThrough || !carController || !carController->FrontLeftWheelCollider) {
    rayInput = _wallAvoidUrgency = 0;
    closestFrontObstacleDist = nothingAhead;
    raycasting = ignoreWaypointNow = false;
    return;
  }
  constexpr float clearlyAside = 1.5f;  // degrees to the aim, which then decides on which side to pass an obstacle
  constexpr float pressing = 0.35f;     // urgency from which the steering reacts faster
  constexpr float turnsFast = 0.65f, turnsSlow = 0.42f;  // fractions of the missing push, per update
  // The course is ignored while a wall is urgent or close, and the car has to steer clearly away from it.
  constexpr float urgent = 0.52f;      // urgency of the wall avoidance
  constexpr float urgentPush = 0.38f;  // how hard it has to steer then
  constexpr float close = 7;           // metres to an obstacle ahead
  constexpr float closePush = 0.35f;   // how hard it has to steer then
  const vec3 wheel = transform->FromWorld(carController->FrontLeftWheelCollider->transform->WorldPosition());
  const vec3 forward = FlatDirection(transform->Forward(), {0, 0, 1});
  const vec3 velocity = rigid ? Flat(rigid->Velocity()) : forward * (carController->speed / 3.6f);
  const float side = std::abs(lastTargetAngleDeg) > clearlyAside ? std::copysign(1.f, lastTargetAngleDeg) : 0;
  const WallPush found = EvaluatePredictiveWallAvoidance(object->Root(), obstacleLayers, Position(), forward, velocity,
                                                         std::max(wheel.z, 1.2f), side);
  raycasting = std::abs(found.push) > 0.02f;
  rayInput = Lerp(rayInput, raycasting ? found.push : 0, found.urgency > pressing ? turnsFast : turnsSlow);
  _wallAvoidUrgency = found.urgency;
  closestFrontObstacleDist = found.front;
  ignoreWaypointNow = (found.urgency > urgent && std::abs(rayInput) > urgentPush) ||
                      (found.front < close && std::abs(rayInput) > closePush);
}

void VKX_AICarController::OnTriggerEnter(Collider& other) {
  if (const VKX_AIBrakeZone* zone = other.Get<VKX_AIBrakeZone>()) {
    inBrakeZone = true;
    maximumSpeedInBrakeZone = zone->targetSpeed;
  }
  if (other.Get<VKX_AIBoostZone>()) inBoostZone = true;
  VKX_CarControllerV3* car = other.Body() ? other.object->GetInParents<VKX_CarControllerV3>() : nullptr;
  if (car && car->object->tag == targetTag && !Contains(targetsInZone, car)) targetsInZone.push_back(car);
}

void VKX_AICarController::OnTriggerExit(Collider& other) {
  if (other.Get<VKX_AIBrakeZone>()) {
    inBrakeZone = false;
    maximumSpeedInBrakeZone = 0;
  }
  if (other.Get<VKX_AIBoostZone>()) inBoostZone = false;
}
