#include "game/shared/device/DeviceInfoSaver.h"

#include "engine/platform/Device.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/save/SaveFileManager.h"

namespace StandardModules::DeviceInfo {

struct DeviceInfoData {
  std::string deviceModel, deviceName, operatingSystem, deviceUniqueIdentifier, processorType;
  int systemMemorySize = 0;  // MiB
  std::string graphicsDeviceName;
  int graphicsMemorySize = 0, screenWidth = 0, screenHeight = 0;
  float screenDpi = 0;
  std::string deviceType, lastUpdated;
};
FIELDS(DeviceInfoData, deviceModel, deviceName, operatingSystem, deviceUniqueIdentifier, processorType,
       systemMemorySize, graphicsDeviceName, graphicsMemorySize, screenWidth, screenHeight, screenDpi, deviceType,
       lastUpdated)

namespace {

DeviceInfoData ReadDevice() {
  const DeviceProfile& device = Device::Profile();
  return {.deviceModel = device.model,
          .deviceName = device.name,
          .operatingSystem = device.systemText,
          .deviceUniqueIdentifier = Device::Id(),
          .processorType = device.processorName,
          .systemMemorySize = device.memoryMiB,
          .graphicsDeviceName = device.graphicsName,
          .graphicsMemorySize = device.graphicsMemoryMiB,
          .screenWidth = int(device.screen.x),
          .screenHeight = int(device.screen.y),
          .screenDpi = device.dotsPerInch,
          .deviceType = std::string(NameOf(DeviceInfo::GetDeviceType())),
          .lastUpdated = GameClock::UtcNow().Text("yyyy-MM-dd HH:mm:ss")};
}

SaveFile& Meta() { return SaveFileManager::GetSaveFile(SaveFileManager::MetaFile); }

bool CanStore() { return SaveFileManager::LoadedStatus() == LoadStatus::Loaded && DeviceInfoSaver::IsEnabled(); }

}  // namespace

bool DeviceInfoSaver::IsEnabled() { return RunningGame() && Remote().DeviceInfoEnabled; }

void DeviceInfoSaver::TrySendDeviceInfo() {
  if (!CanStore() || Meta().Get<std::string>("lastDeviceId") == Device::Id()) return;
  UpdateDeviceInfo();
  Meta().Set("lastDeviceId", Device::Id());
}

void DeviceInfoSaver::UpdateDeviceInfo() { Meta().Set("deviceInfo", ReadDevice()); }

void DeviceInfoSaver::SendDeviceInfo() {
  if (!CanStore()) return;
  UpdateDeviceInfo();
  Meta().Set("lastDeviceId", Device::Id());
  SaveFileManager::SaveNow();
}

}  // namespace StandardModules::DeviceInfo
