#include "game/shared/device/display/DeviceOrientationHandler.h"

#include "engine/base/Format.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayContextService.h"
#include "game/shared/device/display/DisplayDiagnostics.h"

REGISTER(DeviceOrientationHandler)

using namespace StandardModules::UI::Orientation;
using enum SensorOrientation;

namespace {

bool IsPortrait(SensorOrientation orientation) { return orientation == Portrait || orientation == PortraitUpsideDown; }

bool WiderThanTall() { return Screen::Size().x > Screen::Size().y; }

bool InFirstScene(const Scene* scene) { return scene && scene->Index() == 0; }

}  // namespace

OrientationPolicy DeviceOrientationHandler::GetOrientationPolicy() const {
  return {OrientationPolicy::Support(allowPhonePortrait, allowPhonePortrait, allowPhoneLandscape),
          OrientationPolicy::Support(allowTabletPortrait, allowTabletPortrait, allowAnyLandscape)};
}

OrientationSupport DeviceOrientationHandler::ActiveSupport() const {
  return GetOrientationPolicy().Resolve(DisplayContextService::Current);
}

bool DeviceOrientationHandler::AllowLandscape() const {
  if (DisplayContextService::ManagesCurrentDisplay()) return Has(ActiveSupport(), OrientationSupport::Landscape);
  return (allowAnyLandscape && DeviceInfo::IsDeviceTablet()) || (allowPhoneLandscape && DeviceInfo::IsDevicePhone());
}

SensorOrientation DeviceOrientationHandler::deviceOrientation() const {
  if (!DisplayContextService::ManagesCurrentDisplay()) {
    if (!WiderThanTall()) return Portrait;
    return HeldOrientation() == LandscapeLeft ? LandscapeLeft : LandscapeRight;
  }
  const DisplayOrientation shown = DisplayContextService::InterfaceOrientation;
  if (OrientationPolicy::SelectPortrait(ActiveSupport(), Screen::Size().x, Screen::Size().y, Preference()))
    return shown == DisplayOrientation::PortraitUpsideDown ? PortraitUpsideDown : Portrait;
  return shown == DisplayOrientation::LandscapeRight ? LandscapeRight : LandscapeLeft;
}

bool DeviceOrientationHandler::isOrientationAllowed(SensorOrientation orientation) const {
  const Screen::Permissions allowed = Screen::Allowed();
  switch (orientation) {
    case Portrait:
      return allowed.portrait;
    case PortraitUpsideDown:
      return allowed.portraitUpsideDown;
    case LandscapeLeft:
      return AllowLandscape() && allowed.landscapeLeft;
    case LandscapeRight:
      return AllowLandscape() && allowed.landscapeRight;
    case Unknown:
    case FaceUp:
    case FaceDown:
      return false;
  }
}

bool DeviceOrientationHandler::IsLandscapeMode() const { return !IsPortrait(deviceOrientation()); }

void DeviceOrientationHandler::InitAutoRotateSettings() {
  if (DisplayContextService::ManagesCurrentDisplay()) return displayRotation.Apply(ActiveSupport(), Preference());
  displayRotation.Invalidate();
  const bool landscape = AllowLandscape(), portrait = isIpad ? allowTabletPortrait : allowPhonePortrait;
  Screen::Allow({portrait, portrait, landscape, landscape});
  const bool canRotate =
      (landscape && portrait) || (allowAnyLandscape && isIpad) || (allowPhoneLandscape && DeviceInfo::IsDevicePhone());
  if (canRotate) return Screen::RequestOrientation(DisplayOrientation::AutoRotation);
  Screen::RequestOrientation(landscape ? DisplayOrientation::LandscapeLeft : DisplayOrientation::Portrait);
}

void DeviceOrientationHandler::FirstTimeSetUp() {
  const SensorOrientation detected = deviceOrientation();
  const bool allowed = isOrientationAllowed(detected);
  if (logOrientation) {
    LogWarning("Orientation: First time setup");
    LogWarning("Orientation: Device orientation is {}", NameOf(detected));
    LogWarning("Orientation: Is it allowed? {}", allowed ? "True" : "False");
  }
  ApplyOrientation(allowed ? detected : Portrait);
}

void DeviceOrientationHandler::CheckOrientation() {
  const SensorOrientation detected = deviceOrientation();
  if (isOrientationAllowed(detected)) {
    if (detected != currentOrientation) ApplyOrientation(detected);
  } else if (DisplayContextService::ManagesCurrentDisplay() && DisplayDiagnostics::Enabled())
    DisplayDiagnostics::Log("handler.rejected",
                            Format("candidate={0} activeSupport={1}", detected, Names(ActiveSupport())));
}

void DeviceOrientationHandler::ApplyOrientation(SensorOrientation orientation) {
  const SensorOrientation previous = std::exchange(currentOrientation, orientation);
  if (DisplayContextService::ManagesCurrentDisplay() && DisplayDiagnostics::Enabled()) {
    const OrientationPolicy policy = GetOrientationPolicy();
    DisplayDiagnostics::Log("handler.interpreted",
                            Format("previous={0} interpreted={1} ", previous, orientation) +
                                Format("phonePolicy={0} tabletPolicy={1} ", Names(policy.Phone), Names(policy.Tablet)) +
                                Format("activeSupport={0} preference={1}", Names(ActiveSupport()), Preference()));
  }
  isVertical = IsPortrait(orientation);
  OnDeviceOrientationChanged(orientation);
  OnScreenOrientationChanged(DisplayOrientation(int(orientation)));
  if (logOrientation)
    LogWarning("Orientation: Apply orientation {} is vert? {}", NameOf(orientation), isVertical ? "True" : "False");
  OnVerticalOrientationChanged(isVertical);
  if (OnVerticalOrientationWin.Empty()) return;
  Log("Orientation: whoever waits for the last word hears it");
  OnVerticalOrientationWin(isVertical);
}

void DeviceOrientationHandler::OnCreate() {
  StrictSingleton::OnCreate();
  if (!Enabled()) return;  // there is another instance
  DisplayContextService::Changed.Add(this, &DeviceOrientationHandler::OnDisplayChanged);
  Screen::changed.Add(this, &DeviceOrientationHandler::OnScreenChanged);
  if (const Scene* scene = Scene::Active()) {
    activeScene = scene->Id();
    activeSceneName = scene->name;
  }
}

void DeviceOrientationHandler::OnStart() {
  StrictSingleton::OnStart();
  destroyed = false;
  isIpad = DeviceInfo::IsDeviceTablet();
  if (!SubscribeToSceneChange) {
    InitAutoRotateSettings();
    FirstTimeSetUp();
  }
  previousDisplayContext = DisplayContextService::Current;
  previousManagedDisplay = DisplayContextService::ManagesCurrentDisplay();
  displayReady = true;
  stageDelay = 0.05f;
}

void DeviceOrientationHandler::OnUpdate() {
  const Scene* scene = Scene::Active();
  if (!scene || scene->Id() == activeScene) return;
  activeScene = scene->Id();
  const std::string before = std::exchange(activeSceneName, scene->name);
  if (SubscribeToSceneChange) OnActiveSceneChanged(before, *scene);
}

void DeviceOrientationHandler::OnDestroy() {
  if (IfAvailable() == this) destroyed = true;
}

void DeviceOrientationHandler::OnActiveSceneChanged(const std::string& before, const Scene& now) {
  Log("Scene change! old: {}, new: {}", before, now.name);
  if (LockVeriticalInPreloadOnAndroid && InFirstScene(&now)) {
    displayRotation.Invalidate();
    Screen::Allow({.landscapeLeft = false, .landscapeRight = false});
    Screen::RequestOrientation(DisplayOrientation::Portrait);
  } else
    InitAutoRotateSettings();
  FirstTimeSetUp();
}

bool DeviceOrientationHandler::IgnoresDisplayChanges() const {
  return SubscribeToSceneChange && LockVeriticalInPreloadOnIOS && InFirstScene(Scene::Active());
}

void DeviceOrientationHandler::OnDisplayChanged() {
  if (!displayReady) return;
  const DisplayContext context = DisplayContextService::Current;
  const bool managed = DisplayContextService::ManagesCurrentDisplay();
  const bool contextChanged = std::exchange(previousDisplayContext, context) != context;
  const bool wasManaged = std::exchange(previousManagedDisplay, managed);
  if ((!managed && !wasManaged) || IgnoresDisplayChanges()) return;
  if (contextChanged || managed != wasManaged) InitAutoRotateSettings();
  CheckOrientation();
}

void DeviceOrientationHandler::RefreshDisplayOrientation() {
  if (!displayReady || !DisplayContextService::ManagesCurrentDisplay() || IgnoresDisplayChanges()) return;
  InitAutoRotateSettings();
  CheckOrientation();
}

void DeviceOrientationHandler::OnScreenChanged() {
  const bool canRotate = isIpad || allowPhoneLandscape || DisplayContextService::ManagesCurrentDisplay();
  if (displayReady && canRotate) CheckOrientation();
}
