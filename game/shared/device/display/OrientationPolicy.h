#pragma once
#include "engine/platform/Screen.h"
#include "game/Game.h"

namespace StandardModules::UI::Orientation {

enum class DisplayContext { Phone, Tablet, FoldableInner };

// The ways in which a display may be held, as a set.
enum class OrientationSupport { None = 0, Portrait = 1, PortraitUpsideDown = 2, Landscape = 4 };
constexpr OrientationSupport operator|(OrientationSupport a, OrientationSupport b) {
  return OrientationSupport(int(a) | int(b));
}
constexpr OrientationSupport operator&(OrientationSupport a, OrientationSupport b) {
  return OrientationSupport(int(a) & int(b));
}
constexpr bool Has(OrientationSupport support, OrientationSupport wanted) {  // at least one of the wanted ways
  return (support & wanted) != OrientationSupport::None;
}
std::string Names(OrientationSupport support);  // "Portrait, Landscape"

// How the device is held, and how the picture stands on it. 1 to 4 mean the same in both.
enum class SensorOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, FaceUp, FaceDown };
using DisplayOrientation = engine::ScreenOrientation;
static_assert(int(SensorOrientation::Portrait) == int(DisplayOrientation::Portrait) &&
              int(SensorOrientation::PortraitUpsideDown) == int(DisplayOrientation::PortraitUpsideDown) &&
              int(SensorOrientation::LandscapeLeft) == int(DisplayOrientation::LandscapeLeft) &&
              int(SensorOrientation::LandscapeRight) == int(DisplayOrientation::LandscapeRight));
inline SensorOrientation HeldOrientation() { return SensorOrientation(int(Screen::Felt())); }

enum OrientationPreference { Auto, PreferPortrait, PreferLandscape };  // stored as a number

// In which ways phones and tablets may be held.
struct OrientationPolicy {
  OrientationPolicy(OrientationSupport phone, OrientationSupport tablet);  // throws when one of them has none

  OrientationSupport Phone, Tablet;

  OrientationSupport Resolve(DisplayContext context) const { return context == DisplayContext::Phone ? Phone : Tablet; }
  OrientationSupport PhoneBuildSupport() const { return Phone | Tablet; }  // one build runs on both
  bool UseTabletLayout(DisplayContext context, bool expanded, bool portrait) const;

  static OrientationSupport Support(bool portrait, bool upsideDown, bool landscape);
  static bool HasPortrait(OrientationSupport support);
  // What is left of it when a player prefers one way. A wish that cannot be met counts as none.
  static OrientationSupport WithPreference(OrientationSupport support, int preference);
  static bool SelectPortrait(OrientationSupport support, int width, int height, int preference);
};

// Lets the picture turn into the supported orientations, and only when that changes something.
class DisplayRotationSettings {
 public:
  void Invalidate() { appliedSupport = OrientationSupport::None; }
  void Apply(OrientationSupport support, int preference);

 private:
  OrientationSupport appliedSupport = OrientationSupport::None;
};

}  // namespace StandardModules::UI::Orientation
