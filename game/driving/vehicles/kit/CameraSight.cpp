// Keeps the camera's view of the car free.
#include "engine/draw/Opening.h"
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

// What stands right before the camera is not drawn: no trunk or post ever hides the car, and no awning one that has
// come to a halt. The road and all cars are.
void VKX_Camera::SeePast() {
  constexpr float usual = 0.25f, farthest = 5, farthestPost = 8;  // metres
  constexpr vec2 half(2.5f, 1);   // metres from a car's pivot to its ends and to its sides
  constexpr float slow = 40;      // km/h
  constexpr float corner = 1.6f;  // times as far from the eye as the middle of the picture
  if (!thisCam) return;
  thisCam->nearest = usual;
  thisCam->clear = 0;
  if (!posing && IsOneOf(cameraMode, {CameraMode::FPS, CameraMode::WHEEL})) return;
  const Transform& eye = *thisCam->transform;
  const vec3 ahead = eye.Forward(), toCar = playerCar->transform->WorldPosition() - eye.WorldPosition();
  const float car =
      glm::dot(toCar, ahead) - half.y - half.x * std::abs(glm::dot(playerCar->transform->Forward(), ahead));
  thisCam->clear = glm::clamp(car, 0.f, farthestPost);
  if (!posing && playerCar->speed > slow) {
    thisCam->clear = std::max(BesideTrees(thisCam->clear), 0.f);
    return;
  }
  constexpr float arm = 1.2f;  // metres around the companion: he may lead a dog
  const bool joined = companion && companion->object->Active();
  const float person = joined ? glm::dot(companion->WorldPosition() - eye.WorldPosition(), ahead) - arm : farthestPost;
  thisCam->clear = std::max(std::min(person, BesideTrees(thisCam->clear)), 0.f);
  // The lower edge of the picture sees the ground first.
  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  const float opening = glm::radians(Opening(thisCam->fieldOfView, screen.x / screen.y) / 2),
              down = opening - std::asin(ahead.y);
  const float ground = down > 0 ? 0.8f * -toCar.y / std::sin(down) * std::cos(opening) : farthest;
  const float nearest = glm::clamp(std::min({car, ground, thisCam->clear}), usual, farthest);
  Collider* cut[1];
  if (!Physics::OverlapSphere(eye.WorldPosition(), corner * nearest, cut, OtherCars())) thisCam->nearest = nearest;
}

// A crown that is cut shows that it is hollow. So a tree before the car is left out as a whole, and one beside it
// stays.
float VKX_Camera::BesideTrees(float clear) const {
  constexpr float crown = 2.3f, beforeCar = 1.3f;  // metres from the trunk; and from there to the line to the car
  const Transform& eye = *thisCam->transform;
  const vec3 ahead = eye.Forward(), toCar = Flat(playerCar->transform->WorldPosition() - eye.WorldPosition());
  Collider* around[64];
  static const uint32_t trees = Layers::Mask({"Default"});
  const int count = Physics::OverlapSphere(eye.WorldPosition(), 1.5f * clear + crown, around, trees);
  std::vector<float> trunks;  // metres ahead
  for (int i = 0; i < count; ++i) {
    if (!around[i]->object->name.starts_with("Trunk_")) continue;
    const vec3 way = around[i]->GetBounds().Centre() - eye.WorldPosition();
    const float metres = glm::dot(way, ahead);
    if (std::abs(metres - clear) > crown) continue;
    if (glm::distance(Flat(way), toCar * ShareOfLeg(Flat(way), vec3(0), toCar)) < beforeCar) return metres + crown;
    trunks.push_back(metres);
  }
  std::ranges::sort(trunks, std::greater());
  for (const float metres : trunks)
    if (std::abs(metres - clear) < crown) clear = std::max(metres - crown, 0.f);
  return clear;
}

float VKX_Camera::FreeWay(vec3 from, vec3 way) {
  static const uint32_t city = ~(RoadProbes::AllCars() | Layers::Mask({"TrafficSystem"}));
  const float length = glm::length(way);
  const Hit hit = Physics::Sphere(from, 0.3f, way, length, city);
  return hit ? hit.distance : length;
}

// With something between the car and its place, the camera swings aside, rises, or looks in below a ceiling, whatever
// leaves the car most room in the picture; only when nothing helps it comes closer, but never into the car. In real
// time: a window may have stopped the clock.
vec3 VKX_Camera::KeepClear(vec3 car, vec3 wanted) {
  constexpr float sill = 0.4f, roof = 1;  // metres above the car's pivot
  const float headroom = FreeWay(car + vec3(0, sill, 0), vec3(0, roof - sill, 0));
  const bool lowCeiling = headroom < roof - sill - 0.01f;
  const vec3 from = car + vec3(0, lowCeiling ? sill + headroom / 2 : roof, 0);

  const vec3 way = wanted - from, side = glm::normalize(glm::cross(way, vec3(0, 1, 0)));
  const float length = glm::length(way);
  const auto turned = [&](vec2 angle) {
    return glm::angleAxis(glm::radians(angle.x), vec3(0, 1, 0)) * glm::angleAxis(glm::radians(angle.y), side) * way;
  };
  constexpr float much = 0.85f;                 // of the way: then the usual place is good enough
  constexpr float aside = 0.003f, up = 0.007f;  // of the way: what a degree has to gain
  constexpr float leastGain = 0.08f;            // and any other angle
  const float usual = FreeWay(from, way) / length;
  vec2 best(0);
  if (usual < much) {
    float most = usual + leastGain;
    for (const vec2 angle : {vec2(18, 0), vec2(-18, 0), vec2(36, 0), vec2(-36, 0), vec2(0, 15), vec2(0, 30),
                             vec2(0, 45), vec2(0, 60), vec2(36, 30), vec2(-36, 30), vec2(0, -6), vec2(0, -12)}) {
      const float stays = angle == evades ? leastGain : 0;
      const float worth =
          FreeWay(from, turned(angle)) / length - aside * std::abs(angle.x) - up * std::abs(angle.y) + stays;
      if (worth <= most) continue;
      most = worth;
      best = angle;
    }
  }
  evades = best;
  const float pace = best == vec2(0) ? 2 : 8;
  lift += (best - lift) * Clamp01(pace * Time::unscaledDelta);
  if (best == vec2(0) && glm::length(lift) < 0.1f) lift = best;
  const vec3 place = turned(lift);
  const float share = lift == vec2(0) ? usual : FreeWay(from, place) / length;
  reach = Lerp(reach, share, Clamp01((share < reach ? 15 : 3) * Time::unscaledDelta));
  const vec3 eye = OverCar(from + place * reach);
  HideFollowers(car, eye);
  return eye;
}

// Where it would be in the car or right before its paint, it goes up instead.
vec3 VKX_Camera::OverCar(vec3 eye) const {
  constexpr float halfLong = 1.3f, closest = 4.6f;  // metres: of the car's middle line, and from there to the camera
  const Transform& car = *playerCar->transform;
  const vec3 there = eye - car.WorldPosition();
  const float along = glm::clamp(glm::dot(there, car.Forward()), -halfLong, halfLong);
  const vec3 off = there - car.Forward() * along;
  const float flat = off.x * off.x + off.z * off.z, least = closest * closest - flat;
  const float rise = least > 0 ? std::sqrt(least) - off.y : 0;
  return rise > 0 ? eye + vec3(0, FreeWay(eye, vec3(0, rise, 0)), 0) : eye;
}

// A car that drives or queues close behind the player is where the camera is, or in front of it. To rise over that car
// the camera would have to look steeply down, so the car is hidden meanwhile.
void VKX_Camera::HideFollowers(vec3 car, vec3 eye) {
  constexpr float roof = 1.4f, aroundEye = 1;  // metres
  const vec3 way = car + vec3(0, roof, 0) - eye;
  Hit between[8];
  const int hits = Physics::RayAll(eye, glm::normalize(way), glm::length(way), between, OtherCars());
  for (int i = 0; i < hits; ++i) Hide(*between[i].collider->object);
  // The pivot carries the picture nearer to the car. What lies between the two there would fill its lower half.
  constexpr float tail = 2.2f, halfWide = 0.9f;  // metres: from the car's pivot to its bumper; and to its side
  const vec3 seen = pivot ? eye + transform->WorldRotation() * pivot->transform->Position() : eye;
  const vec3 bumper = car + glm::normalize(Flat(eye - car)) * tail;
  Collider* around[8];
  const std::pair<vec3, float> places[] = {{eye, aroundEye}, {seen, aroundEye}, {(seen + bumper) / 2.f, halfWide}};
  for (const auto& [place, radius] : places) {
    const int touching = Physics::OverlapSphere(place, radius, around, OtherCars());
    for (int i = 0; i < touching; ++i) Hide(*around[i]->object);
  }
}

void VKX_Camera::Hide(SceneObject& part) {
  constexpr float atLeast = 0.4f;  // seconds: the car must not flicker at the edge
  const VKX_CarControllerV3* rival = part.GetInParents<VKX_CarControllerV3>();
  if (rival && rival == playerCar.Get()) return;  // it is the one that is shown
  for (MeshRenderer* mesh : (rival ? *rival->object : part).AllInChildren<MeshRenderer>()) {
    const auto known =
        std::find_if(unseen.begin(), unseen.end(), [mesh](const Unseen& one) { return one.mesh == mesh; });
    if (known != unseen.end())
      known->until = Time::now + double(atLeast);
    else if (!std::exchange(mesh->hidden, true))
      unseen.push_back({mesh, Time::now + double(atLeast)});
  }
}

void VKX_Camera::ShowFollowers(bool all) {
  std::erase_if(unseen, [all](const Unseen& one) {
    if (!all && Time::now < one.until) return false;
    if (one.mesh) one.mesh->hidden = false;
    return true;
  });
}
