#include "game/driving/missions/rivals/SlipstreamController.h"

#include "game/shared/core/Experiments.h"

REGISTER(SlipstreamController)

namespace {

// Smallest cosine between the direction to the car ahead and that car's heading: 1 is straight behind it, 0 beside it.
constexpr float minBehind = 0.2f;

}  // namespace

bool SlipstreamController::IsSlipstreamVFXEnabled() { return ExperimentValue("EnableSlipstreamVFX") == 1; }

void SlipstreamController::Initialize(VKX_CarControllerV3* car) {
  carController = car;
  FindVFX();
  isInitialized = true;
}

void SlipstreamController::FindVFX() {
  vfx = object->GetInChildren<SlipstreamVFX>(Inactive::Include);
  if (vfx) return DebugLog("[Slipstream] Found existing SlipstreamVFX component for {}", object->name);
  if (slipstreamVFXPrefab) {
    SceneObject* effect = CopyObject(slipstreamVFXPrefab.Get(), object);
    effect->transform->SetPosition(vec3(0));
    effect->transform->SetRotation(quat(1, 0, 0, 0));
    vfx = effect->GetInChildren<SlipstreamVFX>(Inactive::Include);
    return DebugLog("[Slipstream] Created SlipstreamVFX from its template for {}", object->name);
  }
  vfx = (new SceneObject("SlipstreamVFX", object))->Add<SlipstreamVFX>();
  vfx->CreatePlaceholderParticleSystem();
  DebugLog("[Slipstream] Created SlipstreamVFX component programmatically for {}", object->name);
}

void SlipstreamController::SetTargets(const std::vector<Ref<VKX_CarControllerV3>>& cars) {
  cachedTargetCars = cars;
  targetCount = int(cars.size());
  debugStatus = fmt::format("Targets set: {}", targetCount);
  checkingStatus = fmt::format("Checking {} targets", targetCount);
  allTargetNames.clear();
  for (const auto& car : cars) {
    std::string name = car ? car->object->name : "NULL";
    if (car && car->object == object) name += " (SELF)";
    allTargetNames.push_back(name);
  }
}

void SlipstreamController::OnLateUpdate() {
  if (!isInitialized || cachedTargetCars.empty()) {
    debugStatus = isInitialized ? "No targets set" : "Not initialized";
    return;
  }
  debugStatus = checkingStatus;
  UpdateSlipstream();
  ApplySpeedBonus();
}

void SlipstreamController::OnDisable() {
  if (carController && baseMaxSpeed > 0) {
    carController->maxspeed = baseMaxSpeed;
    KeepGears(false);
  }
  currentStrength = 0;
  currentBonus = 1;
  baseMaxSpeed = -1;
  target = nullptr;
  targetName = "None";
  RemoveTrails();
}

float SlipstreamController::GetSlipstreamStrengthBehind(const VKX_CarControllerV3& ahead) {
  const std::string& name = ahead.object->name;
  if (ahead.speed < minTargetSpeed)
    return Explain("[Slipstream] {}: FAIL speed {:.1f} < {}", name, ahead.speed, minTargetSpeed);

  const vec3 way = ahead.transform->WorldPosition() - transform->WorldPosition();
  const float distance = glm::length(way);
  if (distance < minDistance || distance > maxDistance)
    return Explain("[Slipstream] {}: FAIL distance {:.1f}m (need {}-{}m)", name, distance, minDistance, maxDistance);

  const vec3 towards = distance <= 1e-5f ? vec3(0) : way / distance;
  const float behind = glm::dot(ahead.transform->Forward(), towards);
  if (behind < minBehind)
    return Explain("[Slipstream] {}: FAIL not behind (dot={:.2f}, need >{})", name, behind, minBehind);

  const float cosine = glm::clamp(glm::dot(transform->Forward(), towards), -1.f, 1.f);
  const float angle = glm::degrees(std::acos(cosine));
  if (angle > coneAngle) return Explain("[Slipstream] {}: FAIL angle {:.1f}° > {}°", name, angle, coneAngle);

  const float range = maxDistance - minDistance, far = range == 0 ? 0 : Clamp01((distance - minDistance) / range);
  const float strength = Clamp01((behind - minBehind) / (1 - minBehind)) * (1 - angle / coneAngle) * (1 - far);
  if (strength > 0.1f)
    Explain("[Slipstream] {}: OK! strength={:.2f} (dist={:.1f}m, angle={:.1f}°)", name, strength, distance, angle);
  return strength;
}

void SlipstreamController::UpdateSlipstream() {
  float strongest = 0;
  target = nullptr;
  for (const auto& car : cachedTargetCars) {
    if (!car || car->object == object) continue;
    const float strength = GetSlipstreamStrengthBehind(*car);
    if (strength <= strongest) continue;
    strongest = strength;
    target = car;
  }
  const float seconds = strongest > currentStrength ? buildUpTime : decayTime;
  currentStrength = MoveTowards(currentStrength, strongest, Time::delta / seconds);
  currentBonus = 1 + (maxSpeedBonus - 1) * Clamp01(currentStrength);
  targetName = target ? target->object->name : "None";
  if (target.Get() != lastTarget.Get()) {
    lastTarget = target;
    OnSlipstreamTargetChanged.Raise(target ? target->transform : nullptr);
  }
  OnSlipstreamStrengthChanged.Raise(currentStrength);
  if (vfx) vfx->SetStrength(IsSlipstreamVFXEnabled() ? currentStrength : 0);
  if (enableTargetTrail) ShowTrails();
}

// Keeps the car from recomputing its gears. The higher top speed would stretch them all, and cost the very acceleration
// that a slipstream should give.
void SlipstreamController::KeepGears(bool kept) {
  carController->autoGenerateGearCurves = carController->autoGenerateTargetSpeedsForChangingGear = !kept;
}

// The top speed returns to normal as the slipstream fades. Any other change to it during a race is overwritten in the
// next frame.
void SlipstreamController::ApplySpeedBonus() {
  if (!carController) return;
  if (baseMaxSpeed < 0 && carController->speed > 10) {
    baseMaxSpeed = carController->maxspeed;
    KeepGears(true);
    DebugLog("[Slipstream] Captured base max speed: {}", baseMaxSpeed);
  }
  if (baseMaxSpeed > 0) carController->maxspeed = baseMaxSpeed * currentBonus;
}
