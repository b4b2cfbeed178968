#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// Keeps facts about the device in the player's save, where support finds them. The remote value DeviceInfoEnabled
// allows it.
class DeviceInfoSaver {
 public:
  static bool IsEnabled();
  static void TrySendDeviceInfo();  // once for each device
  static void UpdateDeviceInfo();
  static void SendDeviceInfo();  // stored at once
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfoSaver;
