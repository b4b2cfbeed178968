#pragma once
#include "engine/platform/Screen.h"
#include "game/Game.h"

namespace StandardModules::UI::Orientation {

enum class DisplayContext { Phone, Tablet, FoldableInner };

// A set of orientations in which a display may be used.
enum class OrientationSupport { None = 0, Portrait = 1, PortraitUpsideDown = 2, Landscape = 4 };
constexpr OrientationSupport operator|(OrientationSupport a, OrientationSupport b) {
  return OrientationSupport(int(a) | int(b));
}
constexpr OrientationSupport operator&(OrientationSupport a, OrientationSupport b) {
  return OrientationSupport(int(a) & int(b));
}
constexpr bool Has(OrientationSupport support, OrientationSupport wanted) {  // at least one of them
  return (support & wanted) != OrientationSupport::None;
}
std::string Names(OrientationSupport support);  // "Portrait, Landscape"

// How the device is held, and how the picture is shown on it. The values 1 to 4 mean the same in both enums.
enum class SensorOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, FaceUp, FaceDown };
using DisplayOrientation = engine::ScreenOrientation;
static_assert(int(SensorOrientation::Portrait) == int(DisplayOrientation::Portrait) &&
              int(SensorOrientation::PortraitUpsideDown) == int(DisplayOrientation::PortraitUpsideDown) &&
              int(SensorOrientation::LandscapeLeft) == int(DisplayOrientation::LandscapeLeft) &&
              int(SensorOrientation::LandscapeRight) == int(DisplayOrientation::LandscapeRight));
inline SensorOrientation HeldOrientation() { return SensorOrientation(int(Screen::DeviceOrientation())); }

enum OrientationPreference { Auto, PreferPortrait, PreferLandscape };  // stored as a number

// The orientations that are allowed on phones and on tablets.
struct OrientationPolicy {
  OrientationPolicy(OrientationSupport phone, OrientationSupport tablet);  // throws if one of them is None

  OrientationSupport Phone, Tablet;

  OrientationSupport Resolve(DisplayContext context) const { return context == DisplayContext::Phone ? Phone : Tablet; }
  OrientationSupport PhoneBuildSupport() const { return Phone | Tablet; }  // one build runs on both
  bool UseTabletLayout(DisplayContext context, bool expanded, bool portrait) const;

  static OrientationSupport Support(bool portrait, bool upsideDown, bool landscape);
  static bool HasPortrait(OrientationSupport support);
  // Reduces a set to the orientation that the player prefers, if the set contains it.
  static OrientationSupport WithPreference(OrientationSupport support, int preference);
  static bool SelectPortrait(OrientationSupport support, int width, int height, int preference);
};

// Lets the screen rotate to the supported orientations. Does nothing if they haven't changed.
class DisplayRotationSettings {
 public:
  void Invalidate() { appliedSupport = OrientationSupport::None; }
  void Apply(OrientationSupport support, int preference);

 private:
  OrientationSupport appliedSupport = OrientationSupport::None;
};

}  // namespace StandardModules::UI::Orientation
