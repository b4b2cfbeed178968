#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayContextService.h"
#include "game/shared/device/display/OrientationUpdater.h"
#include "game/shared/device/display/ScreenOrientationSwitcher.h"
#include "game/shared/device/display/foldable/DuoDisplay.h"

REGISTER(Orientation_LocalScale)

using Display = StandardModules::UI::Orientation::DisplayContextService;

void Orientation_LocalScale::ApplyScale() {
  const bool upright = Screen::Size().y > Screen::Size().x;
  ApplyScale(ScreenOrientationSwitcher::Available() ? ScreenOrientationSwitcher::isVertical : upright);
}

void Orientation_LocalScale::ApplyScale(bool isVertical) {
  bool tabletLayout = _deviceType != StandardModules::DeviceInfo::DeviceType::Phone;
  if (Display::IsFoldable) {
    const ScreenOrientationSwitcher* switcher = ScreenOrientationSwitcher::IfAvailable();
    tabletLayout = switcher ? switcher->GetOrientationPolicy().UseTabletLayout(Display::Current,
                                                                               Display::UseExpandedLayout, isVertical)
                            : Display::UseExpandedLayout;
  }
  if (tabletScaleOnDuoOuter && DuoDisplay::IsOuter()) tabletLayout = true;
  transform->SetScale(OrientationUpdater::SelectAuthoredValue(
      isVertical, tabletLayout, phonePortraitScale, phoneLandscapeScale, tabletPortraitScale, tabletLandscapeScale));
}

void Orientation_LocalScale::OnCreate() { _deviceType = DeviceInfo::GetDeviceType(); }

void Orientation_LocalScale::OnEnable() {
  ScreenOrientationSwitcher::OnOrientationChange.Add(this, &Orientation_LocalScale::QueueScale);
  Display::Changed.Add(this, &Orientation_LocalScale::QueueScale);
  QueueScale();
}

void Orientation_LocalScale::OnDisable() {
  ScreenOrientationSwitcher::OnOrientationChange.Remove(this, &Orientation_LocalScale::QueueScale);
  Display::Changed.Remove(this, &Orientation_LocalScale::QueueScale);
}

// Applies several changes in a frame only once.
void Orientation_LocalScale::OnLateUpdate() {
  if (std::exchange(_refreshScale, false)) ApplyScale();
}
