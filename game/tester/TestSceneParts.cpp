#include "game/tester/TestSceneParts.h"

#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/physics/Collider.h"
#include "engine/platform/Device.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(ProfilerBatBlock)
REGISTER(DebugPanel)
REGISTER(SpeedMeasureTest)
REGISTER(QuickRaceTest)

void ProfilerBatBlock::OnCreate() {
  if (Device::Profile().batteryStatus == BatteryStatus::Unknown && batContainer) batContainer->SetActive(false);
}

void ProfilerBatBlock::OnUpdate() {
  const DeviceProfile& device = Device::Profile();
  const double now = Time::RealNow();
  if (device.batteryStatus == BatteryStatus::Unknown || !updateQueue.Add(now, device.batteryLevel)) return;
  SetText(batLevel, Format("Battery Level: {0}%", device.batteryLevel * 100));
  const Ref<Text> usages[] = {usage15, usage30, usage60, usage90};
  const std::array<float, 4> used = updateQueue.Used(now);
  static_assert(std::size(usages) == BatteryHistory::windows.size());
  for (size_t i = 0; i < used.size(); ++i)
    SetText(usages[i],
            Format("Battery Usage({0}m): {1}%", int(BatteryHistory::windows[i] / 60), std::ceil(used[i] * 100)));
}

void DebugPanel::OnStart() {
  carLevel = 0;
  object->SetActive(false);
  if (aiTelemetryToggle) aiTelemetryToggle->onChanged.Add(this, &DebugPanel::OnTelemetryToggleChanged);
}

void DebugPanel::OnTelemetryToggleChanged(bool isOn) {
  if (AITelemetry* telemetry = AITelemetry::Instance()) telemetry->SetOnScreenDebug(isOn);
}

void DebugPanel::ToggleAITelemetry() {
  AITelemetry* telemetry = AITelemetry::Instance();
  if (!telemetry) return;
  telemetry->SetOnScreenDebug(!telemetry->IsOnScreenDebugEnabled());
  if (aiTelemetryToggle) aiTelemetryToggle->SetOn(telemetry->IsOnScreenDebugEnabled());
}

void DebugPanel::OnLateUpdate() {
  const auto* car = CarManager::IsAvailable() ? CarManager::Instance()->currentCar.Get() : nullptr;
  if (!car) return;
  SetText(level, Format("LV: {0}", carLevel + 1));
  SetText(maxSpeed, Format("SP: {0}", car->maxspeed));
  SetText(engineTorque, Format("ET: {0}", car->engineTorque));
  SetText(brakingTorque, Format("BT: {0}", car->brakeTorque));
}

void DebugPanel::ChangeCar(int carId) { carLevel = PlayerInfo::Instance()->GetCarLevel(carId); }
void DebugPanel::ChangeQualityLevel(int quality) { View::SetQuality(quality); }

void SpeedMeasureTest::OnTriggerEnter(Collider& other) {
  if (other.object->name.find("body") == std::string::npos) return;
  const SceneObject* parent = other.object->Parent();
  const SceneObject* root = parent ? parent->Parent() : nullptr;
  const auto* car = root ? root->Get<VKX_CarControllerV3>() : nullptr;
  if (!car) return;
  const std::pair<const char*, float> values[] = {
      {"speed", car->speed},         {"maxspeed", car->maxspeed},         {"engineTorque", car->engineTorque},
      {"engineRPM", car->engineRPM}, {"minEngineRPM", car->minEngineRPM}, {"maxEngineRPM", car->maxEngineRPM}};
  for (const auto& [name, value] : values) Log("{} : {}", name, NumberText(value));
}
