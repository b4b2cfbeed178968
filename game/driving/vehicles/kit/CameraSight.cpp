// Keeps the camera's view of the car clear.
#include "engine/draw/FieldOfView.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"

namespace {

uint32_t OtherCars() {
  static const uint32_t layers = Layers::Mask({"AiCar", "TrafficSystem"});
  return layers;
}

}  // namespace

// Leaves out what is right in front of the camera, so that trunks and posts don't hide the car, and awnings don't hide
// a slow one. The road and all cars are always drawn.
void VKX_Camera::ClipForeground() {
  constexpr float usual = 0.25f;     // metres to the near plane
  constexpr float farthest = 5;      // metres to the near plane, at most, if something hides the car
  constexpr float farthestPost = 8;  // metres within which posts aren't drawn, at most
  constexpr vec2 halfSize(2.5f, 1);  // metres from a car's pivot to its ends and to its sides
  constexpr float slow = 40;         // km/h
  constexpr float corner = 1.6f;     // a corner of the picture is this many times farther from the eye than the middle
  if (!thisCam) return;
  thisCam->nearest = usual;
  thisCam->clearDistance = 0;
  if (playerCar->externalController) return;  // a beaten boss: nothing hides it, and the finish gate is beside it
  if (!posing && IsOneOf(cameraMode, {CameraMode::FPS, CameraMode::WHEEL})) return;
  const Transform& eye = *thisCam->transform;
  const vec3 ahead = eye.Forward(), toCar = playerCar->transform->WorldPosition() - eye.WorldPosition();
  // Metres ahead to the nearest end of the player's car.
  const float carDistance =
      glm::dot(toCar, ahead) - halfSize.y - halfSize.x * std::abs(glm::dot(playerCar->transform->Forward(), ahead));
  thisCam->clearDistance = glm::clamp(carDistance, 0.f, farthestPost);
  if (!posing && playerCar->speed > slow) {
    thisCam->clearDistance = std::max(AdjustForTrees(thisCam->clearDistance), 0.f);
    return;
  }
  constexpr float companionRadius = 1.2f;  // metres around the companion, who may have a dog on a lead
  const bool hasCompanion = companion && companion->object->Active();
  const float companionDistance =
      hasCompanion ? glm::dot(companion->WorldPosition() - eye.WorldPosition(), ahead) - companionRadius : farthestPost;
  thisCam->clearDistance = std::max(std::min(companionDistance, AdjustForTrees(thisCam->clearDistance)), 0.f);
  // The ground is nearest at the lower edge of the picture.
  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  const float halfFieldOfView = glm::radians(VerticalFieldOfView(thisCam->fieldOfView, screen.x / screen.y) / 2),
              lowerEdgeAngle = halfFieldOfView - std::asin(ahead.y);
  const float groundDistance =
      lowerEdgeAngle > 0 ? 0.8f * -toCar.y / std::sin(lowerEdgeAngle) * std::cos(halfFieldOfView) : farthest;
  float nearest = glm::clamp(std::min({carDistance, groundDistance, thisCam->clearDistance}), usual, farthest);
  // Houses are hollow, so the near plane must not cut open those beside the camera.
  static const uint32_t houses = Layers::Mask({"Building"});
  const float halfWidth = std::tan(halfFieldOfView) * screen.x / screen.y;
  for (const float side : {-halfWidth, halfWidth}) {
    const vec3 edge = ahead + side * eye.Right();  // of the picture, one metre ahead
    const float length = glm::length(edge);
    if (const Hit wall = Physics::Ray(eye.WorldPosition(), edge / length, nearest * length, houses))
      nearest = std::max(0.9f * wall.distance / length, usual);
  }
  // The near plane must not cut other cars open.
  Collider* otherCar[1];
  const int carsWithin = Physics::OverlapSphere(eye.WorldPosition(), corner * nearest, otherCar, OtherCars());
  if (carsWithin == 0) thisCam->nearest = nearest;
}

// A treetop that is cut open looks hollow. So trees in front of the car are left out completely, and others are kept.
float VKX_Camera::AdjustForTrees(float clearDistance) const {
  constexpr float crown = 2.3f;       // metres from the trunk
  constexpr float minToSight = 1.3f;  // metres from the trunk to the line of sight
  const Transform& eye = *thisCam->transform;
  const vec3 ahead = eye.Forward(), toCar = Flat(playerCar->transform->WorldPosition() - eye.WorldPosition());
  Collider* around[64];
  static const uint32_t trees = Layers::Mask({"Default"});
  const int count = Physics::OverlapSphere(eye.WorldPosition(), 1.5f * clearDistance + crown, around, trees);
  std::vector<float> trunks;  // metres ahead
  for (int i = 0; i < count; ++i) {
    if (!around[i]->object->name.starts_with("Trunk_")) continue;
    const vec3 way = around[i]->GetBounds().Centre() - eye.WorldPosition();
    const float metres = glm::dot(way, ahead);
    if (std::abs(metres - clearDistance) > crown) continue;
    if (glm::distance(Flat(way), toCar * FractionAlong(Flat(way), vec3(0), toCar)) < minToSight) return metres + crown;
    trunks.push_back(metres);
  }
  std::ranges::sort(trunks, std::greater());
  for (const float metres : trunks)
    if (std::abs(metres - clearDistance) < crown) clearDistance = std::max(metres - crown, 0.f);
  return clearDistance;
}

float VKX_Camera::FreeDistance(vec3 from, vec3 way) {
  static const uint32_t city = ~(RoadProbes::AllCars() | Layers::Mask({"TrafficSystem"}));
  const float length = glm::length(way);
  const Hit hit = Physics::Sphere(from, 0.3f, way, length, city);
  return hit ? hit.distance : length;
}

// If something is between the car and the usual camera position, the camera moves aside, up, or below a ceiling,
// whichever gives the best view of the car. If that isn't enough, it also comes closer, but it never enters the car.
// Runs in real time, because a window may have paused the game.
vec3 VKX_Camera::AvoidObstacles(vec3 car, vec3 wanted) {
  constexpr float sill = 0.4f, roof = 1;  // metres above the car's pivot
  const float headroom = FreeDistance(car + vec3(0, sill, 0), vec3(0, roof - sill, 0));
  const bool lowCeiling = headroom < roof - sill - 0.01f;
  const vec3 from = car + vec3(0, lowCeiling ? sill + headroom / 2 : roof, 0);

  const vec3 way = wanted - from, side = glm::normalize(glm::cross(way, vec3(0, 1, 0)));
  const float length = glm::length(way);
  const auto turned = [&](vec2 angle) {
    return glm::angleAxis(glm::radians(angle.x), vec3(0, 1, 0)) * glm::angleAxis(glm::radians(angle.y), side) * way;
  };
  constexpr float goodEnough = 0.85f;       // with this fraction of the distance free, the usual position is fine
  constexpr float perDegreeAside = 0.003f;  // fraction of the distance that each degree to the side has to gain
  constexpr float perDegreeUp = 0.007f;     // the same for each degree up
  constexpr float minGain = 0.08f;          // fraction of the distance that a new angle has to gain besides
  const float usual = FreeDistance(from, way) / length;
  vec2 bestAngle(0);
  if (usual < goodEnough) {
    float bestScore = usual + minGain;
    for (const vec2 angle : {vec2(18, 0), vec2(-18, 0), vec2(36, 0), vec2(-36, 0), vec2(0, 15), vec2(0, 30),
                             vec2(0, 45), vec2(0, 60), vec2(36, 30), vec2(-36, 30), vec2(0, -6), vec2(0, -12)}) {
      const float keepBonus = angle == detourTarget ? minGain : 0;
      const float score = FreeDistance(from, turned(angle)) / length - perDegreeAside * std::abs(angle.x) -
                          perDegreeUp * std::abs(angle.y) + keepBonus;
      if (score <= bestScore) continue;
      bestScore = score;
      bestAngle = angle;
    }
  }
  detourTarget = bestAngle;
  const float pace = bestAngle == vec2(0) ? 2 : 8;  // returns more slowly than it moves away
  detour += (bestAngle - detour) * Clamp01(pace * Time::unscaledDelta);
  if (bestAngle == vec2(0) && glm::length(detour) < 0.1f) detour = bestAngle;
  const vec3 offset = turned(detour);
  const float fraction = detour == vec2(0) ? usual : FreeDistance(from, offset) / length;
  distanceFraction =
      Lerp(distanceFraction, fraction, Clamp01((fraction < distanceFraction ? 15 : 3) * Time::unscaledDelta));
  const vec3 eye = RaiseAboveCar(from + offset * distanceFraction);
  HideFollowers(car, eye);
  return eye;
}

// Moves the camera up if it would be inside the car or too close to its paint.
vec3 VKX_Camera::RaiseAboveCar(vec3 eye) const {
  constexpr float halfLength = 1.3f;  // metres: half of the car's middle line
  constexpr float closest = 4.6f;     // metres from that line to the camera
  const Transform& car = *playerCar->transform;
  const vec3 there = eye - car.WorldPosition();
  const float along = glm::clamp(glm::dot(there, car.Forward()), -halfLength, halfLength);
  const vec3 off = there - car.Forward() * along;
  const float horizontalSquared = off.x * off.x + off.z * off.z,
              verticalSquared = closest * closest - horizontalSquared;
  const float rise = verticalSquared > 0 ? std::sqrt(verticalSquared) - off.y : 0;
  return rise > 0 ? eye + vec3(0, FreeDistance(eye, vec3(0, rise, 0)), 0) : eye;
}

// Hides cars close behind the player that are where the camera is, or in front of it. To look over them, the camera
// would have to look down steeply.
void VKX_Camera::HideFollowers(vec3 car, vec3 eye) {
  constexpr float roof = 1.4f, aroundEye = 1;  // metres
  const vec3 way = car + vec3(0, roof, 0) - eye;
  Hit between[8];
  const int hits = Physics::RayAll(eye, glm::normalize(way), glm::length(way), between, OtherCars());
  for (int i = 0; i < hits; ++i) Hide(*between[i].collider->object);
  // The pivot moves the actual viewpoint nearer to the car. Anything between the two would fill the lower half of the
  // screen.
  constexpr float tail = 2.2f;       // metres from the car's pivot to its bumper
  constexpr float halfWidth = 0.9f;  // metres from the car's pivot to its side
  const vec3 viewpoint = pivot ? eye + transform->WorldRotation() * pivot->transform->Position() : eye;
  const vec3 bumper = car + glm::normalize(Flat(eye - car)) * tail;
  Collider* around[8];
  const std::pair<vec3, float> spheres[] = {
      {eye, aroundEye}, {viewpoint, aroundEye}, {(viewpoint + bumper) / 2.f, halfWidth}};
  for (const auto& [position, radius] : spheres) {
    const int touching = Physics::OverlapSphere(position, radius, around, OtherCars());
    for (int i = 0; i < touching; ++i) Hide(*around[i]->object);
  }
}

void VKX_Camera::Hide(SceneObject& part) {
  constexpr float minHiddenTime = 0.4f;  // seconds, so that cars at the edge don't flicker
  const VKX_CarControllerV3* rival = part.GetInParents<VKX_CarControllerV3>();
  if (rival && rival == playerCar.Get()) return;  // the player's own car
  const double until = Time::now + double(minHiddenTime);
  for (MeshRenderer* mesh : (rival ? *rival->object : part).AllInChildren<MeshRenderer>()) {
    const auto known = std::ranges::find_if(hiddenMeshes, [&](const HiddenMesh& one) { return one.mesh == mesh; });
    if (known != hiddenMeshes.end()) {
      known->until = until;
    } else if (!mesh->hidden) {
      mesh->hidden = true;
      hiddenMeshes.push_back({mesh, until});
    }
  }
}

void VKX_Camera::ShowFollowers(bool all) {
  std::erase_if(hiddenMeshes, [all](const HiddenMesh& one) {
    if (!all && Time::now < one.until) return false;
    if (one.mesh) one.mesh->hidden = false;
    return true;
  });
}
