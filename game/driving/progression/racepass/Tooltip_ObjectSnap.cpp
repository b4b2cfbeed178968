#include "game/driving/progression/racepass/Tooltip_ObjectSnap.h"

REGISTER(Tooltip_ObjectSnap)
REGISTER(TooltipSpawner)

void Tooltip_ObjectSnap::TrackObject(Transform* target) {
  targetRect = target;
  object->SetActive(true);
  Follow();
}

void Tooltip_ObjectSnap::Follow() {
  if (targetRect) transform->SetWorldPosition(targetRect->WorldPosition());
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
