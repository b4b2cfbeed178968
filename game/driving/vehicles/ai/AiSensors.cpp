#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

vec3 Turned(vec3 direction, float degrees) {  // to the right
  return glm::angleAxis(glm::radians(degrees), vec3(0, 1, 0)) * direction;
}

vec3 TurnTowards(vec3 from, vec3 to, float share) {
  const float angle = std::acos(glm::clamp(glm::dot(from, to), -1.f, 1.f));
  if (angle < 1e-3f) return to;
  return glm::normalize((std::sin((1 - share) * angle) * from + std::sin(share * angle) * to) / std::sin(angle));
}

struct Probe {
  const SceneObject* self;  // the car that looks, which is no obstacle to itself
  uint32_t layers;
  vec3 origin;  // from where it looks
  vec3 position, forward, velocity;
};

Hit Obstacle(const Probe& probe, const Hit& hit) {
  const bool counts = hit && hit.collider->object->Root() != probe.self &&
                      VKX_AICarController::IsAvoidableObstacleCollider(hit.collider, hit.normal);
  return counts ? hit : Hit();
}

// Short looks to the sides. One that touches something pushes the steering away from there.
struct Whisker {
  float turn;    // degrees to the right of straight ahead
  float length;  // metres; 0: grows with speed
  float push;    // of the steering: 1 is fully to the right
};
constexpr Whisker whiskers[] = {{15, 0, -0.75f},    {-15, 0, 0.75f},    {35, 9.5f, -0.55f},
                                {-35, 9.5f, 0.55f}, {75, 2.6f, -0.65f}, {-75, 2.6f, 0.65f}};

float CastConvergenceWhisker(const Probe& probe, const Nearby& nearby, const Whisker& whisker, vec3 reach,
                             float& urgency) {
  const float length = glm::length(reach);
  const vec3 way = reach / length;
  const Hit hit = Obstacle(probe, nearby.Ray(probe.origin, way, length));
  if (!hit) return 0;
  const vec3 normal = RoadProbes::FlatDirection(hit.normal, -way);
  const vec3 approach = glm::dot(probe.velocity, probe.velocity) > 1 ? probe.velocity : probe.forward * 4.f;
  if (glm::dot(normal, probe.position - hit.point) >= 2.35f && glm::dot(approach, normal) >= -1.1f) return 0;
  const float t = 1 - Clamp01(hit.distance / length), weight = (t + t * t) / 2;
  urgency = std::max(urgency, 0.85f * weight);
  return weight * whisker.push;
}

// Which way to go round an obstacle ahead: 1 right, −1 left. The way that the road turns counts before the way that the
// obstacle faces: one on the outside of a bend would push the car off the road.
float ChooseSide(const Probe& probe, const Hit& hit, vec3 normal, float preferred) {
  const vec3 right = RoadProbes::RightOf(probe.forward);
  const auto open = [&](float side) {
    return VKX_AICarController::ProbeOpenDistance(probe.self, probe.origin, Turned(probe.forward, 36 * side), 18,
                                                  probe.layers);
  };
  if (std::abs(preferred) > 0.1f && open(preferred) > 7.5f) return preferred;
  const float facing = glm::dot(right, normal);
  if (std::abs(facing) > 0.3f) return facing > 0 ? 1.f : -1.f;
  const float openRight = open(1), openLeft = open(-1);
  if (std::abs(openRight - openLeft) > 3.5f) return openRight > openLeft ? 1.f : -1.f;
  return glm::dot(right, probe.position - hit.collider->GetBounds().Centre()) >= 0 ? 1.f : -1.f;
}

}  // namespace

bool VKX_AICarController::IsAvoidableObstacleCollider(const Collider* collider, vec3 hitNormal) {
  return Stands(collider, hitNormal, {0.45f, 0.6f, 4, 0.12f});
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
  WallPush result;
  const float speed = glm::length(velocity);
  vec3 way = forward;
  if (speed > 2.5f && glm::dot(velocity / speed, forward) > 0.2f) way = TurnTowards(forward, velocity / speed, 0.65f);
  const Probe probe{self,     layers,  position + forward * (0.85f * frontOffset) + vec3(0, 0.96f, 0),
                    position, forward, velocity};
  const float length = glm::clamp(0.82f * speed + 10, 10.f, 26.f);
  constexpr float halfWidth = 0.62f;

  vec3 reaches[std::size(whiskers)];
  Bounds place{probe.origin - halfWidth, probe.origin + halfWidth};
  place.Add(probe.origin + way * length - halfWidth);
  place.Add(probe.origin + way * length + halfWidth);
  for (size_t i = 0; i < std::size(whiskers); ++i) {
    const float ahead = whiskers[i].length > 0 ? whiskers[i].length : glm::clamp(0.4f * speed + 8, 8.f, 17.f);
    reaches[i] = Turned(forward, whiskers[i].turn) * ahead;
    place.Add(probe.origin + reaches[i]);
  }
  const Nearby nearby(place, layers);

  // What lies in his way, then what the whiskers touch.
  float front = 0;
  if (const Hit hit = Obstacle(probe, nearby.Sphere(probe.origin, halfWidth, way, length))) {
    result.front = hit.distance;
    const vec3 normal = FlatDirection(hit.normal, -way);
    const float closing = -glm::dot(speed > 1 ? velocity : forward * 5.f, normal);
    if (closing > 0.4f || glm::dot(normal, position - hit.point) < 2.4f || hit.distance < 8.5f) {
      const float closeness = 1 - Clamp01(hit.distance / length);
      result.urgency = Clamp01(1.15f * closeness + 0.25f);
      front = ChooseSide(probe, hit, normal, preferredSide) * glm::clamp(0.9f * closeness + 0.4f, 0.4f, 1.f);
    }
  }
  float sum = 0;
  for (size_t i = 0; i < std::size(whiskers); ++i)
    sum += CastConvergenceWhisker(probe, nearby, whiskers[i], reaches[i], result.urgency);
  sum = glm::clamp(sum, -1.f, 1.f);
  result.push = std::abs(front) > 0.05f ? glm::clamp(0.78f * front + 0.45f * sum, -1.f, 1.f) : sum;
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
  const vec3 wheel = transform->FromWorld(carController->FrontLeftWheelCollider->transform->WorldPosition());
  const vec3 forward = FlatDirection(transform->Forward(), {0, 0, 1});
  const vec3 velocity = rigid ? Flat(rigid->Velocity()) : forward * (carController->speed / 3.6f);
  const float side = std::abs(lastTargetAngleDeg) > 1.5f ? std::copysign(1.f, lastTargetAngleDeg) : 0;
  const WallPush found = EvaluatePredictiveWallAvoidance(object->Root(), obstacleLayers, Position(), forward, velocity,
                                                         std::max(wheel.z, 1.2f), side);
  raycasting = std::abs(found.push) > 0.02f;
  rayInput = Lerp(rayInput, raycasting ? found.push : 0, found.urgency > 0.35f ? 0.65f : 0.42f);
  _wallAvoidUrgency = found.urgency;
  closestFrontObstacleDist = found.front;
  ignoreWaypointNow =
      (found.urgency > 0.52f && std::abs(rayInput) > 0.38f) || (found.front < 7 && std::abs(rayInput) > 0.35f);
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
