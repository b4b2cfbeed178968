#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::DeviceInfo {
enum class DeviceType;
}

// Lets the screen rotate as content and the player's preference allow, and tells layouts whether it is in portrait.
class ScreenOrientationSwitcher : public StrictSingleton<ScreenOrientationSwitcher> {
 public:
  using OrientationPolicy = StandardModules::UI::Orientation::OrientationPolicy;
  using OrientationSupport = StandardModules::UI::Orientation::OrientationSupport;
  static constexpr const char* KEY_ORIENTATION = "ScreenOrientation";

  bool controlsOrientation = true;
  bool allowPhoneLandscape = true, allowPhonePortrait = true, allowTabletLandscape = true, allowTabletPortrait = true;

  static inline bool isVertical = false;
  // Raised one after the other when `isVertical` changes. OnOrientationChange is also raised at the start.
  static inline Event<bool> PreOrientationChange, OnOrientationChange, PostOrientationChange;

  // The player's preference, an OrientationPreference
  static int currentOrientationSettings();
  static void SetCurrentOrientationSettings(int preference);  // only stores it: the screen rotates at the next start

  StandardModules::DeviceInfo::DeviceType deviceType() const;
  bool allowLandscape() const;
  bool allowPortrait() const;
  OrientationPolicy GetOrientationPolicy() const;  // throws if phones or tablets have no allowed orientation
  int GetPhoneBuildOrientationMask() const { return int(GetOrientationPolicy().PhoneBuildSupport()); }
  OrientationSupport ActiveSupport() const;
  void LockLandscape(bool on);  // keeps the screen in landscape, for a game without portrait screens
  void SetOrientation(StandardModules::UI::Orientation::DisplayOrientation orientation) {
    Screen::RequestOrientation(orientation);
  }

  void OnStart() override;
  MEMBERS(ScreenOrientationSwitcher, Component, autoFlagDDOL, controlsOrientation, allowPhoneLandscape,
          allowPhonePortrait, allowTabletLandscape, allowTabletPortrait)

 private:
  bool LegacyAllowLandscape() const;
  bool LegacyAllowPortrait() const;
  void InitAutoRotateSettings();
  bool ShouldBeVertical() const;
  void Evaluate();
  void OnDisplayChanged();

  StandardModules::UI::Orientation::DisplayRotationSettings displayRotation;
  bool landscapeLocked = false;
};
