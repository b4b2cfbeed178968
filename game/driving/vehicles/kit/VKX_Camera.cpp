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
  ShowFollowers(true);  // the new car may be one of them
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
  viewStart = Time::now;
}

// Attached to a car, the camera belongs to the scene of that car. Otherwise it must outlive the scene.
void VKX_Camera::AttachTo(SceneObject* mount) {
  object->SetParent(mount);
  if (!mount) object->KeepAcrossScenes();
}

void VKX_Camera::RemoveTarget() {
  playerCar = nullptr;
  AttachTo(nullptr);
}

SceneObject* VKX_Camera::Mount(CameraMode mode) const {
  const Component* mount = nullptr;
  if (mode == CameraMode::FPS && useHoodCameraMode)
    mount = playerCar->object->GetInChildren<VKX_HoodCamera>(Inactive::Include);
  if (mode == CameraMode::WHEEL && useWheelCameraMode)
    mount = playerCar->object->GetInChildren<VKX_WheelCamera>(Inactive::Include);
  return mount ? mount->object : nullptr;
}

bool VKX_Camera::IsAvailable(CameraMode mode) const {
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
  cameraSwitchCount = int(cameraMode);  // SetTarget() may have changed the view since the last call
  do {
    cameraSwitchCount = (cameraSwitchCount + 1) % int(CountUpTo<CameraMode::TOP>());
  } while (!IsAvailable(CameraMode(cameraSwitchCount)));
  cameraMode = CameraMode(cameraSwitchCount);
}

void VKX_Camera::ResetCamera() {
  TPSTiltAngle = 0;
  collisionPos = vec3(0);
  collisionRot = quat(1, 0, 0, 0);
  slideOffset = jumpDrop = speedEffect = wallOffset = companionAngle = 0;
  orbitX = orbitY = 0;
  swayTime = 0;
  besideBlend = besideWindow ? 1 : 0;
  detour = detourTarget = vec2(0);
  distanceFraction = 1;
  roadside = vec3(0);
  // Starts from the rotation of the car, so that the camera doesn't swing round from its last one.
  if (playerCar) currentRotation = playerCar->transform->WorldRotation();
  for (SceneObject* part : {pivot.Get(), thisCam ? thisCam->object : nullptr})
    if (part) {
      part->transform->SetPosition(vec3(0));
      part->transform->SetRotation(quat(1, 0, 0, 0));
    }
  SceneObject* mount = playerCar ? Mount(cameraMode) : nullptr;
  AttachTo(mount);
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
  if (hitShake > 0) hitShake -= 5 * dt;
  constexpr float speedWidening = 7;  // degrees at full speed
  constexpr float lagWidening = 4;    // degrees per metre that the camera lags behind
  const float wider =
      cameraMode == CameraMode::TPS && !posing ? speedWidening * speedEffect + lagWidening * std::max(lag, 0.f) : 0;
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
    UpdateResultView();
  else
    UpdateView();
  ClipForeground();
}

void VKX_Camera::UpdateView() {
  switch (cameraMode) {
    case CameraMode::TPS:
      return UpdateChaseView();
    case CameraMode::FPS:
      return UpdateHoodView();
    case CameraMode::WHEEL:
      return UpdateWheelView();
    case CameraMode::FIXED:
      return UpdateRoadsideView();
    case CameraMode::CINEMATIC:
      return UpdateCinematicView();
    case CameraMode::TOP:
      return UpdateTopView();
  }
}

// When the camera turns round, it swings past the side of the car that has more room.
quat VKX_Camera::TurnViaSide(quat wanted) {
  constexpr float farTurn = 135;  // degrees
  if (std::abs(DeltaAngle(ToEuler(currentRotation).y, ToEuler(wanted).y)) < farTurn) {
    turnVia = 0;
    return wanted;
  }
  const Transform& car = *playerCar->transform;
  const vec3 from = car.WorldPosition() + vec3(0, 1, 0), side = car.Right() * TPSDistance;
  if (turnVia == 0) turnVia = FreeDistance(from, side) > FreeDistance(from, -side) ? -90 : 90;
  return car.WorldRotation() * FromEuler({0, turnVia, 0});
}

void VKX_Camera::UpdateChaseView() {
  // Forward speed in m/s above which the camera looks ahead again, and below which it looks back.
  constexpr float forwardAbove = 1, reverseBelow = -2;
  constexpr double settleTime = 1;  // seconds in which it follows a new car without lagging behind
  constexpr float fullSlide = 50;   // m/s to the side at which it tilts most
  constexpr float fast = 100;       // km/h
  constexpr float closer = 0.995f, lower = 0.97f, flatter = 0.75f;  // factors at high speed
  constexpr float widestFrom = 1.05f;                               // boostInput from which the view is widest
  static_assert(VKX_CarControllerV3::nitroTorque >= widestFrom);
  const float dt = Time::delta;
  const Transform& car = *playerCar->transform;
  if (direction == -1 && playerVelocity.z > forwardAbove) direction = 1;
  const bool reversing = playerCar->direction == -1;  // and isn't just pushed back by a hit
  if (direction == 1 && reversing && playerVelocity.z < reverseBelow) direction = -1;
  if (direction != lastDirection) orbitX = orbitY = 0;
  lastDirection = direction;

  if (useOrbitInTPSCameraMode) Orbit();
  const VKX_Settings& settings = VKX_Settings::Instance();
  const bool lookBackHeld = settings.ByKeyboard() && Input::Held(settings.lookBackKey);
  const bool looksBack = direction == 1 ? lookBackHeld : !lookBackHeld;  // in reverse, the key looks ahead
  const quat wanted = car.WorldRotation() * FromEuler({orbitY, orbitX + (looksBack ? 180.f : 0.f), 0});
  currentRotation = Time::now - viewStart < settleTime
                        ? wanted
                        : glm::slerp(currentRotation, TurnViaSide(wanted), Clamp01(TPSRotationDamping * dt));
  const float sideways = playerVelocity.x;
  TPSTiltAngle =
      TPSTiltMultiplier * (-TPSTiltMaximum * glm::clamp(sideways, -1.f, 1.f) * Clamp01(std::abs(sideways) / fullSlide));

  // The faster the car, the closer and lower the camera, and the less it looks down.
  const float speedFraction = Clamp01(glm::length(playerCar->rigid->Velocity()) * 3.6f / fast);
  const vec3 target = car.WorldPosition();
  vec3 position = target - currentRotation * vec3(0, 0, 1) * (TPSDistance * Lerp(1.f, closer, speedFraction)) +
                  vec3(0, TPSHeight * Lerp(1.f, lower, speedFraction), 0);
  const auto elevationOf = [target](vec3 eye) { return glm::degrees(std::asin(glm::normalize(eye - target).y)); };
  const float usualElevation = elevationOf(position);
  if (useOcclusion) position = AvoidObstacles(target, position);
  // Uphill the camera looks up, otherwise a steep ramp would hide the car. Above an obstacle it looks down more.
  const float yaw = ToEuler(LookRotation(target - position)).y, pitch = DeltaAngle(0, ToEuler(currentRotation).x);
  constexpr float maxCompanionAngle = 32;  // degrees, so that the car stays in view
  const bool showsCompanion = companion && companion->object->Active() && !playerCar->canControl;
  const float companionYaw =
      showsCompanion ? DeltaAngle(yaw, ToEuler(LookRotation(companion->WorldPosition() - position)).y) : 0;
  companionAngle =
      Lerp(companionAngle, glm::clamp(companionYaw / 2, -maxCompanionAngle, maxCompanionAngle), Clamp01(4 * dt));
  const vec3 angles(pitch + elevationOf(position) - usualElevation + TPSPitchAngle * Lerp(1.f, flatter, speedFraction),
                    yaw + TPSYawAngle + companionAngle, glm::clamp(TPSTiltAngle, -TPSTiltMaximum, TPSTiltMaximum));
  transform->SetWorldPose(position, FromEuler(angles));

  ShakeFromSpeed();
  UpdatePivot();
  targetFieldOfView = playerCar->boostInput >= widestFrom
                          ? TPSMaximumFOV
                          : Lerp(TPSMinimumFOV, TPSMaximumFOV, Clamp01(std::abs(playerSpeed) / 150));
  if (hitShake > 0) targetFieldOfView += 5 * std::sin(hitShake);
}

// Moves the pivot to show speed, slides and hits. The faster the car, the lower and closer the camera. It lags behind a
// car that accelerates hard, and comes closer to one that brakes.
void VKX_Camera::UpdatePivot() {
  constexpr float threshold = 15, fast = 190;  // km/h
  constexpr float speedExponent = 0.7f;
  constexpr float lower = 0.45f, closer = 1.5f;  // metres at full speed
  constexpr float lagPerSpeed = 0.16f;           // metres per km/h that `playerSpeed` lags behind
  constexpr float maxLag = 2.2f;                 // metres behind an accelerating car
  constexpr float maxLead = 1;                   // metres towards a braking one
  const float dt = Time::delta;
  speedEffect = std::pow(Clamp01((playerSpeed - threshold) / (fast - threshold)), speedExponent);
  if (!pivot) return;
  lag = glm::clamp(lagPerSpeed * (playerCar->speed - playerSpeed), -maxLead, maxLag);
  slideOffset = Lerp(slideOffset, TPSTiltAngle / 10, Clamp01(3 * dt));
  wallOffset = Lerp(wallOffset, useOcclusion ? WallOffset(transform->WorldPosition()) : 0, Clamp01(2 * dt));

  // During a jump the camera drops, so that it looks up at the car, and the landing jolts it.
  constexpr float maxDrop = 0.8f;   // metres
  constexpr float hardLanding = 4;  // m/s lost in one frame
  constexpr float jolt = 0.09f;     // metres per m/s lost
  jumpDrop = Lerp(jumpDrop, playerCar->isCarAirborne() ? maxDrop : 0, Clamp01(3 * dt));
  const float previousFallSpeed = std::exchange(fallSpeed, -playerCar->rigid->Velocity().y);
  if (previousFallSpeed - fallSpeed > hardLanding) collisionPos.y -= jolt * (previousFallSpeed - fallSpeed);

  // The camera leans into a slide, and an upshift makes the car pull away from it.
  constexpr float maxSlide = 30;  // degrees between the car's nose and its direction of travel
  constexpr float rollPerDegree = 0.17f, yawPerDegree = 0.2f;  // degrees per degree of slide
  constexpr float upshiftLag = 0.7f;                           // metres
  const bool drivesForward = direction == 1 && playerVelocity.z > 6 && !playerCar->isCarAirborne();
  const float slideAngle =
      drivesForward ? glm::clamp(glm::degrees(std::atan2(playerVelocity.x, playerVelocity.z)), -maxSlide, maxSlide) : 0;
  const int previousGear = std::exchange(lastGear, playerCar->currentGear);
  if (playerCar->gasInput > 0.5f && playerCar->currentGear > previousGear) collisionPos.z -= upshiftLag;
  const quat intoBend = FromEuler({0, -yawPerDegree * slideAngle, rollPerDegree * slideAngle});

  collisionPos = Lerp(collisionPos, vec3(0), Clamp01(5 * Time::unscaledDelta));
  collisionRot = glm::slerp(collisionRot, quat(1, 0, 0, 0), Clamp01(5 * dt));
  constexpr float maxForward = 1.6f;   // metres; any further, the car would be too close
  constexpr float minDistance = 4.8f;  // metres to the middle of the car
  vec3 position =
      collisionPos + vec3(slideOffset + wallOffset, -jumpDrop - lower * speedEffect, closer * speedEffect - lag);
  const float room = glm::distance(transform->WorldPosition(), playerCar->transform->WorldPosition()) - minDistance;
  position.z = std::min(position.z, glm::clamp(room, 0.f, maxForward));
  Transform& pivotTransform = *pivot->transform;
  pivotTransform.SetPosition(Lerp(pivotTransform.Position(), position, Clamp01(10 * dt)));
  pivotTransform.SetRotation(glm::slerp(pivotTransform.Rotation(), intoBend * collisionRot, Clamp01(10 * dt)));
}

// A wall close to the camera would fill half of the picture.
float VKX_Camera::WallOffset(vec3 position) {
  constexpr float room = 2.8f;          // metres
  constexpr float offsetFactor = 0.6f;  // metres to the side per metre by which that side has more room
  const vec3 right = transform->Right() * room;
  return offsetFactor * (FreeDistance(position, right) - FreeDistance(position, -right));
}

// The faster the car, the less steady the picture. With nitro it shakes.
void VKX_Camera::ShakeFromSpeed() {
  constexpr float steadyUntil = 80, wildFrom = 190;        // km/h
  constexpr float atSpeed = 0.2f, underNitro = 0.34f;      // degrees
  constexpr double upAndDown = 71, fromSideToSide = 53.3;  // radians per second
  if (!thisCam) return;
  const float fast = Clamp01((playerSpeed - steadyUntil) / (wildFrom - steadyUntil));
  const float most = playerCar->IsNitroPushing() ? underNitro : atSpeed * fast;
  thisCam->transform->SetRotation(
      FromEuler(most * vec3(std::sin(Time::now * upAndDown), 0.6 * std::sin(Time::now * fromSideToSide), 0)));
}

void VKX_Camera::Shake(VKX_CarControllerV3* car, const Collision& collision) {
  if (car != playerCar.Get() || cameraMode != CameraMode::TPS || !isRendering) return;
  const vec3 normal = collision.contacts[0].normal;
  // The more vertical a hit is, the less it counts.
  const vec3 hit = collision.relativeVelocity * (1 - std::abs(glm::dot(transform->Up(), normal)));
  const float speed = glm::length(hit), impact = speed > 1e-5f ? speed * std::abs(glm::dot(normal, hit / speed)) : 0;
  constexpr float threshold = 5;  // m/s
  if (impact < threshold) return;
  constexpr float maxOffset = 1.2f;  // metres; a hard crash would throw the camera into the car
  collisionVector = glm::inverse(transform->WorldRotation()) * hit / 30.f;
  collisionPos -= 5.f * collisionVector;
  if (const float thrown = glm::length(collisionPos); thrown > maxOffset) collisionPos *= maxOffset / thrown;
  collisionRot = FromEuler({-collisionVector.z * 10, -collisionVector.y * 10, -collisionVector.x * 10});
  // Only for one frame: UpdateChaseView() sets it again.
  targetFieldOfView -= std::min(glm::length(collision.relativeVelocity), 15.f);
  hitShake = 10;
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
  const vec3 sizeRatio = GetCarBounds().Size() / usualCar;
  const float scale = std::max({sizeRatio.x, sizeRatio.y, sizeRatio.z});
  distance = glm::clamp(5 * scale, 4.5f, 5.5f);
  height = glm::clamp(1.5f * scale, 1.3f, 2.0f);
  SetCameraSettings();
}

// Not called so far, since common.json switches `automatic` off: SetTarget() reads distance and height instead.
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
