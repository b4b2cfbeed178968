#include "game/shared/device/display/DisplayContextService.h"

#include "engine/base/Format.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayDiagnostics.h"

namespace StandardModules::UI::Orientation {

REGISTER(DisplayContextService)

// A snapshot of the values that the service publishes.
struct DisplayContextService::Facts {
  DisplayContext context = DisplayContext::Phone;
  bool foldable = false, expanded = false;
  DisplayOrientation orientation = DisplayOrientation::Unknown;
  vec2 viewSize{0};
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

// Returns whether any value has changed.
bool DisplayContextService::Publish(const Facts& facts) {
  const auto& [context, foldable, expanded, orientation, viewSize] = facts;
  const auto now = std::tie(context, foldable, expanded, orientation, viewSize);
  auto published = std::tie(Current, IsFoldable, UseExpandedLayout, InterfaceOrientation, NativeViewSize);
  const bool changed = published != now;
  published = now;
  return changed;
}

// Keeps the last values while the screen has no size.
void DisplayContextService::Refresh() {
  const ivec2 size = Screen::Size();
  if (size.x < 1 || size.y < 1) return;
  const ScreenArea safe = Screen::SafeArea();
  const bool factsChanged = Publish(Read());
  const bool changed = factsChanged || size != lastSize || safe != lastSafeArea;
  lastSize = size;
  lastSafeArea = safe;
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
  Publish({});
}

namespace {

const AtStartup resetDisplay(StartupPhase::Earliest, [] {
  DisplayContextService::ResetStatics();
  DisplayDiagnostics::Reset();
});
const AtStartup watchDisplay(StartupPhase::BeforeFirstScene, DisplayContextService::EnsureInstance);

}  // namespace
}  // namespace StandardModules::UI::Orientation
