#include "game/driving/progression/racepass/Tooltip_ObjectSnap.h"

REGISTER(Tooltip_ObjectSnap)
REGISTER(TooltipSpawner)

void Tooltip_ObjectSnap::TrackObject(Transform* target) {
  targetRect = target;
  object->SetActive(true);
  Follow();
}

// Stays inside its parent. Both rectangles are anchored at their centre.
void Tooltip_ObjectSnap::Follow() {
  if (targetRect) transform->SetWorldPosition(targetRect->WorldPosition());
  Rect* tip = Rect::Of(object);
  const Rect* area = Rect::Of(object->Parent());
  if (!tip || !area) return;
  const vec2 room = glm::max((area->Extent() - tip->Extent()) / 2.f, vec2(0));
  tip->SetAt(glm::clamp(tip->At(), -room, room));
}

void Tooltip_ObjectSnap::OnLateUpdate() {
  Follow();
  if (targetRect && Mask::Hide(*targetRect->object, vec2(targetRect->WorldPosition()))) CleanUp();
}

void Tooltip_ObjectSnap::CleanUp() {
  if (EnableScrollSnap)
    Destroy(object);
  else
    object->SetActive(false);
}
