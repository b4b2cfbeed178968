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

// The screen that layouts fit themselves to. Everything here counts in the window's pixels.
class Screen {
 public:
  static ivec2 Size();
  static ScreenArea SafeArea();  // free of camera holes, round corners and bars of the system
  static float DotsPerInch();    // 0: unknown
  static float RefreshRate();    // 0: unknown
  static ScreenOrientation Orientation();
  static Event<> changed;  // any of these; raised before the components of that frame are called
};

}  // namespace engine
