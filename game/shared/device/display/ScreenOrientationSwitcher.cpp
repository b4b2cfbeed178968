#include "game/shared/device/display/ScreenOrientationSwitcher.h"

#include "engine/base/Format.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayContextService.h"
#include "game/shared/device/display/DisplayDiagnostics.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ScreenOrientationSwitcher)

using namespace StandardModules::UI::Orientation;
using StandardModules::DeviceInfo::DeviceType;

int ScreenOrientationSwitcher::currentOrientationSettings() {
  const ScreenOrientationSwitcher* switcher = IfAvailable();
  return switcher && switcher->controlsOrientation ? QvPrefs::GetInt(KEY_ORIENTATION) : Auto;
}

void ScreenOrientationSwitcher::SetCurrentOrientationSettings(int preference) {
  const ScreenOrientationSwitcher* switcher = IfAvailable();
  if (switcher && switcher->controlsOrientation) QvPrefs::SetInt(KEY_ORIENTATION, preference);
}

DeviceType ScreenOrientationSwitcher::deviceType() const { return DeviceInfo::GetDeviceType(); }

// These two are used for all displays that aren't foldable.
bool ScreenOrientationSwitcher::LegacyAllowLandscape() const {
  return deviceType() == DeviceType::Phone ? allowPhoneLandscape : allowTabletLandscape;
}
bool ScreenOrientationSwitcher::LegacyAllowPortrait() const {
  return !landscapeLocked && (deviceType() == DeviceType::Phone ? allowPhonePortrait : allowTabletPortrait);
}

bool ScreenOrientationSwitcher::allowLandscape() const {
  if (!DisplayContextService::ManagesCurrentDisplay()) return LegacyAllowLandscape();
  return Has(ActiveSupport(), OrientationSupport::Landscape);
}
bool ScreenOrientationSwitcher::allowPortrait() const {
  if (!DisplayContextService::ManagesCurrentDisplay()) return LegacyAllowPortrait();
  return OrientationPolicy::HasPortrait(ActiveSupport());
}

// Phones are never used upside down.
OrientationPolicy ScreenOrientationSwitcher::GetOrientationPolicy() const {
  return {OrientationPolicy::Support(allowPhonePortrait, false, allowPhoneLandscape),
          OrientationPolicy::Support(allowTabletPortrait, allowTabletPortrait, allowTabletLandscape)};
}

OrientationSupport ScreenOrientationSwitcher::ActiveSupport() const {
  return landscapeLocked ? OrientationSupport::Landscape
                         : GetOrientationPolicy().Resolve(DisplayContextService::Current);
}

void ScreenOrientationSwitcher::LockLandscape(bool on) {
  if (landscapeLocked == on) return;
  landscapeLocked = on;
  InitAutoRotateSettings();
}

void ScreenOrientationSwitcher::InitAutoRotateSettings() {
  if (!controlsOrientation) return;
  if (DisplayContextService::ManagesCurrentDisplay())
    return displayRotation.Apply(ActiveSupport(), currentOrientationSettings());
  displayRotation.Invalidate();
  const bool landscape = allowLandscape(), portrait = allowPortrait();
  Screen::Allow({portrait, portrait && deviceType() != DeviceType::Phone, landscape, landscape});
  if (landscape && portrait) return SetOrientation(DisplayOrientation::AutoRotation);
  if (landscape) return SetOrientation(DisplayOrientation::LandscapeLeft);
  if (portrait) return SetOrientation(DisplayOrientation::Portrait);
  LogError("no orientations are enabled in ScreenOrientationSwitcher");
}

bool ScreenOrientationSwitcher::ShouldBeVertical() const {
  const ivec2 size = Screen::Size();
  const int preference = currentOrientationSettings();
  if (DisplayContextService::ManagesCurrentDisplay())
    return OrientationPolicy::SelectPortrait(ActiveSupport(), size.x, size.y, preference);
  if (preference != Auto) return preference == PreferPortrait;
  return (size.y > size.x && allowPortrait()) || !allowLandscape();
}

void ScreenOrientationSwitcher::Evaluate() {
  const bool vertical = ShouldBeVertical();
  if (vertical == isVertical) return;
  isVertical = vertical;
  if (DisplayContextService::ManagesCurrentDisplay() && DisplayDiagnostics::Enabled()) {
    const OrientationPolicy policy = GetOrientationPolicy();
    DisplayDiagnostics::Log(
        "switcher.interpreted",
        Format("previousPortrait={0} portrait={1} ", !vertical, vertical) +
            Format("phonePolicy={0} tabletPolicy={1} ", Names(policy.Phone), Names(policy.Tablet)) +
            Format("activeSupport={0} preference={1}", Names(ActiveSupport()), currentOrientationSettings()));
  }
  PreOrientationChange(vertical);
  OnOrientationChange(vertical);
  PostOrientationChange(vertical);
}

void ScreenOrientationSwitcher::OnStart() {
  StrictSingleton::OnStart();
  InitAutoRotateSettings();
  DisplayContextService::Changed.Add(this, &ScreenOrientationSwitcher::OnDisplayChanged);
  Screen::changed.Add(this, &ScreenOrientationSwitcher::Evaluate);
  Evaluate();
  if (controlsOrientation && !DisplayContextService::ManagesCurrentDisplay()) {
    // The player's preference only rotates the screen here, and LockLandscape() overrides it until the next start. No
    // screen offers the choice so far.
    DisplayOrientation wanted = DisplayOrientation::LandscapeLeft;
    if (currentOrientationSettings() == Auto) wanted = DisplayOrientation::AutoRotation;
    if (currentOrientationSettings() == PreferPortrait) wanted = DisplayOrientation::Portrait;
    SetOrientation(wanted);
  }
  OnOrientationChange(isVertical);  // Evaluate() raises nothing if nothing has changed, but layouts need a first event
}

void ScreenOrientationSwitcher::OnDisplayChanged() {
  if (!DisplayContextService::ManagesCurrentDisplay()) return;
  InitAutoRotateSettings();
  Evaluate();
}
