#include "game/driving/vehicles/kit/VKX_Camera.h"

#include "engine/platform/Input.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"

REGISTER(VKX_HoodCamera)
REGISTER(VKX_WheelCamera)
REGISTER(VKX_Camera)
REGISTER(VKX_CameraConfig)

namespace {

constexpr vec3 usualCar(1.7f, 1.4f, 4.3f);  // metres

}  // namespace

void VKX_Camera::OnCreate() { VKX_CarControllerV3::OnVKXPlayerCollision.Add(this, &VKX_Camera::Shake); }

void VKX_Camera::SetTarget(VKX_CarControllerV3* car) {
  playerCar = car;
  if (const VKX_CameraConfig* config = car->Get<VKX_CameraConfig>()) {
    TPSDistance = config->distance;
    TPSHeight = config->height;
  }
  cameraMode = CameraMode::TPS;
  posing = false;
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
  shift = sinks = rush = offWalls = toPerson = 0;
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
  constexpr float opens = 7, leaps = 4;  // degrees at full pace; for each metre that the car leaves it behind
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
  constexpr float felt = 15, fast = 190;           // km/h
  constexpr float feltEarly = 0.7f;                // exponent
  constexpr float lower = 0.45f, closer = 1.5f;    // metres at full pace
  constexpr float ofOne = 0.16f;                   // metres for each km/h that `playerSpeed` lacks
  constexpr float farthest = 2.2f, comesNear = 1;  // metres at most: behind a car that leaps, towards one that brakes
  const float dt = Time::delta;
  rush = std::pow(Clamp01((playerSpeed - felt) / (fast - felt)), feltEarly);
  if (!pivot) return;
  behind = glm::clamp(ofOne * (playerCar->speed - playerSpeed), -comesNear, farthest);
  shift = Lerp(shift, TPSTiltAngle / 10, Clamp01(3 * dt));
  offWalls = Lerp(offWalls, useOcclusion ? BesideWalls(transform->WorldPosition()) : 0, Clamp01(2 * dt));

  // In a leap it looks up to the car, and the landing jolts it.
  constexpr float lowest = 0.8f, lands = 4, jolt = 0.09f;  // metres; m/s lost at once; metres for each of them
  sinks = Lerp(sinks, playerCar->isCarAirborne() ? lowest : 0, Clamp01(3 * dt));
  const float before = std::exchange(falls, -playerCar->rigid->Velocity().y);
  if (before - falls > lands) collisionPos.y -= jolt * (before - falls);

  // It leans into a slide, and the next gear pulls the car away from it.
  constexpr float mostOut = 30;                   // degrees between the car's nose and its way
  constexpr float leans = 0.17f, looksIn = 0.2f;  // degrees for each of them
  constexpr float nextGear = 0.7f;                // metres
  const bool drives = direction == 1 && playerVelocity.z > 6 && !playerCar->isCarAirborne();
  const float out =
      drives ? glm::clamp(glm::degrees(std::atan2(playerVelocity.x, playerVelocity.z)), -mostOut, mostOut) : 0;
  const int gear = std::exchange(lastGear, playerCar->currentGear);
  if (playerCar->gasInput > 0.5f && playerCar->currentGear > gear) collisionPos.z -= nextGear;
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
  constexpr float steadyUntil = 80, wildFrom = 190;        // km/h
  constexpr float atSpeed = 0.2f, underNitro = 0.34f;      // degrees
  constexpr double upAndDown = 71, fromSideToSide = 53.3;  // radians a second
  if (!thisCam) return;
  const float fast = Clamp01((playerSpeed - steadyUntil) / (wildFrom - steadyUntil));
  const float most = playerCar->NitroPushes() ? underNitro : atSpeed * fast;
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
