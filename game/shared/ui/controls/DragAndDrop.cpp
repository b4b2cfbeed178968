#include "game/shared/ui/controls/DragAndDrop.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "engine/platform/Input.h"

REGISTER(Draggable)
REGISTER(DropZone)
REGISTER(DropZoneCell)

void Draggable::OnStart() {
  if (object->Parent()) oldParent = object->Parent()->transform;
}

void Draggable::OnBeginDrag(const PointerEvent&) {
  if (ActiveDraggable) return;
  inZone = false;
  siblingIndex = object->SiblingIndex();
  OnBeginDragCallback(siblingIndex);
  ActiveDraggable = this;
  if (canvasGroup) canvasGroup->blocksPointer = false;  // so that the zone below gets the drop
  if (dragTransform) object->SetParent(dragTransform->object);
  beingDragged = true;
}

void Draggable::OnClick(const PointerEvent& event) { OnBeginDrag(event); }

void Draggable::OnDrag(const PointerEvent& event) {
  if (ActiveDraggable == this) Follow(event.position);
}

void Draggable::Follow(vec2 position) {
  if (const Canvas* canvas = object->GetInParents<Canvas>())
    transform->SetWorldPosition(vec3(canvas->FromPixels(position), 0));
}

void Draggable::OnUpdate() {
  if (!beingDragged) return;
  const vec2 pointer = Input::PointerPosition();
  Follow(pointer);
  const bool tappedEmptySpot = Input::PointerPressed(0) && !BelowPointer(pointer);
  if (tappedEmptySpot) OnEndDrag({.position = pointer});
}

void Draggable::OnEndDrag(const PointerEvent& event) {
  if (!ActiveDraggable) return;
  if (ActiveDraggable != this) return ActiveDraggable->OnEndDrag(event);  // picked up with a tap before this drag
  ActiveDraggable = nullptr;
  if (canvasGroup) canvasGroup->blocksPointer = true;
  beingDragged = false;
  OnEndDragCallback();
  if (!inZone) ResetParent();
}

// Ends the drag if the object is hidden. Otherwise OnEndDrag() would never run, and nothing else could be picked up.
void Draggable::OnDisable() {
  if (ActiveDraggable == this) OnEndDrag({});
}

void Draggable::AttachTo(Transform* parent) {
  object->SetParent(parent->object, false);
  transform->SetPosition(vec3(0));
}

void Draggable::ResetParent() {
  inZone = false;
  if (!oldParent) return;
  AttachTo(oldParent.Get());
  object->SetSiblingIndex(siblingIndex);
}

void Draggable::DroppedInZone(Transform* zone) {
  inZone = true;
  AttachTo(zone);
}

void DropZone::OnDrop(const PointerEvent& event) {
  Draggable* item = event.dragged ? event.dragged->Get<Draggable>() : nullptr;
  if (item && item == Draggable::ActiveDraggable) item->DroppedInZone(transform);
}
