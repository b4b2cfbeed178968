#pragma once
#include "game/device/DeviceInfo.h"

// A model of the other maker, by its identifier: "iPhone14,3". Nothing of it is true of the device that the game runs
// on.
struct IOSDeviceInfo {
  std::string modelName;  // "NONE" for any other device
  int model = 0, subModel = 0;
  StandardModules::DeviceInfo::DeviceType type = StandardModules::DeviceInfo::DeviceType::Phone;

  static IOSDeviceInfo ParseInfo(const std::string& info);
  std::string ToString() const;

  static constexpr bool IsIphone6AndBelow = false, IsIphoneXAndAbove = false, IsIpad = false;
};
