#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/device/display/OrientationPolicy.h"

// Lets the screen rotate as allowed on phones and tablets, and raises an event when it does. Not used so far.
class DeviceOrientationHandler : public StrictSingleton<DeviceOrientationHandler> {
 public:
  using OrientationPolicy = StandardModules::UI::Orientation::OrientationPolicy;
  using OrientationSupport = StandardModules::UI::Orientation::OrientationSupport;
  using SensorOrientation = StandardModules::UI::Orientation::SensorOrientation;
  using DisplayOrientation = StandardModules::UI::Orientation::DisplayOrientation;

  bool logOrientation = true;
  bool allowAnyLandscape = true, allowTabletPortrait = true;  // for tablets
  bool allowPhoneLandscape = true, allowPhonePortrait = true;
  bool SubscribeToSceneChange = false;  // checks at every scene change instead of once at the start
  // Both require SubscribeToSceneChange, and only affect the first scene in content/scenes.json
  bool LockVeriticalInPreloadOnAndroid = false;        // keeps that scene in portrait
  bool LockVeriticalInPreloadOnIOS = false;            // ignores display changes in that scene
  std::function<int()> OrientationPreferenceProvider;  // returns an OrientationPreference; null = Auto

  Event<SensorOrientation> OnDeviceOrientationChanged;
  Event<DisplayOrientation> OnScreenOrientationChanged;
  Event<bool> OnVerticalOrientationChanged;  // true = portrait
  Event<bool> OnVerticalOrientationWin;      // the same, for listeners that must be called after all others

  OrientationPolicy GetOrientationPolicy() const;  // throws if phones or tablets have no allowed orientation
  int GetPhoneBuildOrientationMask() const { return int(GetOrientationPolicy().PhoneBuildSupport()); }
  OrientationSupport ActiveSupport() const;
  bool AllowLandscape() const;
  SensorOrientation deviceOrientation() const;  // as the game is shown on the display
  bool isOrientationAllowed(SensorOrientation orientation) const;
  void CheckOrientation();           // raises the events if there is a new, allowed orientation
  void RefreshDisplayOrientation();  // also updates which ones are allowed; only for foldable displays
  bool IsLandscapeMode() const;
  static float GetStageDelay() { return stageDelay; }  // seconds; long until the display has been set up, then short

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
  bool IgnoresDisplayChanges() const;
  int Preference() const { return OrientationPreferenceProvider ? OrientationPreferenceProvider() : 0; }

  StandardModules::UI::Orientation::DisplayRotationSettings displayRotation;
  bool displayReady = false, previousManagedDisplay = false, isIpad = false, isVertical = false;
  StandardModules::UI::Orientation::DisplayContext previousDisplayContext{};
  SensorOrientation currentOrientation = SensorOrientation::Portrait;
  uint64_t activeScene = 0;  // its id; a new scene may get the address of the old one
  std::string activeSceneName;
  static inline bool destroyed = false;  // nothing reads it so far
  static inline float stageDelay = 1;
};
