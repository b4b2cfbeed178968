#pragma once
#include "game/shared/device/DeviceInfo.h"

// A device of another platform, by its identifier: "iPhone14,3". The constants are false: the game doesn't run there.
struct IOSDeviceInfo {
  std::string modelName;  // "NONE" for any other device
  int model = 0, subModel = 0;
  StandardModules::DeviceInfo::DeviceType type = StandardModules::DeviceInfo::DeviceType::Phone;

  static IOSDeviceInfo ParseInfo(const std::string& info);
  std::string ToString() const;

  static constexpr bool IsIphone6AndBelow = false, IsIphoneXAndAbove = false, IsIpad = false;
};
