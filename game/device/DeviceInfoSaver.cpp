#include "game/device/DeviceInfoSaver.h"

#include "engine/platform/Device.h"
#include "game/core/GameClock.h"
#include "game/core/RemoteValues.h"
#include "game/save/SaveFileManager.h"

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
  return {device.model,
          device.name,
          device.systemText,
          Device::Id(),
          device.processorName,
          device.memoryMiB,
          device.graphicsName,
          device.graphicsMemoryMiB,
          int(device.screen.x),
          int(device.screen.y),
          device.dotsPerInch,
          DeviceInfoSaver::IsTablet() ? "Tablet" : "Phone",
          GameClock::UtcNow().Text("yyyy-MM-dd HH:mm:ss")};
}

}  // namespace

bool DeviceInfoSaver::IsTablet() {
  constexpr float leastDiagonal = 6.5f, longestShape = 2;  // inches; long side to short side
  const vec2 screen = Device::Profile().screen;
  return length(screen) / Device::Profile().dotsPerInch > leastDiagonal &&
         std::max(screen.x, screen.y) / std::min(screen.x, screen.y) < longestShape;
}

void DeviceInfoSaver::SendDeviceInfo() {
  if (SaveFileManager::LoadedStatus() != LoadStatus::Loaded || !Remote().DeviceInfoEnabled) return;
  SaveFile& meta = SaveFileManager::GetSaveFile(SaveFileManager::MetaFile);
  meta.Set("deviceInfo", ReadDevice());
  meta.Set("lastDeviceId", Device::Id());
  SaveFileManager::SaveNow();
}

}  // namespace StandardModules::DeviceInfo
