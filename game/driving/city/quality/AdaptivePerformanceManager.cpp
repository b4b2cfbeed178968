#include "game/driving/city/quality/AdaptivePerformanceManager.h"

#include "engine/platform/Device.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/shared/core/FrameRateController.h"

namespace Rovanta::Performance {

REGISTER(AdaptivePerformanceManager)

using Qv::City::CityQualityController;
using Qv::City::CityThermalLevel;

namespace {

const AtStartup watchHeat(StartupPhase::BeforeFirstScene, AdaptivePerformanceManager::Bootstrap);

CityThermalLevel ToThermalLevel(int warningLevel) {
  if (warningLevel == 1) return CityThermalLevel::Warning;
  return warningLevel == 2 ? CityThermalLevel::Throttling : CityThermalLevel::None;
}

}  // namespace

void AdaptivePerformanceManager::Bootstrap() {
  if (!Available()) (new SceneObject("AdaptivePerformanceManager"))->Add<AdaptivePerformanceManager>();
}

void AdaptivePerformanceManager::OnStart() {
  StrictSingleton::OnStart();
  if (Device::Profile().platform != Platform::Android)
    return LogWarning("[AdaptivePerformance] No active Android provider; thermal scaling is disabled.");
  const auto checkWarning = [this] {
    const int warning = Device::Profile().thermalWarning;
    if (warning == lastWarning) return;
    lastWarning = warning;
    HandleThermalEvent(warning);
  };
  Device::changed.Add(this, checkWarning);
  checkWarning();
}

void AdaptivePerformanceManager::HandleThermalEvent(int warningLevel) {
  CityQualityController::SetThermalLevel(ToThermalLevel(warningLevel));
  StandardModules::Scripts::FrameRateController::SetFrameRateCeiling(CityQualityController::FrameRateCap());
}

}  // namespace Rovanta::Performance
