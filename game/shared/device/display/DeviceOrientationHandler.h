#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/device/display/OrientationPolicy.h"

// Not used so far.

// Lets the picture turn as phones and tablets may, and tells everybody how the device is held.
class DeviceOrientationHandler : public StrictSingleton<DeviceOrientationHandler> {
 public:
  using OrientationPolicy = StandardModules::UI::Orientation::OrientationPolicy;
  using OrientationSupport = StandardModules::UI::Orientation::OrientationSupport;
  using SensorOrientation = StandardModules::UI::Orientation::SensorOrientation;
  using DisplayOrientation = StandardModules::UI::Orientation::DisplayOrientation;

  bool logOrientation = true;
  bool allowAnyLandscape = true, allowTabletPortrait = true;  // of tablets
  bool allowPhoneLandscape = true, allowPhonePortrait = true;
  bool SubscribeToSceneChange = false;  // checks at every change of the scene, instead of once at the start
  // Only together with the one before, and only in the first scene of the list
  bool LockVeriticalInPreloadOnAndroid = false;        // upright there
  bool LockVeriticalInPreloadOnIOS = false;            // changes of the display do not count there
  std::function<int()> OrientationPreferenceProvider;  // what the player prefers; none: whatever fits

  Event<SensorOrientation> OnDeviceOrientationChanged;
  Event<DisplayOrientation> OnScreenOrientationChanged;
  Event<bool> OnVerticalOrientationChanged, OnVerticalOrientationWin;  // whether it is upright

  OrientationPolicy GetOrientationPolicy() const;  // throws when one kind of device may not be held at all
  int GetPhoneBuildOrientationMask() const { return int(GetOrientationPolicy().PhoneBuildSupport()); }
  OrientationSupport ActiveSupport() const;
  bool AllowLandscape() const;
  SensorOrientation deviceOrientation() const;  // as the display shows it
  bool isOrientationAllowed(SensorOrientation orientation) const;
  void CheckOrientation();
  void RefreshDisplayOrientation();
  bool IsLandscapeMode() const;
  static float GetStageDelay() { return stageDelay; }  // seconds; long until the display is set up, then short

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;
  MEMBERS(DeviceOrientationHandler, Component, autoFlagDDOL, logOrientation, allowAnyLandscape, allowTabletPortrait,
          allowPhoneLandscape, allowPhonePortrait, SubscribeToSceneChange, LockVeriticalInPreloadOnAndroid,
          LockVeriticalInPreloadOnIOS)

 private:
  void InitAutoRotateSettings();
  void FirstTimeSetUp();
  void ApplyOrientation(SensorOrientation orientation);
  void OnActiveSceneChanged(const std::string& before, const Scene& now);
  void OnDisplayChanged();
  void OnScreenChanged();
  bool IgnoresDisplayHere() const;
  int Preference() const { return OrientationPreferenceProvider ? OrientationPreferenceProvider() : 0; }

  StandardModules::UI::Orientation::DisplayRotationSettings displayRotation;
  bool displayReady = false, previousManagedDisplay = false, isIpad = false, isVertical = false;
  StandardModules::UI::Orientation::DisplayContext previousDisplayContext{};
  SensorOrientation currentOrientation = SensorOrientation::Portrait;
  const Scene* activeScene = nullptr;  // only compared
  std::string activeSceneName;
  static inline bool destroyed = false;
  static inline float stageDelay = 1;
};
