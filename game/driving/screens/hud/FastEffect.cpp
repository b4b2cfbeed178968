#include "game/driving/screens/hud/FastEffect.h"

#include "engine/draw/View.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/gameplay/CarManager.h"

REGISTER(FastEffect)

namespace {

// The speed lines start at `linesStartSpeed`, and the lens distortion starts at `lensStartSpeed`. Both are strongest at
// the car's top speed, which is clamped to the other two values.
constexpr float lensStartSpeed = 48, linesStartSpeed = 68, minTopSpeed = 150, maxTopSpeed = 215;  // km/h
constexpr float fullRushAt = 190;       // km/h at which the road rushes by at full strength
constexpr float rushExponent = 0.7f;    // below 1, so that the rush is felt early
constexpr float nitroLineBoost = 0.7f;  // extra speed of the lines during nitro, as a fraction
constexpr float usualView = 71;         // degrees; the widest view, unless the camera's TPSMaximumFOV is wider
constexpr float nitroView = 77;         // degrees; the widest view during nitro
const Colour fireColour{1.25f, 1.08f, 0.85f, 0.75f};  // of the speed lines, during nitro

}  // namespace

using Tandrel::EventManager;
using Tandrel::EventType;

void FastEffect::OnStart() {
  speedLines = Get<ParticleSystem>();
  if (speedLines) {
    lineSpeed = speedLines->speed;
    lineColour = speedLines->endColour;
  }
  EventManager::Instance()->AddListener(this);
  BindActiveCarAndCamera();
}

void FastEffect::OnEventHappend(EventType eventType) {
  if (eventType != EventType::CarLoaded) return;
  RestoreCameraDefaults();  // otherwise the view that nitro has widened would become the default
  capturedCameraDefaults = false;
  nextRebindAttemptTime = 0;
  BindActiveCarAndCamera();
}

void FastEffect::BindActiveCarAndCamera() {
  if (const CarManager* manager = CarManager::IfAvailable()) {
    currentCar = manager->currentCar;
    if (!carCamera) carCamera = manager->carCam;
  }
  if (!carCamera) carCamera = object->GetInParents<VKX_Camera>();
  if (!currentCar || !carCamera || capturedCameraDefaults) return;
  capturedCameraDefaults = true;
  cameraConfig = currentCar->Get<VKX_CameraConfig>();
  const float distance =
      cameraConfig && cameraConfig->distance > 0.5f ? cameraConfig->distance : carCamera->TPSDistance;
  const float height = cameraConfig && cameraConfig->height > 0.2f ? cameraConfig->height : carCamera->TPSHeight;
  initialCamDistance = std::clamp(distance, 3.5f, 9.5f);  // metres
  initialCamHeight = std::clamp(height, 1.f, 3.8f);       // metres
  initialMinFov = carCamera->TPSMinimumFOV > 10 ? carCamera->TPSMinimumFOV : 56;
  initialMaxFov = carCamera->TPSMaximumFOV > 10 ? carCamera->TPSMaximumFOV : 70;
}

void FastEffect::RestoreCameraDefaults() {
  if (!capturedCameraDefaults || !carCamera) return;
  carCamera->TPSMinimumFOV = initialMinFov;
  carCamera->TPSMaximumFOV = initialMaxFov;
}

void FastEffect::ResetEffectsToIdle() {
  smoothedSpeedKmh = smoothedBoost = speedScale = 0;
  View::roadBlur = 0;
  ShowLens(0);
  if (speedLines) speedLines->emitting = false;
  if (roadAir) roadAir->emitting = false;
}

// Everything runs in real time, so that slow motion doesn't affect it.
void FastEffect::OnUpdate() {
  if ((!currentCar || !carCamera) && Time::RealNow() >= nextRebindAttemptTime) {
    nextRebindAttemptTime = Time::RealNow() + 1;
    BindActiveCarAndCamera();
  }
  if (!currentCar || !carCamera) return ResetEffectsToIdle();
  const bool nitro = currentCar->IsNitroBurning() && currentCar->_gasInput() > 0.15f;
  const float nitroStrength =
      nitro ? Clamp01((currentCar->boostInput - 1) / (VKX_CarControllerV3::nitroTorque - 1)) : 0;
  const float dt = std::min(Time::unscaledDelta, 0.05f);
  smoothedSpeedKmh += Clamp01(6 * dt) * (std::abs(currentCar->speed) - smoothedSpeedKmh);
  smoothedBoost += Clamp01(8 * dt) * (nitroStrength - smoothedBoost);
  const float topSpeed = std::clamp(currentCar->maxspeed, minTopSpeed, maxTopSpeed);
  const float speedFraction = Clamp01((smoothedSpeedKmh - lensStartSpeed) / (topSpeed - lensStartSpeed));
  View::roadBlur = Clamp01(std::pow(smoothedSpeedKmh / fullRushAt, rushExponent) + 0.2f * smoothedBoost);
  ShowLens(Clamp01(0.35f * smoothedBoost + 0.15f * speedFraction + 0.85f * speedFraction * speedFraction));
  ShowLines(topSpeed);
  ShowRoadAir();
  MoveCamera(speedFraction, dt);
}

void FastEffect::ShowLens(float intensity) const {
  constexpr float shaderBend = 0.45f;  // the shader's value for a bend of 1
  const float bend = 0.09f * intensity + 0.05f * smoothedBoost, edges = 0.12f * intensity + 0.05f * smoothedBoost;
  const bool bent = bend > 0.008f;
  View::lensBend = bent ? -bend * shaderBend : 0;
  View::lensScale = bent ? 1 + 0.08f * bend : 1;
  View::vignette = {0.03f, 0.05f, 0.09f, edges > 0.01f ? edges : 0};
}

// During nitro the lines are faster, which also makes them longer, and they take the colour of the flames.
void FastEffect::ShowLines(float topSpeed) {
  speedScale = Clamp01((smoothedSpeedKmh - linesStartSpeed) / (topSpeed - linesStartSpeed) + 0.35f * smoothedBoost);
  if (!speedLines) return;
  speedLines->emitting = !Qv::City::CityQualityController::Effective().reducedLook && speedScale > 0.02f;
  if (!speedLines->emitting) return;
  constexpr float minAlpha = 0.3f;  // fraction of their alpha when they first appear
  const float size = 0.04f + 0.1f * speedScale, length = size * (26 + 99 * speedScale);
  speedLines->rate = 14 + 81 * speedScale;
  speedLines->size = vec2(0.6f, 0.3f) * size;  // thinner as they come closer
  speedLines->stretch = length / lineSpeed.x;
  speedLines->speed = lineSpeed * (1 + nitroLineBoost * smoothedBoost);
  speedLines->endColour = Lerp(lineColour, fireColour, smoothedBoost);
  speedLines->endColour.a *= Lerp(minAlpha, 1.f, speedScale);
}

void FastEffect::ShowRoadAir() {
  constexpr vec2 relativeSpeed(1.5f, 1.9f);     // multiples of the car's speed
  constexpr float minRate = 10, maxRate = 130;  // particles per second
  if (!roadAir) return;
  const float fraction = Clamp01((smoothedSpeedKmh - lensStartSpeed) / (fullRushAt - lensStartSpeed));
  roadAir->emitting = !Qv::City::CityQualityController::Effective().reducedLook && fraction > 0;
  roadAir->rate = Lerp(minRate, maxRate, fraction);
  roadAir->speed = relativeSpeed * (smoothedSpeedKmh / 3.6f);
}

// The camera falls back when the car is fast and accelerates. In bends it comes closer and rises, and nitro widens its
// view.
void FastEffect::MoveCamera(float speedFraction, float dt) {
  carCamera->TPSMinimumFOV = initialMinFov;
  carCamera->TPSMaximumFOV = Lerp(std::max(initialMaxFov, usualView), nitroView, Clamp01(smoothedBoost));
  if (!adjustCamera || carCamera->isHeld || carCamera->cameraMode != CameraMode::TPS) return;
  const float steering = std::abs(currentCar->steerInput);
  const float offset = std::clamp(speedFraction * percentageMaxSpeedMultiplier * std::max(currentCar->gasInput, 0.f) -
                                      steering * steeringInputDistanceMultiplier,
                                  camDistanceClampMin, camDistanceClampMax);
  targetCamDistance = initialCamDistance + 0.35f * offset + 0.7f * smoothedBoost;
  targetCamHeight = initialCamHeight + 0.35f * steering * steeringInputHeightMultiplier;
  const float follow = Clamp01(dt * lerpSpeed);
  carCamera->TPSDistance = Lerp(carCamera->TPSDistance, targetCamDistance, follow);
  carCamera->TPSHeight = Lerp(carCamera->TPSHeight, targetCamHeight, follow);
}
