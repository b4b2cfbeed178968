#include "game/driving/vehicles/kit/VKX_Camera.h"

#include "engine/draw/Opening.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layers.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"

REGISTER(VKX_HoodCamera)
REGISTER(VKX_WheelCamera)
REGISTER(VKX_Camera)
REGISTER(VKX_CameraConfig)

namespace {

constexpr vec3 usualCar(1.7f, 1.4f, 4.3f);  // metres

uint32_t OtherCars() {
  static const uint32_t layers = Layers::Mask({"AiCar", "TrafficSystem"});
  return layers;
}

}  // namespace

void VKX_Camera::OnCreate() { VKX_CarControllerV3::OnVKXPlayerCollision.Add(this, &VKX_Camera::Shake); }

void VKX_Camera::SetTarget(VKX_CarControllerV3* car) {
  playerCar = car;
  if (const VKX_CameraConfig* config = car->Get<VKX_CameraConfig>()) {
    TPSDistance = config->distance;
    TPSHeight = config->height;
  }
  cameraMode = CameraMode::TPS;
  transform->SetWorldPose(car->transform->WorldPosition(), car->transform->WorldRotation() * FromEuler({10, 0, 0}));
  currentRotation = car->transform->WorldRotation();
  direction = 1;  // the last drive may have ended in reverse
  follows = Time::now;
}

// Attached to a car, the camera belongs to the scene of that car. Otherwise it must outlive the scene.
void VKX_Camera::HangOn(SceneObject* mount) {
  object->SetParent(mount);
  if (!mount) object->KeepAcrossScenes();
}

void VKX_Camera::RemoveTarget() {
  playerCar = nullptr;
  HangOn(nullptr);
}

SceneObject* VKX_Camera::Mount(CameraMode mode) const {
  const Component* mount = nullptr;
  if (mode == CameraMode::FPS && useHoodCameraMode)
    mount = playerCar->object->GetInChildren<VKX_HoodCamera>(Inactive::Include);
  if (mode == CameraMode::WHEEL && useWheelCameraMode)
    mount = playerCar->object->GetInChildren<VKX_WheelCamera>(Inactive::Include);
  return mount ? mount->object : nullptr;
}

bool VKX_Camera::Offers(CameraMode mode) const {
  switch (mode) {
    case CameraMode::TPS:
      return true;
    case CameraMode::FPS:
    case CameraMode::WHEEL:
      return playerCar && Mount(mode);
    case CameraMode::FIXED:
      return useFixedCameraMode;
    case CameraMode::CINEMATIC:
      return useCinematicCameraMode;
    case CameraMode::TOP:
      return useTopCameraMode;
  }
  return false;
}

void VKX_Camera::ChangeCamera() {
  cameraSwitchCount = int(cameraMode);  // each drive begins behind the car
  do {
    cameraSwitchCount = (cameraSwitchCount + 1) % int(CountUpTo<CameraMode::TOP>());
  } while (!Offers(CameraMode(cameraSwitchCount)));
  cameraMode = CameraMode(cameraSwitchCount);
}

void VKX_Camera::ResetCamera() {
  TPSTiltAngle = 0;
  collisionPos = vec3(0);
  collisionRot = quat(1, 0, 0, 0);
  shift = sinks = rush = offWalls = slid = toPerson = 0;
  orbitX = orbitY = 0;
  swung = 0;
  aside = besideWindow ? 1 : 0;
  lift = evades = vec2(0);
  reach = 1;
  standing = vec3(0);
  if (playerCar) currentRotation = playerCar->transform->WorldRotation();  // or it would swing round from its last view
  for (SceneObject* part : {pivot.Get(), thisCam ? thisCam->object : nullptr})
    if (part) {
      part->transform->SetPosition(vec3(0));
      part->transform->SetRotation(quat(1, 0, 0, 0));
    }
  SceneObject* mount = playerCar ? Mount(cameraMode) : nullptr;
  HangOn(mount);
  if (mount) {
    transform->SetPosition(vec3(0));
    transform->SetRotation(quat(1, 0, 0, 0));
  }
  targetFieldOfView = FieldOfView();
}

float VKX_Camera::FieldOfView() const {
  switch (cameraMode) {
    case CameraMode::TPS:
      return TPSMaximumFOV;
    case CameraMode::FPS:
      return hoodCameraFOV;
    case CameraMode::WHEEL:
      return wheelCameraFOV;
    case CameraMode::FIXED:
      return 60;
    case CameraMode::CINEMATIC:
      return 44;
    case CameraMode::TOP:
      return 50;
  }
  return TPSMaximumFOV;
}

void VKX_Camera::OnUpdate() {
  if (!thisCam) return;
  thisCam->SetEnabled(isRendering);
  if (!isRendering || !playerCar) return;
  const float dt = Time::delta;
  playerSpeed = Lerp(playerSpeed, playerCar->speed, Clamp01(5 * dt));
  playerVelocity = glm::inverse(playerCar->transform->WorldRotation()) * playerCar->rigid->Velocity();
  if (index > 0) index -= 5 * dt;
  constexpr float opens = 9, leaps = 4;  // degrees at full pace; for each metre that the car leaves it behind
  const float wider = cameraMode == CameraMode::TPS && !posing ? opens * rush + leaps * std::max(behind, 0.f) : 0;
  thisCam->fieldOfView = Lerp(thisCam->fieldOfView, targetFieldOfView + wider, Clamp01(3 * dt));
}

void VKX_Camera::OnLateUpdate() {
  ShowFollowers(false);
  if (!playerCar || !playerCar->object->Active()) return;
  const VKX_Settings& settings = VKX_Settings::Instance();
  autoChangeCameraTimer += Time::delta;
  const bool due = useAutoChangeCamera && autoChangeCameraTimer > 10;
  if (due || (settings.ByKeyboard() && Input::Pressed(settings.changeCameraKey))) {
    autoChangeCameraTimer = 0;
    ChangeCamera();
  }
  if (cameraMode != lastCameraMode) ResetCamera();
  lastCameraMode = cameraMode;
  if (posing)
    BesideResult();
  else
    Show();
  SeePast();
}

void VKX_Camera::Show() {
  switch (cameraMode) {
    case CameraMode::TPS:
      return Follow();
    case CameraMode::FPS:
      return OverHood();
    case CameraMode::WHEEL:
      return BesideWheel();
    case CameraMode::FIXED:
      return FromRoadside();
    case CameraMode::CINEMATIC:
      return AroundCar();
    case CameraMode::TOP:
      return FromAbove();
  }
}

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
  if (!posing && playerCar->speed > slow) return;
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
  const int count =
      Physics::OverlapSphere(eye.WorldPosition(), 1.5f * clear + crown, around, Layers::Mask({"Default"}));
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

// To look back it swings round that side of the car where there is more room.
quat VKX_Camera::RoundCar(quat wanted) {
  constexpr float half = 135;  // degrees
  if (std::abs(DeltaAngle(ToEuler(currentRotation).y, ToEuler(wanted).y)) < half) {
    swings = 0;
    return wanted;
  }
  const Transform& car = *playerCar->transform;
  const vec3 from = car.WorldPosition() + vec3(0, 1, 0), side = car.Right() * TPSDistance;
  if (swings == 0) swings = FreeWay(from, side) > FreeWay(from, -side) ? -90 : 90;
  return car.WorldRotation() * FromEuler({0, swings, 0});
}

void VKX_Camera::Follow() {
  constexpr float drivesOn = 1, backsUp = -2;  // m/s ahead at which the camera turns to look ahead again, or back
  constexpr double settles = 1;                // seconds in which it does not lag behind a new car
  constexpr float fullSlide = 50;              // m/s to the side at which it tilts most
  constexpr float fast = 100;                  // km/h
  constexpr float closer = 0.995f, lower = 0.97f, flatter = 0.75f;  // shares when the car is fast
  constexpr float widens = 1.05f;                                   // boostInput from which on the view is widest
  static_assert(VKX_CarControllerV3::nitroTorque >= widens);
  const float dt = Time::delta;
  const Transform& car = *playerCar->transform;
  if (direction == -1 && playerVelocity.z > drivesOn) direction = 1;
  const bool reversing = playerCar->direction == -1;  // and not thrown back by a hit
  if (direction == 1 && reversing && playerVelocity.z < backsUp) direction = -1;
  if (std::exchange(lastDirection, direction) != direction) orbitX = orbitY = 0;

  if (useOrbitInTPSCameraMode) Orbit();
  const VKX_Settings& settings = VKX_Settings::Instance();
  const bool back = settings.ByKeyboard() && Input::Held(settings.lookBackKey);
  const quat wanted = car.WorldRotation() * FromEuler({orbitY, orbitX + ((direction == 1) == back ? 180.f : 0.f), 0});
  currentRotation = Time::now - follows < settles
                        ? wanted
                        : glm::slerp(currentRotation, RoundCar(wanted), Clamp01(TPSRotationDamping * dt));
  const float sideways = playerVelocity.x;
  TPSTiltAngle =
      TPSTiltMultiplier * (-TPSTiltMaximum * glm::clamp(sideways, -1.f, 1.f) * Clamp01(std::abs(sideways) / fullSlide));

  // The faster the car, the closer and lower the camera, and the less far down it looks.
  const float k = Clamp01(glm::length(playerCar->rigid->Velocity()) * 3.6f / fast);
  const vec3 target = car.WorldPosition();
  vec3 place = target - currentRotation * vec3(0, 0, 1) * (TPSDistance * Lerp(1.f, closer, k)) +
               vec3(0, TPSHeight * Lerp(1.f, lower, k), 0);
  const auto above = [target](vec3 eye) { return glm::degrees(std::asin(glm::normalize(eye - target).y)); };
  const float usually = above(place);
  if (useOcclusion) place = KeepClear(target, place);
  // Uphill it looks up, or a steep ramp would hide the car.
  const float yaw = ToEuler(LookRotation(target - place)).y, pitch = DeltaAngle(0, ToEuler(currentRotation).x);
  constexpr float mostAside = 32;  // degrees: the car stays in the picture
  const bool waits = companion && companion->object->Active() && !playerCar->canControl;
  const float person = waits ? DeltaAngle(yaw, ToEuler(LookRotation(companion->WorldPosition() - place)).y) : 0;
  toPerson = Lerp(toPerson, glm::clamp(person / 2, -mostAside, mostAside), Clamp01(4 * dt));
  const vec3 angles(pitch + above(place) - usually + TPSPitchAngle * Lerp(1.f, flatter, k),
                    yaw + TPSYawAngle + toPerson, glm::clamp(TPSTiltAngle, -TPSTiltMaximum, TPSTiltMaximum));
  transform->SetWorldPose(place, FromEuler(angles));

  Tremble();

  FeelPace();
  targetFieldOfView = playerCar->boostInput >= widens
                          ? TPSMaximumFOV
                          : Lerp(TPSMinimumFOV, TPSMaximumFOV, Clamp01(std::abs(playerSpeed) / 150));
  if (index > 0) targetFieldOfView += 5 * std::sin(index);
}

// The pivot carries what pace, slides and hits add. The faster the car, the lower and closer the camera and the wider
// its view; a car that leaps forward leaves it behind, one that brakes comes near.
void VKX_Camera::FeelPace() {
  constexpr float felt = 15, fast = 75;            // km/h
  constexpr float lower = 0.45f, closer = 1.5f;    // metres at full pace
  constexpr float ofOne = 0.16f;                   // metres for each km/h that `playerSpeed` lacks
  constexpr float farthest = 2.2f, comesNear = 1;  // metres at most: behind a car that leaps, towards one that brakes
  const float dt = Time::delta;
  rush = Clamp01((playerSpeed - felt) / (fast - felt));
  if (!pivot) return;
  behind = glm::clamp(ofOne * (playerCar->speed - playerSpeed), -comesNear, farthest);
  shift = Lerp(shift, TPSTiltAngle / 10, Clamp01(3 * dt));
  offWalls = Lerp(offWalls, useOcclusion ? BesideWalls(transform->WorldPosition()) : 0, Clamp01(2 * dt));

  // In a leap it looks up to the car, and the landing jolts it.
  constexpr float lowest = 0.8f, lands = 4, jolt = 0.09f;  // metres; m/s lost at once; metres for each of them
  sinks = Lerp(sinks, playerCar->isCarAirborne() ? lowest : 0, Clamp01(3 * dt));
  const float before = std::exchange(falls, -playerCar->rigid->Velocity().y);
  if (before - falls > lands) collisionPos.y -= jolt * (before - falls);

  // It leans into a slide. The next gear, and the tyres that grip again, pull the car away from it.
  constexpr float slides = 8, mostOut = 30;            // degrees between the car's nose and its way
  constexpr float leans = 0.17f, looksIn = 0.2f;       // degrees for each of them
  constexpr float nextGear = 0.7f, gripsAgain = 1.6f;  // metres
  constexpr float longSlide = 0.6f;                    // seconds
  const bool drives = direction == 1 && playerVelocity.z > 6 && !playerCar->isCarAirborne();
  const float out =
      drives ? glm::clamp(glm::degrees(std::atan2(playerVelocity.x, playerVelocity.z)), -mostOut, mostOut) : 0;
  const bool pulls = playerCar->gasInput > 0.5f;
  const int gear = std::exchange(lastGear, playerCar->currentGear);
  if (pulls && playerCar->currentGear > gear) collisionPos.z -= nextGear;
  if (std::abs(out) > slides) {
    slid += dt;
  } else if (std::exchange(slid, 0.f) > longSlide && pulls) {
    collisionPos.z -= gripsAgain;
  }
  const quat intoBend = FromEuler({0, -looksIn * out, leans * out});

  collisionPos = Lerp(collisionPos, vec3(0), Clamp01(5 * Time::unscaledDelta));
  collisionRot = glm::slerp(collisionRot, quat(1, 0, 0, 0), Clamp01(5 * dt));
  constexpr float nearest = 1.6f, clear = 4.8f;  // metres: nearer, the speed would hide the car; and to its middle
  vec3 place = collisionPos + vec3(shift + offWalls, -sinks - lower * rush, closer * rush - behind);
  const float room = glm::distance(transform->WorldPosition(), playerCar->transform->WorldPosition()) - clear;
  place.z = std::min(place.z, glm::clamp(room, 0.f, nearest));
  Transform& held = *pivot->transform;
  held.SetPosition(Lerp(held.Position(), place, Clamp01(10 * dt)));
  held.SetRotation(glm::slerp(held.Rotation(), intoBend * collisionRot, Clamp01(10 * dt)));
}

// Along a house the picture would be half wall.
float VKX_Camera::BesideWalls(vec3 place) {
  constexpr float room = 2.8f, share = 0.6f;  // metres; of what is missing
  const vec3 right = transform->Right() * room;
  return share * (FreeWay(place, right) - FreeWay(place, -right));
}

// The faster the car, the less steady the picture; under nitro it shakes.
void VKX_Camera::Tremble() {
  constexpr float steadyUntil = 80, wildFrom = 220;        // km/h
  constexpr float atSpeed = 0.16f, underNitro = 0.3f;      // degrees
  constexpr double upAndDown = 71, fromSideToSide = 53.3;  // radians a second
  if (!thisCam) return;
  const float fast = Clamp01((playerSpeed - steadyUntil) / (wildFrom - steadyUntil));
  const float most = playerCar->NitroBurns() ? underNitro : atSpeed * fast;
  thisCam->transform->SetRotation(
      FromEuler(most * vec3(std::sin(Time::now * upAndDown), 0.6 * std::sin(Time::now * fromSideToSide), 0)));
}

void VKX_Camera::Shake(VKX_CarControllerV3* car, const Collision& collision) {
  if (car != playerCar.Get() || cameraMode != CameraMode::TPS || !isRendering) return;
  const vec3 normal = collision.contacts[0].normal,
             c = collision.relativeVelocity * (1 - std::abs(glm::dot(transform->Up(), normal)));
  const float length = glm::length(c), impact = length > 1e-5f ? length * std::abs(glm::dot(normal, c / length)) : 0;
  constexpr float felt = 5;  // m/s
  if (impact < felt) return;
  collisionVector = glm::inverse(transform->WorldRotation()) * c / 30.f;
  constexpr float farthest = 1.2f;  // metres; a hard crash would throw the camera into the car
  collisionPos -= 5.f * collisionVector;
  if (const float thrown = glm::length(collisionPos); thrown > farthest) collisionPos *= farthest / thrown;
  collisionRot = FromEuler({-collisionVector.z * 10, -collisionVector.y * 10, -collisionVector.x * 10});
  targetFieldOfView -= std::min(glm::length(collision.relativeVelocity), 15.f);  // for one frame: Follow() sets it anew
  index = 10;
}

void VKX_CameraConfig::OnEnable() {
  Run([this]() -> Routine {
    co_await EndOfFrame();
    co_await Until([] { return bool(VKX_SceneManager::Instance().activePlayerCamera); });
    co_await EndOfFrame();
    if (automatic) UpdateCameraPosition();
  });
}

Bounds VKX_CameraConfig::GetCarBounds() const {
  Bounds all;
  for (const MeshRenderer* renderer : object->AllInChildren<MeshRenderer>())
    if (const Bounds& box = renderer->WorldBounds(); !box.Empty() && glm::length(box.Size()) >= 0.1f) all.Add(box);
  if (all.Empty() || glm::length(all.Size()) < 1) {
    const vec3 half = usualCar / 2.f, centre = transform->WorldPosition();
    all = {centre - half, centre + half};
  }
  return all;
}

void VKX_CameraConfig::UpdateCameraPosition() {
  const vec3 times = GetCarBounds().Size() / usualCar;
  const float larger = std::max({times.x, times.y, times.z});
  distance = glm::clamp(5 * larger, 4.5f, 5.5f);
  height = glm::clamp(1.5f * larger, 1.3f, 2.0f);
  SetCameraSettings();
}

// Not called so far, since common.json switches `automatic` off: SetTarget() takes distance and height from here, and
// the other values are those of VKX_Camera.h.
void VKX_CameraConfig::SetCameraSettings() const {
  const Ref<VKX_Camera> camera = VKX_SceneManager::Instance().activePlayerCamera;
  if (!camera || (camera->playerCar && camera->playerCar->object != object)) return;  // a rival's car
  camera->TPSDistance = distance;
  camera->TPSHeight = height;
  camera->TPSMinimumFOV = 55;
  camera->TPSMaximumFOV = 65;
  camera->TPSHeightDamping = 4;
  camera->TPSRotationDamping = 4;
  camera->TPSTiltMaximum = 2;
  camera->TPSTiltMultiplier = 0.2f;
  camera->TPSYawAngle = 0;
  camera->TPSPitchAngle = VKX_Camera::usualPitch;
}
