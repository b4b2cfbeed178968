#pragma once
#include "engine/base/Event.h"
#include "engine/base/Math.h"

namespace engine {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

// A part of the screen, in pixels from its lower left.
struct ScreenArea {
  vec2 at{0}, size{0};
  bool operator==(const ScreenArea&) const = default;
};

// The screen that layouts fit themselves to. Everything here counts in the window's pixels. A window of the shape of
// the device's screen shows that screen, held either way; any other one is a window on a desktop.
class Screen {
 public:
  static ivec2 Size();
  static bool Upright() { return Size().x < Size().y; }
  static ScreenArea SafeArea();  // free of camera holes, round corners and bars of the system
  static float DotsPerInch();    // 0: unknown
  static float RefreshRate();    // 0: unknown
  static Event<> changed;        // any of these, or the orientation; before the components of that frame are called

  static ScreenOrientation Orientation();     // how the picture is turned
  static ScreenOrientation Felt();            // how the device is held; Unknown on a desktop
  static void Ask(ScreenOrientation wanted);  // AutoRotation: the picture follows the device where it may

  struct Permissions {  // where the picture may follow
    bool portrait = true, portraitUpsideDown = true, landscapeLeft = true, landscapeRight = true;
    bool operator==(const Permissions&) const = default;
  };
  static Permissions Allowed();
  static void Allow(Permissions permissions);

  // The window becomes the screen of a device, see Device::Use, held this way. False when there is no such device.
  static bool ShowDevice(std::string_view name, ScreenOrientation held = ScreenOrientation::LandscapeLeft);
  static void Hold(ScreenOrientation held);  // as if somebody turned the device
};

}  // namespace engine
