#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// Stores facts about the device in the player's save data, for support. Requires the remote value DeviceInfoEnabled.
class DeviceInfoSaver {
 public:
  static bool IsEnabled();
  static void TrySendDeviceInfo();  // once for each device
  static void UpdateDeviceInfo();
  static void SendDeviceInfo();  // saves immediately
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfoSaver;
