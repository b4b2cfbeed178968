#include "engine/draw/FieldOfView.h"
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
vec3 OnTheRoad(vec3 position, vec3 car) {
  constexpr float barrierLength = 60;  // metres before and after the finish line
  constexpr float barrierGap = 1;      // metres that the camera keeps from the barriers
  constexpr float crowdDepth = 12;     // metres from the barriers to the back of the crowd
  const Transform* goal = FinishLine();
  const BoxCollider* line = goal ? goal->Get<BoxCollider>() : nullptr;
  if (!line) return position;
  const auto fromLine = [goal](vec3 point) {
    return glm::inverse(goal->WorldRotation()) * (point - goal->WorldPosition());
  };
  vec3 positionFromLine = fromLine(position);
  const float half = std::max(line->size.x / 2 - barrierGap, 0.f);
  // A race may also end while the player is in the next street.
  if (std::abs(positionFromLine.z) > barrierLength || std::abs(fromLine(car).x) > half + crowdDepth) return position;
  positionFromLine.x = glm::clamp(positionFromLine.x, -half, half);
  return goal->WorldPosition() + goal->WorldRotation() * positionFromLine;
}

// Whether the camera would be above the same kind of ground as the car, a street or a floor. Beside the street there
// are people, and nothing else would keep the camera away from them.
bool OnSameGround(vec3 position, vec3 car) {
  const auto below = [](vec3 from) {
    return Physics::Ray(from + vec3(0, 1, 0), {0, -1, 0}, 8, Layers::Mask({"Default"}));
  };
  const Hit here = below(position), there = below(car);
  return here && there && here.collider->object->tag == there.collider->object->tag;
}

constexpr float frontCorner = 38, cornerForPassengers = 70;  // degrees from the front of the car

// Camera angle at the results. After a ride the passenger runs off ahead of the car. Seen from further to the side,
// they don't come so close that they fill the screen.
float PreferredCorner() {
  const SharedMission& mission = ThisDrive().currentMissionData;
  const bool ride = mission && IsOneOf(mission->mType, {MissionType::PickUp, MissionType::Taxi});
  return ride ? cornerForPassengers : frontCorner;
}

float AspectRatio() {
  const vec2 screen = glm::max(vec2(Screen::Size()), vec2(1));
  return screen.x / screen.y;
}

struct ResultFraming {
  vec2 seen;    // where the car appears, as for FrameCarAt()
  vec3 offset;  // from the car to the camera, for a camera in front of the car
};

// Shows the car beside the results, or above the card of a boss.
ResultFraming FrameBesideResults(float fieldOfView) {
  constexpr float away = 6.2f;   // metres from the car on wide screens
  constexpr float farthest = 9;  // the same on the narrowest screens
  constexpr float fartherForCard = 1.25f, widescreen = 16.f / 9;
  constexpr float height = 1.35f;  // metres above the car
  // Where the car appears, from the middle of the screen (0) to its edges (±1). A portrait screen reaches further down.
  constexpr vec2 left(-0.46f, -0.2f), below(0, -0.95f), overCard(-0.46f, -0.06f);
  const SharedMission& mission = ThisDrive().currentMissionData;
  const float aspect = AspectRatio(), half = std::tan(glm::radians(fieldOfView) / 2);
  vec2 position = aspect < 1 ? below : left;
  float distance = away;
  if (aspect >= 1 && mission && IsBoss(mission->markerType)) {
    position = overCard;
    distance *= fartherForCard;
  }
  return {position * vec2(half * aspect, half),
          {0, height, std::min(distance * std::max(widescreen / aspect, 1.f), farthest)}};
}

constexpr float clearView = 0.8f;  // fraction of the camera's distance at the results that should be free

}  // namespace

// Dragging outside of all buttons looks around. While the car is moving, the view returns by itself.
void VKX_Camera::Orbit() {
  constexpr float perPixel = 0.02f;  // degrees, at an orbit speed of 1
  constexpr float driving = 10;      // km/h
  constexpr float returnDelay = 2;   // seconds without a drag until the view returns
  const int finger = PointerOutsideUI();
  const vec2 at = finger < 0 ? pointerPosition : Input::PointerPosition(finger);
  if (finger == orbitPointer && at != pointerPosition) {
    orbitX += (at.x - pointerPosition.x) * orbitXSpeed * perPixel;
    orbitY -= (at.y - pointerPosition.y) * orbitYSpeed * perPixel;
    orbitResetTimer = 0;
  }
  orbitPointer = finger;
  pointerPosition = at;
  orbitY = glm::clamp(orbitY, minOrbitY, maxOrbitY);
  if (playerCar->speed <= driving) return;
  if (std::abs(orbitX) > 1 || std::abs(orbitY) > 1) orbitResetTimer += Time::delta;
  if (orbitResetTimer >= returnDelay) orbitX = orbitY = orbitResetTimer = 0;
}

void VKX_Camera::UpdateHoodView() {
  const SceneObject* mount = Mount(cameraMode);
  if (!mount) {
    cameraMode = CameraMode::TPS;
    return;
  }
  // The hood rises when the car accelerates. The camera rises with it, or its near plane would cut the hood open.
  if (const SceneObject* body = playerCar->object->Child("chassis"))
    transform->SetWorldPosition(body->transform->ToWorld(mount->transform->Position()));
  if (useOrbitInHoodCameraMode) Orbit();
  const quat ahead = playerCar->transform->WorldRotation() * FromEuler({orbitY, orbitX, 0});
  transform->SetWorldRotation(glm::slerp(transform->WorldRotation(), ahead, Clamp01(5 * Time::delta)));
  if (!thisCam) return;
  const quat intoSlide = FromEuler({0, glm::clamp(playerVelocity.x, -25.f, 25.f), 0});
  thisCam->transform->SetRotation(glm::slerp(thisCam->transform->Rotation(), intoSlide, Clamp01(3 * Time::delta)));
}

void VKX_Camera::UpdateWheelView() {
  constexpr vec3 stepBack(0.5f, 0.3f, -2.6f);  // metres; from there narrow screens show the whole car too
  const float narrow = Clamp01(2.5f * (1.4f - AspectRatio()));  // 1 for square and portrait screens
  if (thisCam) thisCam->transform->SetPosition(stepBack * narrow);
  const vec3 car = playerCar->transform->WorldPosition() + vec3(0, 0.8f, 0), way = transform->WorldPosition() - car;
  const bool hidden = useOcclusion && !OverrideCamera && FreeDistance(car, way) < glm::length(way) - 0.1f;
  if (hidden || !Mount(cameraMode)) cameraMode = CameraMode::TPS;
}

void VKX_Camera::LookFrom(vec3 position) {
  transform->SetWorldPose(position, LookRotation(playerCar->transform->WorldPosition() + vec3(0, 0.5f, 0) - position));
}

void VKX_Camera::FrameCarAt(vec2 seen) {
  const vec2 turned = glm::degrees(glm::atan(seen));
  transform->SetWorldRotation(FromEuler({0, -turned.x, 0}) * transform->WorldRotation() * FromEuler({turned.y, 0, 0}));
}

// As on television: the camera stands ahead of the car, watches it pass, and then moves further ahead.
void VKX_Camera::UpdateRoadsideView() {
  const Transform& car = *playerCar->transform;
  const vec3 middle = car.WorldPosition() + vec3(0, 1, 0);
  constexpr float farthestSeen = 40;  // metres
  const vec3 way = roadside - middle;
  if (roadside == vec3(0) || glm::length(way) > farthestSeen || FreeDistance(middle, way) < glm::length(way) - 1) {
    float farthest = 0;  // metres; another side has to offer over a metre more
    for (const float side : {6.f, -6.f, 2.f, -2.f}) {
      const vec3 there = car.Forward() * (12 + playerCar->speed / 8) + car.Right() * side + vec3(0, 1.2f, 0);
      const float free = FreeDistance(middle, there);
      if (free > farthest + 1) {
        farthest = free;
        roadside = middle + glm::normalize(there) * free;
      }
    }
  }
  LookFrom(roadside);
}

// From the front, swaying from side to side within the street.
void VKX_Camera::UpdateCinematicView() {
  constexpr float widest = 45;       // degrees from the front of the car to which the camera sways
  constexpr float widestAside = 25;  // the same while the car is shown beside a window
  constexpr float away = 8.5f;       // metres from the car
  constexpr float awayAside = 11;    // the same beside a window
  constexpr float height = 1.8f;     // metres above the car
  constexpr float pace = 0.25f;      // of the swaying, in radians per second
  // Where the car appears beside a window, from the middle of the screen (0) to its edges (±1).
  constexpr vec2 left(-0.75f, -0.1f), below(0, -0.55f);
  swayTime += std::min(Time::delta, Time::unscaledDelta);  // a time lapse only affects the city
  besideBlend = MoveTowards(besideBlend, besideWindow ? 1 : 0, Time::unscaledDelta);
  const float fraction = glm::smoothstep(0.f, 1.f, besideBlend);
  const Transform& car = *playerCar->transform;
  const float turned = car.Angles().y + Lerp(widest, widestAside, fraction) * std::sin(swayTime * pace);
  const vec3 from(0, height, Lerp(away, awayAside, fraction));
  LookFrom(AvoidObstacles(car.WorldPosition(), car.WorldPosition() + FromEuler({0, turned, 0}) * from));

  const float aspect = AspectRatio(), half = std::tan(glm::radians(VerticalFieldOfView(FieldOfView(), aspect)) / 2);
  FrameCarAt(fraction * (aspect < 1 ? below : left) * vec2(half * aspect, half));
}

void VKX_Camera::UpdateTopView() {
  constexpr float height = 32;  // metres
  const vec3 car = playerCar->transform->WorldPosition();
  transform->SetWorldPose(car + vec3(0, height, 0), FromEuler({90, playerCar->transform->Angles().y, 0}));
}

void VKX_Camera::Pose(bool wanted) {
  if (wanted == posing) return;
  posing = wanted;
  if (playerCar)  // the player has just braked, so there would be smoke around the car
    for (VKX_WheelCollider* wheel : playerCar->object->AllInChildren<VKX_WheelCollider>(Inactive::Include))
      wheel->ShowSmoke(!wanted);
  ResetCamera();
  viewStart = Time::now;
  resultCorner = PreferredCorner();
}

// The camera's position at a corner of the car, round which it moves slowly while the player reads the results.
vec3 VKX_Camera::ResultEye(float corner, vec3 offset) const {
  constexpr float pace = 2.5f;    // degrees per second
  constexpr double longest = 25;  // seconds until it stops
  const float swing = pace * float(std::min(Time::now - viewStart, longest));
  const float turned = playerCar->transform->Angles().y + corner - std::copysign(swing, corner);
  const vec3 car = playerCar->transform->WorldPosition();
  return OnTheRoad(car + FromEuler({0, turned, 0}) * offset, car);
}

// Returns which fraction of the way from the car to `eye` is free. Boards block it too: the camera could look over
// them, but there is a crowd behind them.
float VKX_Camera::FreeFraction(vec3 eye, float distance) const {
  constexpr float belowBoards = 0.6f;  // metres
  const vec3 car = playerCar->transform->WorldPosition(), middle = car + vec3(0, 1, 0);
  const vec3 low = car + vec3(0, belowBoards, 0), along = Flat(eye - low);
  return std::min(FreeDistance(middle, eye - middle) / distance, FreeDistance(low, along) / glm::length(along));
}

// Looks for another corner of the car if the view from the present one is bad.
void VKX_Camera::ChooseResultCorner(vec3 offset) {
  constexpr float enough = 0.9f;   // with this fraction, the search ends
  constexpr float minGain = 0.1f;  // how much better another corner has to be
  const auto room = [&](float corner) {
    const vec3 eye = ResultEye(corner, offset);
    return OnSameGround(eye, playerCar->transform->WorldPosition()) ? FreeFraction(eye, glm::length(offset)) : 0;
  };
  float most = room(resultCorner);
  if (most >= clearView) return;
  for (const float corner : {PreferredCorner(), -frontCorner, 75.f, -75.f, 180 - frontCorner, frontCorner - 180}) {
    if (most >= enough) return;
    const float found = room(corner);
    if (found <= most + minGain) continue;
    most = found;
    resultCorner = corner;
    detour = detourTarget = vec2(0);
    distanceFraction = 1;
  }
}

void VKX_Camera::UpdateResultView() {
  constexpr float nearest = 4;  // metres; any closer, only paint would be visible
  constexpr float over = 3;     // metres that the camera moves up instead
  const auto [seen, offset] = FrameBesideResults(TPSMinimumFOV);
  ChooseResultCorner(offset);
  const vec3 car = playerCar->transform->WorldPosition();
  vec3 eye = ResultEye(resultCorner, offset);
  const float distance = glm::length(offset), free = FreeFraction(eye, distance);
  if (free * distance < nearest)
    eye.y += over;
  else if (free < clearView)
    eye = Lerp(car + vec3(0, offset.y, 0), eye, free);
  LookFrom(AvoidObstacles(car, eye));
  FrameCarAt(seen);
  targetFieldOfView = TPSMinimumFOV;
}
