#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::DeviceInfo {
enum class DeviceType;
}

// Lets the picture turn as the device and the player want it, and tells layouts whether it is upright.
class ScreenOrientationSwitcher : public StrictSingleton<ScreenOrientationSwitcher> {
 public:
  using OrientationPolicy = StandardModules::UI::Orientation::OrientationPolicy;
  using OrientationSupport = StandardModules::UI::Orientation::OrientationSupport;
  static constexpr const char* KEY_ORIENTATION = "ScreenOrientation";

  bool controlsOrientation = true;
  bool allowPhoneLandscape = true, allowPhonePortrait = true, allowTabletLandscape = true, allowTabletPortrait = true;

  static inline bool isVertical = false;
  // One after the other, whenever that changes
  static inline Event<bool> PreOrientationChange, OnOrientationChange, PostOrientationChange;

  // What the player prefers, an OrientationPreference
  static int currentOrientationSettings();
  static void SetCurrentOrientationSettings(int preference);  // only stored: the picture turns at the next start

  StandardModules::DeviceInfo::DeviceType deviceType() const;
  bool allowLandscape() const;
  bool allowPortrait() const;
  OrientationPolicy GetOrientationPolicy() const;  // throws when one kind of device may not be held at all
  int GetPhoneBuildOrientationMask() const { return int(GetOrientationPolicy().PhoneBuildSupport()); }
  OrientationSupport ActiveSupport() const;
  void StaySideways(bool on);  // for a game that has no upright screens
  void SetOrientation(StandardModules::UI::Orientation::DisplayOrientation orientation) { Screen::Ask(orientation); }

  void OnStart() override;
  MEMBERS(ScreenOrientationSwitcher, Component, autoFlagDDOL, controlsOrientation, allowPhoneLandscape,
          allowPhonePortrait, allowTabletLandscape, allowTabletPortrait)

 private:
  bool LegacyAllowLandscape() const;
  bool LegacyAllowPortrait() const;
  void InitAutoRotateSettings();
  bool FindVertical() const;
  void Evaluate();
  void OnDisplayChanged();

  StandardModules::UI::Orientation::DisplayRotationSettings displayRotation;
  bool sidewaysOnly = false;
};
