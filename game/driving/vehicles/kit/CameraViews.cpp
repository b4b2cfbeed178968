#include "engine/draw/Opening.h"
#include "engine/interface/Finger.h"
#include "engine/physics/Collider.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layers.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

// Keeps the camera on the road at a finish. Behind the barriers there is a crowd and no wall, so nothing else would
// stop the camera.
vec3 OnTheRoad(vec3 place, vec3 car) {
  constexpr float lined = 60, inside = 1;  // metres before and behind the line, and from the barriers
  constexpr float crowd = 12;              // metres from there to the end of the crowd
  const Transform* goal = GoalOfCourse();
  const BoxCollider* line = goal ? goal->Get<BoxCollider>() : nullptr;
  if (!line) return place;
  const auto fromLine = [goal](vec3 point) {
    return glm::inverse(goal->WorldRotation()) * (point - goal->WorldPosition());
  };
  vec3 beside = fromLine(place);
  const float half = std::max(line->size.x / 2 - inside, 0.f);
  // A race may also end while the player is in the next street.
  if (std::abs(beside.z) > lined || std::abs(fromLine(car).x) > half + crowd) return place;
  beside.x = glm::clamp(beside.x, -half, half);
  return goal->WorldPosition() + goal->WorldRotation() * beside;
}

// Beside the street there are people, and nothing would keep the camera away from them either: it stays above ground of
// the kind that the car stands on, a street or a floor.
bool OnSameGround(vec3 place, vec3 car) {
  const auto below = [](vec3 from) {
    return Physics::Ray(from + vec3(0, 1, 0), {0, -1, 0}, 8, Layers::Mask({"Default"}));
  };
  const Hit here = below(place), there = below(car);
  return here && there && here.collider->object->tag == there.collider->object->tag;
}

constexpr float frontCorner = 38, cornerForPassengers = 70;  // degrees from ahead of the car

// Where the camera stands at a result. After a ride the passenger runs ahead; seen from further aside, he does not come
// so close that he is as tall as the screen.
float FrontCorner() {
  const SharedMission& mission = ThisDrive().currentMissionData;
  const bool ride = mission && IsOneOf(mission->mType, {MissionType::PickUp, MissionType::Taxi});
  return ride ? cornerForPassengers : frontCorner;
}

// His card lies below the car.
bool BossSpeaks() {
  const SharedMission& mission = ThisDrive().currentMissionData;
  return mission && IsBoss(mission->markerType);
}

}  // namespace

// A drag beside all buttons looks around; on the road the view goes back by itself.
void VKX_Camera::Orbit() {
  constexpr float perPixel = 0.02f;  // degrees, at an orbit speed of 1
  constexpr float driving = 10;      // km/h
  constexpr float patience = 2;      // seconds without a drag until the view goes back
  const int finger = PointerBeside();
  const vec2 at = finger < 0 ? pointer : Input::PointerPosition(finger);
  const bool same = std::exchange(turnedBy, finger) == finger;  // another one is elsewhere
  if (same && at != pointer) {
    orbitX += (at.x - pointer.x) * orbitXSpeed * perPixel;
    orbitY -= (at.y - pointer.y) * orbitYSpeed * perPixel;
    orbitResetTimer = 0;
  }
  pointer = at;
  orbitY = glm::clamp(orbitY, minOrbitY, maxOrbitY);
  if (playerCar->speed <= driving) return;
  if (std::abs(orbitX) > 1 || std::abs(orbitY) > 1) orbitResetTimer += Time::delta;
  if (orbitResetTimer >= patience) orbitX = orbitY = orbitResetTimer = 0;
}

void VKX_Camera::OverHood() {
  if (!Mount(cameraMode)) {
    cameraMode = CameraMode::TPS;
    return;
  }
  if (useOrbitInHoodCameraMode) Orbit();
  const quat ahead = playerCar->transform->WorldRotation() * FromEuler({orbitY, orbitX, 0});
  transform->SetWorldRotation(glm::slerp(transform->WorldRotation(), ahead, Clamp01(5 * Time::delta)));
  if (!thisCam) return;
  const quat intoSlide = FromEuler({0, glm::clamp(playerVelocity.x, -25.f, 25.f), 0});
  thisCam->transform->SetRotation(glm::slerp(thisCam->transform->Rotation(), intoSlide, Clamp01(3 * Time::delta)));
}

void VKX_Camera::BesideWheel() {
  constexpr vec3 stepBack(0.5f, 0.3f, -2.6f);  // metres; from there a narrow picture shows the whole car, too
  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  const float narrow = Clamp01(2.5f * (1.4f - screen.x / screen.y));  // 1 for a square picture and all upright ones
  if (thisCam) thisCam->transform->SetPosition(stepBack * narrow);
  const vec3 car = playerCar->transform->WorldPosition() + vec3(0, 0.8f, 0), way = transform->WorldPosition() - car;
  const bool hidden = useOcclusion && !OverrideCamera && FreeWay(car, way) < glm::length(way) - 0.1f;
  if (hidden || !Mount(cameraMode)) cameraMode = CameraMode::TPS;
}

void VKX_Camera::LookFrom(vec3 place) {
  transform->SetWorldPose(place, LookRotation(playerCar->transform->WorldPosition() + vec3(0, 0.5f, 0) - place));
}

void VKX_Camera::ShowAt(vec2 seen) {
  const vec2 turned = glm::degrees(glm::atan(seen));
  transform->SetWorldRotation(FromEuler({0, -turned.x, 0}) * transform->WorldRotation() * FromEuler({turned.y, 0, 0}));
}

// As on television: the camera waits ahead of the car, watches it pass, and waits again further on.
void VKX_Camera::FromRoadside() {
  const Transform& car = *playerCar->transform;
  const vec3 middle = car.WorldPosition() + vec3(0, 1, 0);
  constexpr float farthestSeen = 40;  // metres
  const vec3 way = standing - middle;
  if (standing == vec3(0) || glm::length(way) > farthestSeen || FreeWay(middle, way) < glm::length(way) - 1) {
    float farthest = 0;  // metres; another side is taken only if it gains more than one
    for (const float side : {6.f, -6.f, 2.f, -2.f}) {
      const vec3 there = car.Forward() * (12 + playerCar->speed / 8) + car.Right() * side + vec3(0, 1.2f, 0);
      const float free = FreeWay(middle, there);
      if (free > farthest + 1) {
        farthest = free;
        standing = middle + glm::normalize(there) * free;
      }
    }
  }
  LookFrom(standing);
}

// From ahead, swinging from one side to the other within the street.
void VKX_Camera::AroundCar() {
  constexpr float widest = 45, widestAside = 25;               // degrees
  constexpr float away = 8.5f, awayAside = 11, height = 1.8f;  // metres
  constexpr float pace = 0.25f;                                // of the swing, in radians for each second
  constexpr vec2 left(-0.75f, -0.1f), below(0, -0.55f);        // of a window, from the middle to the edges
  swung += std::min(Time::delta, Time::unscaledDelta);         // a time lapse is for the city
  aside = MoveTowards(aside, besideWindow ? 1 : 0, Time::unscaledDelta);
  const float share = glm::smoothstep(0.f, 1.f, aside);
  const Transform& car = *playerCar->transform;
  const float turned = car.Angles().y + Lerp(widest, widestAside, share) * std::sin(swung * pace);
  const vec3 from(0, height, Lerp(away, awayAside, share));
  LookFrom(KeepClear(car.WorldPosition(), car.WorldPosition() + FromEuler({0, turned, 0}) * from));

  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  const float aspect = screen.x / screen.y, half = std::tan(glm::radians(Opening(FieldOfView(), aspect)) / 2);
  ShowAt(share * (aspect < 1 ? below : left) * vec2(half * aspect, half));
}

void VKX_Camera::FromAbove() {
  constexpr float height = 32;  // metres
  const vec3 car = playerCar->transform->WorldPosition();
  transform->SetWorldPose(car + vec3(0, height, 0), FromEuler({90, playerCar->transform->Angles().y, 0}));
}

void VKX_Camera::Pose(bool wanted) {
  if (std::exchange(posing, wanted) == wanted) return;
  if (playerCar)  // the player has just braked, and the car would stand in smoke
    for (VKX_WheelCollider* wheel : playerCar->object->AllInChildren<VKX_WheelCollider>(Inactive::Include))
      wheel->ShowSmoke(!wanted);
  ResetCamera();
  follows = Time::now;
  resultCorner = FrontCorner();
}

// Moves slowly round a corner of the car while the player reads his result: a front one, unless that is no good place.
void VKX_Camera::BesideResult() {
  constexpr float pace = 2.5f;                                // degrees a second
  constexpr double longest = 25;                              // seconds, then it stands still
  constexpr float tooClose = 0.8f, enough = 0.9f;             // as shares of the wanted distance
  constexpr float gains = 0.1f;                               // the least by which another corner is better
  constexpr float away = 6.2f, farthest = 9, height = 1.35f;  // metres
  constexpr float wide = 16.f / 9;
  // Where the car appears beside the result, from the middle of the picture to its edges; an upright screen sees
  // further than the angle says.
  constexpr vec2 left(-0.46f, -0.2f), below(0, -0.95f), overCard(-0.46f, -0.06f);
  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  const float aspect = screen.x / screen.y, half = std::tan(glm::radians(TPSMinimumFOV) / 2);
  const bool card = aspect >= 1 && BossSpeaks();
  const vec2 beside = card ? overCard : left, seen = (aspect < 1 ? below : beside) * vec2(half * aspect, half);

  const Transform& car = *playerCar->transform;
  constexpr float smaller = 1.25f;
  const vec3 from(0, height, std::min((card ? smaller : 1) * away * std::max(wide / aspect, 1.f), farthest));
  const float swing = pace * float(std::min(Time::now - follows, longest));
  const auto place = [&](float corner) {
    const float turned = car.Angles().y + corner - std::copysign(swing, corner);
    return OnTheRoad(car.WorldPosition() + FromEuler({0, turned, 0}) * from, car.WorldPosition());
  };
  // The share of the way there that is free. One can look over boards, but behind them stands a crowd.
  const auto freeShare = [&](vec3 eye) {
    constexpr float belowBoards = 0.6f;  // metres
    const vec3 middle = car.WorldPosition() + vec3(0, 1, 0), low = car.WorldPosition() + vec3(0, belowBoards, 0);
    const vec3 along(eye.x - low.x, 0, eye.z - low.z);
    return std::min(FreeWay(middle, eye - middle) / glm::length(from), FreeWay(low, along) / glm::length(along));
  };
  const auto room = [&](float corner) {
    const vec3 eye = place(corner);
    return OnSameGround(eye, car.WorldPosition()) ? freeShare(eye) : 0;
  };
  if (float most = room(resultCorner); most < tooClose)
    for (const float corner : {FrontCorner(), -frontCorner, 75.f, -75.f, 180 - frontCorner, frontCorner - 180}) {
      if (most >= enough) break;
      const float found = room(corner);
      if (found <= most + gains) continue;
      most = found;
      resultCorner = corner;
      lift = evades = vec2(0);
      reach = 1;
    }
  vec3 eye = place(resultCorner);
  constexpr float nearest = 4, over = 3;  // metres: closer it would see nothing but paint, so it looks from above
  if (const float share = freeShare(eye); share * glm::length(from) < nearest)
    eye.y += over;
  else if (share < tooClose)
    eye = Lerp(car.WorldPosition() + vec3(0, height, 0), eye, share);
  LookFrom(KeepClear(car.WorldPosition(), eye));
  ShowAt(seen);
  targetFieldOfView = TPSMinimumFOV;
}
