#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// Stores facts about the device in the player's save data, for support. Requires the remote value DeviceInfoEnabled.
class DeviceInfoSaver {
 public:
  static bool IsEnabled();
  static void TrySendDeviceInfo();  // unless this device's facts are already stored
  static void UpdateDeviceInfo();   // without any checks
  static void SendDeviceInfo();     // even if they are already stored; requests a save
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfoSaver;
