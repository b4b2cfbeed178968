#include "game/driving/city/quality/CityQualityController.h"

#include "engine/draw/View.h"
#include "engine/platform/Device.h"

namespace Qv::City {

REGISTER(CityQualityController)

namespace {

Ref<CityQualityController> controller;
CityQualityBudget effectiveBudget;
CityThermalLevel thermalLevel = CityThermalLevel::None;
CityAppearanceVariant appearance = CityQualityController::DefaultAppearance;
bool resolved = false, worldLighting = false;

constexpr const char* limitedByCity = "city";  // identifies this limit among others on the render scale

const AtStartup resetQuality(StartupPhase::Earliest, CityQualityController::ResetStatics);
const AtStartup beginQuality(StartupPhase::BeforeFirstScene, CityQualityController::Bootstrap);

}  // namespace

void CityQualityPipeline::Apply(const CityQualityBudget& effective) {
  if (engineShadowLevel != View::Quality()) {  // the engine has just set its own distance for a new level
    engineShadowDistance = View::shadowDistance;
    engineShadowLevel = View::Quality();
  }
  const CityQualityBudget nominal = CityQualityBudget::ForTier(effective.tier, effective.variant);
  const float thermalScale = effective.shadowDistance / nominal.shadowDistance;
  View::shadowDistance = std::max(*engineShadowDistance, nominal.shadowDistance * streetScale) * thermalScale;
  View::LimitRenderScale(limitedByCity, effective.renderScale);
  View::glowing = !effective.reducedLook;
}

void CityQualityPipeline::RestoreAll() {
  if (engineShadowDistance && engineShadowLevel == View::Quality()) View::shadowDistance = *engineShadowDistance;
  engineShadowDistance.reset();
  engineShadowLevel = -1;
  View::LimitRenderScale(limitedByCity, 1);
  View::glowing = true;
}

void CityQualityController::ResetStatics() {
  controller = nullptr;
  EffectiveChanged.Clear();
  thermalLevel = CityThermalLevel::None;
  appearance = DefaultAppearance;
  resolved = worldLighting = false;
}

void CityQualityController::Bootstrap() {
  if (!controller) (new SceneObject("CityQualityController"))->Add<CityQualityController>();
}

void CityQualityController::OnCreate() {
  if (controller) return engine::Destroy(object);
  controller = this;
  object->KeepAcrossScenes();
  View::qualityChanged.Add(this, [] { Refresh(); });
  Refresh();
}

void CityQualityController::OnDestroy() {
  if (controller.SameHandle(this) || !controller) {  // not a duplicate, which OnCreate() destroys
    _pipeline.RestoreAll();
    _look.Release();
  }
}

void CityQualityController::Resolve() {
  effectiveBudget = CityQualityBudget::ForTier(View::Quality(), appearance)
                        .WithThermalLimit(CityQualityThermal::ForLevel(thermalLevel));
  resolved = true;
}

void CityQualityController::Refresh() {
  Resolve();
  if (controller) {
    controller->_pipeline.Apply(effectiveBudget);
    controller->_look.Apply(effectiveBudget, worldLighting);
  }
  EffectiveChanged.Raise();
}

const CityQualityBudget& CityQualityController::Effective() {
  if (!resolved) Resolve();
  return effectiveBudget;
}

CityAppearanceVariant CityQualityController::Appearance() { return appearance; }
void CityQualityController::SetAppearance(CityAppearanceVariant variant) {
  if (variant == appearance) return;
  appearance = variant;
  Refresh();
}

CityThermalLevel CityQualityController::ThermalLevel() { return thermalLevel; }
void CityQualityController::SetThermalLevel(CityThermalLevel level) {
  if (resolved && level == thermalLevel) return;
  thermalLevel = level;
  Refresh();
}

int CityQualityController::FrameRateCap() {
  const int cap = CityQualityThermal::ForLevel(thermalLevel).frameRateCap;
  return CityQualityThermal::DisplayCompatibleCap(cap, int(std::nearbyint(Device::Profile().refreshRate)));
}

void CityQualityController::SetWorldFogActive(bool active) {
  worldLighting = active;
  if (controller) controller->_look.Apply(Effective(), active);
}

}  // namespace Qv::City
