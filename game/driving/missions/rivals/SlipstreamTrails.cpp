// Light trails behind the brake lights of the car whose slipstream the player is in.
#include "engine/base/Format.h"
#include "game/driving/missions/rivals/SlipstreamController.h"
#include "game/driving/vehicles/kit/VKX_Light.h"

namespace {

// Limits both the strength and the colour's alpha, which are then multiplied.
constexpr float maxTrailStrength = 0.6f;
constexpr float minTrailStrength = 0.01f;  // strength below which trails are hidden

bool NamedLikeBrakeLamp(const std::string& name) {
  return ContainsAny(LowerCase(name), {"brake", "rearlight", "rear_light", "backlight"});
}

std::vector<SceneObject*> BrakeLamps(const SceneObject& car) {
  std::vector<SceneObject*> lamps;
  for (const VKX_Light* light : car.AllInChildren<VKX_Light>(Inactive::Include))
    if (light->lightType == VKX_Light::LightType::BrakeLight) lamps.push_back(light->object);
  if (!lamps.empty()) return lamps;
  car.Visit([&](SceneObject& part) {
    if (NamedLikeBrakeLamp(part.name)) lamps.push_back(&part);
    return true;
  });
  return lamps;
}

}  // namespace

void SlipstreamController::ShowTrails() {
  if (!IsSlipstreamVFXEnabled()) return RemoveTrails();
  const bool active = target && IsInSlipstream();
  if (target.Get() != currentTrailTarget.Get()) {
    if (currentTrailTarget) RemoveTrails();
    if (active) CreateTrails(*target);
  }
  if (targetTrails.empty()) return;
  currentTrailAlpha = Lerp(currentTrailAlpha, active ? currentStrength : 0, Clamp01(Time::delta * trailFadeSpeed));
  const float alpha = std::min(currentTrailAlpha, maxTrailStrength);
  for (const auto& trail : targetTrails) {
    if (!trail) continue;
    trail->colour = trailColor.WithAlpha(alpha * std::min(trailColor.a, maxTrailStrength));
    const bool visible = alpha >= minTrailStrength;
    if (!visible && trail->emitting) trail->Clear();
    trail->emitting = visible;
  }
  if (!active && alpha < minTrailStrength) RemoveTrails();
}

void SlipstreamController::CreateTrails(VKX_CarControllerV3& ahead) {
  RemoveTrails();
  currentTrailTarget = &ahead;
  const std::vector<SceneObject*> lamps = BrakeLamps(*ahead.object);
  if (lamps.empty()) {
    DebugLog("[Slipstream] No brake lights found on {}, creating single trail", ahead.object->name);
    return AddTrail(ahead.object);
  }
  DebugLog("[Slipstream] Found {} brake lights on {}", lamps.size(), ahead.object->name);
  for (SceneObject* lamp : lamps) AddTrail(lamp);
}

void SlipstreamController::AddTrail(SceneObject* lamp) {
  TrailRenderer* trail =
      (new SceneObject(fmt::format("SlipstreamTrail_{}_{}", object->name, targetTrails.size()), lamp))
          ->Add<TrailRenderer>();
  trail->time = trailTime;
  trail->startWidth = trailWidth / 3;
  trail->endWidth = trailWidth / 30;
  trail->minVertexDistance = 0.5f;
  trail->emitting = false;
  trail->colour = trailColor;
  trail->material = Material::Load("light_trail");
  trail->gradient = {{0, {1, 1, 1, 1}}, {1, {1, 1, 1, 0}}};
  targetTrails.push_back(trail);
}

void SlipstreamController::RemoveTrails() {
  for (const auto& trail : targetTrails)
    if (trail) Destroy(trail->object);
  targetTrails.clear();
  currentTrailTarget = nullptr;
  currentTrailAlpha = 0;
}
