#pragma once
#include "engine/interface/Pointer.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Something that the player can move, by dragging it or with two taps: the first picks it up, and a second one on an
// empty spot drops it. Only one can be moved at a time. If it is dropped outside a DropZone, it returns to its original
// parent, even from another zone.
class Draggable : public Component, public PointerTarget {
 public:
  Ref<Group> canvasGroup;
  Ref<Transform> dragTransform;     // its parent while it is being dragged; if this is null, its parent doesn't change
  Action<int> OnBeginDragCallback;  // gets the object's index among its siblings
  Action<> OnEndDragCallback;
  static inline Ref<Draggable> ActiveDraggable;

  void Initialize(Transform* newDragTransform) { dragTransform = newDragTransform; }
  void ResetParent();
  void Follow(vec2 position);  // in pixels
  void DroppedInZone(Transform* zone);

  bool TakesPress() const override { return true; }
  bool TakesDrag() const override { return true; }
  void OnClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(Draggable, Component, canvasGroup, dragTransform)

 private:
  void AttachTo(Transform* parent);

  Ref<Transform> oldParent;
  bool beingDragged = false, inZone = false;
  int siblingIndex = 0;
};

// Accepts what is dropped on it.
class DropZone : public Component, public PointerTarget {
 public:
  bool TakesDrop() const override { return true; }
  void OnDrop(const PointerEvent& event) override;
  MEMBERS(DropZone, Component)
};

// Marks a slot in a zone that has several.
class DropZoneCell : public Component {
 public:
  MEMBERS(DropZoneCell, Component)
};
