#include "game/shared/device/display/DisplayContextService.h"

#include "engine/base/Format.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayDiagnostics.h"

namespace StandardModules::UI::Orientation {

REGISTER(DisplayContextService)

// The values of the service that belong together. Refresh() and ResetStatics() name each of them, too.
struct DisplayContextService::Facts {
  DisplayContext context = DisplayContext::Phone;
  bool foldable = false, expanded = false;
  DisplayOrientation orientation = DisplayOrientation::Unknown;
  vec2 viewSize{0};
  bool operator==(const Facts&) const = default;
};

DisplayContextService::Facts DisplayContextService::Read() {
  const bool tablet = ::DeviceInfo::IsDeviceTablet();
  if (!foldable) return {.context = tablet ? DisplayContext::Tablet : DisplayContext::Phone, .expanded = tablet};
  return {.context = foldable->inner ? DisplayContext::FoldableInner : DisplayContext::Phone,
          .foldable = true,
          .expanded = foldable->expanded,
          .orientation = foldable->orientation,
          .viewSize = foldable->viewSize};
}

// A screen without a size tells nothing, so the known values stay.
void DisplayContextService::Refresh() {
  const ivec2 size = Screen::Size();
  if (size.x < 1 || size.y < 1) return;
  const ScreenArea safe = Screen::SafeArea();
  const Facts known{.context = Current,
                    .foldable = IsFoldable,
                    .expanded = UseExpandedLayout,
                    .orientation = InterfaceOrientation,
                    .viewSize = NativeViewSize};
  const Facts now = Read();
  const bool changed = !initialized || known != now || size != lastSize || safe != lastSafeArea;

  Current = now.context;
  IsFoldable = now.foldable;
  UseExpandedLayout = now.expanded;
  InterfaceOrientation = now.orientation;
  NativeViewSize = now.viewSize;
  lastSize = size;
  lastSafeArea = safe;
  initialized = true;
  if (changed) Changed.Raise();
  DisplayDiagnostics::Observe(changed);
}

void DisplayContextService::OnFocus(bool focused) {
  if (IsFoldable) DisplayDiagnostics::Log("focus", Format("focused={0}", focused));
}
void DisplayContextService::OnPause(bool paused) {
  if (IsFoldable) DisplayDiagnostics::Log("pause", Format("paused={0}", paused));
}

void DisplayContextService::EnsureInstance() {
  if (instance) return;
  SceneObject* object = new SceneObject("DisplayContextService");
  object->KeepAcrossScenes();
  instance = object->Add<DisplayContextService>();
  instance->Refresh();
}

void DisplayContextService::ResetStatics() {
  instance = nullptr;
  Changed.Clear();
  Current = DisplayContext::Phone;
  IsFoldable = UseExpandedLayout = false;
  InterfaceOrientation = DisplayOrientation::Unknown;
  NativeViewSize = vec2(0);
}

namespace {

const AtStartup forgetDisplay(Wave::Earliest, [] {
  DisplayContextService::ResetStatics();
  DisplayDiagnostics::Reset();
});
const AtStartup watchDisplay(Wave::BeforeFirstScene, DisplayContextService::EnsureInstance);

}  // namespace
}  // namespace StandardModules::UI::Orientation
