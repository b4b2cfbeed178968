#include "game/shared/ui/components/CanvasSortingTempOverride.h"

REGISTER(StateNotifier)
REGISTER(CanvasSortingTempOverride)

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
