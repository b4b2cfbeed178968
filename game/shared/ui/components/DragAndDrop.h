#pragma once
#include "engine/interface/Pointer.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Something that the player carries to another place, by a drag or by two taps: one to take it, one beside all that
// answers to the pointer to let go. One is carried at a time. Let go outside a DropZone, it goes back to the parent
// that it had at first, also from another zone.
class Draggable : public Component, public PointerTarget {
 public:
  Ref<Group> canvasGroup;
  Ref<Transform> dragTransform;     // its parent while it is dragged; none: it keeps its own
  Action<int> OnBeginDragCallback;  // with its place among its neighbours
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
  void HangBelow(Transform* parent);

  Ref<Transform> oldParent;
  bool beingDragged = false, inZone = false;
  int siblingIndex = 0;
};

// Takes what is let go over it.
class DropZone : public Component, public PointerTarget {
 public:
  bool TakesDrop() const override { return true; }
  void OnDrop(const PointerEvent& event) override;
  MEMBERS(DropZone, Component)
};

// Marks one place of a zone that has several.
class DropZoneCell : public Component {
 public:
  MEMBERS(DropZoneCell, Component)
};
