#pragma once

// Facts about devices that this game does not run on.
struct IOSDeviceInfo {
  static constexpr bool IsIphone6AndBelow = false, IsIphoneXAndAbove = false, IsIpad = false;
};
