#pragma once
#include "game/Game.h"

namespace StandardModules::DeviceInfo {

// Keeps facts about the device in the player's save, where support finds them. The remote value DeviceInfoEnabled
// allows it.
class DeviceInfoSaver {
 public:
  static void SendDeviceInfo();  // stored at once
  static bool IsTablet();
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::DeviceInfoSaver;
