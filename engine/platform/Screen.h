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

// The screen that the UI is laid out for. All values are in pixels of the window. A window with the aspect ratio of the
// device's screen, in either orientation, represents that screen. Any other window counts as an ordinary desktop
// window.
class Screen {
 public:
  static ivec2 Size();
  static bool IsPortrait() { return Size().x < Size().y; }
  static ScreenArea SafeArea();  // without camera holes, rounded corners and system bars
  static float DotsPerInch();    // 0: unknown
  static float RefreshRate();    // 0: unknown
  // Raised when any of these or the orientation changes, before the components of that frame are called.
  static Event<> changed;

  static ScreenOrientation Orientation();        // how the picture is turned
  static ScreenOrientation DeviceOrientation();  // how the device is held; Unknown on a desktop
  // AutoRotation follows the device, within the limits of Allowed().
  static void RequestOrientation(ScreenOrientation wanted);

  struct Permissions {  // where auto-rotation may turn to
    bool portrait = true, portraitUpsideDown = true, landscapeLeft = true, landscapeRight = true;
    bool operator==(const Permissions&) const = default;
  };
  static Permissions Allowed();
  static void Allow(Permissions permissions);

  // Turns the window into the screen of a device (see Device::Use) that is held this way. Returns false if there is no
  // such device.
  static bool ShowDevice(std::string_view name, ScreenOrientation held = ScreenOrientation::LandscapeLeft);
  static void TurnDevice(ScreenOrientation held);  // as if somebody turned the device
};

}  // namespace engine
