#include "game/shared/ui/components/SmallComponents.h"

#include "engine/platform/Screen.h"

REGISTER(ScreenBackdrop)
REGISTER(Touchable)
REGISTER(StateNotifier)
REGISTER(CanvasSortingTempOverride)
REGISTER(Clickable)

namespace StandardModules::UI {

REGISTER(QvToggle)

void QvToggle::OnCreate() {
  _toggle = Get<Toggle>();
  if (_toggle) _toggle->onChanged.Add(this, &QvToggle::OnChanged);
}

void QvToggle::OnChanged(bool on) {
  if (!toggleEnabled) return;
  Log("Calling Toggle{} callbacks for {}", on ? "On" : "Off", object->name);
  const Operations& callbacks = on ? onToggledOn : onToggledOff;
  callbacks();
}

}  // namespace StandardModules::UI

void ScreenBackdrop::FitToScreen() {
  const Rect* parent = Rect::Of(object->Parent());
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  const vec2 screen = Screen::Size();
  if (!parent || !canvas || screen.x < 1 || screen.y < 1) return;
  const auto inParent = [&](vec2 pixel) { return vec2(parent->FromWorld(vec3(canvas->FromPixels(pixel), 0))); };
  const vec2 low = inParent(vec2(-EdgeBleedPixels)), high = inParent(screen + EdgeBleedPixels);
  Rect& rect = static_cast<Rect&>(*transform);
  rect.SetAnchorMin({0, 0});
  rect.SetAnchorMax({0, 0});
  rect.SetPivot({0, 0});
  rect.SetScale(vec3(1));
  rect.SetRotation(quat(1, 0, 0, 0));
  rect.SetSize(high - low);
  rect.SetAt(low - parent->Low());
}

void StateNotifier::OnEnable() {
  if (!std::exchange(wasActive, true)) OnStateChanged.Raise();
}
void StateNotifier::OnDisable() {
  if (std::exchange(wasActive, false)) OnStateChanged.Raise();
}

bool CanvasSortingTempOverride::FindCanvas() {
  if (canvas) return true;
  canvas = Get<Canvas>();
  if (!canvas) return false;
  originalSortingOrder = canvas->layer;
  originalOwnOrder = canvas->ownOrder;
  return true;
}

void CanvasSortingTempOverride::OnStart() {
  if (FindCanvas()) return UpdateSortingOrder();
  LogError("CanvasSortingTempOverride requires a Canvas component!");
  SetEnabled(false);
}

void CanvasSortingTempOverride::OnEnable() {
  for (const auto& tracked : trackedObjects)
    if (tracked)
      tracked->GetOrAdd<StateNotifier>()->OnStateChanged.Add(this, &CanvasSortingTempOverride::UpdateSortingOrder);
}

void CanvasSortingTempOverride::OnDisable() {
  for (const auto& tracked : trackedObjects)
    if (StateNotifier* notifier = tracked ? tracked->Get<StateNotifier>() : nullptr) Destroy(notifier);
  if (canvas) SetRaised(false);
  SetTempObjectsState(false);
}

void CanvasSortingTempOverride::UpdateSortingOrder() {
  if (!FindCanvas())
    return LogWarning("CanvasSortingTempOverride.UpdateSortingOrder called but no Canvas component found!");
  const bool shown =
      std::any_of(trackedObjects.begin(), trackedObjects.end(), [](const auto& o) { return o && o->Active(); });
  SetRaised(shown);
  SetTempObjectsState(shown);
}

void CanvasSortingTempOverride::SetRaised(bool raised) {
  canvas->ownOrder = raised || originalOwnOrder;
  canvas->layer = raised ? OVERRIDE_SORTING_ORDER : originalSortingOrder;
}

void CanvasSortingTempOverride::SetTempObjectsState(bool active) {
  for (const auto& temporary : tempObjects)
    if (temporary) temporary->SetActive(active);
}
