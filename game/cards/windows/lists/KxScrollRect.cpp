#include "game/cards/windows/lists/KxScrollRect.h"

#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

REGISTER(KxScrollRect)

bool KxScrollRect::HasOuter() const { return outerScrollRect && outerScrollSnapBehaviour; }

// The pages only get the part of a drag that runs in their direction.
PointerEvent KxScrollRect::AlongOuter(const PointerEvent& event) const {
  PointerEvent along = event;
  along.moved *= outerScrollSnapBehaviour->IsHorizontal() ? vec2(1, 0) : vec2(0, 1);
  return along;
}

void KxScrollRect::OnBeginDrag(const PointerEvent& event) {
  if (IsDisabled()) return;
  dragDistance = 0;
  draggingSide = false;
  if (HasOuter()) {
    const vec2 dragged = glm::abs(event.position - event.start);
    draggingSide = outerScrollSnapBehaviour->IsHorizontal() ? dragged.x > dragged.y : dragged.y > dragged.x;
  }
  if (draggingSide) return outerScrollRect->OnBeginDrag(AlongOuter(event));
  ScrollView::OnBeginDrag(event);
}

void KxScrollRect::OnDrag(const PointerEvent& event) {
  if (IsDisabled()) return;
  dragDistance += horizontal ? event.moved.x : event.moved.y;
  if (std::abs(dragDistance) < minimumDragDistance) return;
  if (draggingSide && HasOuter()) return outerScrollRect->OnDrag(AlongOuter(event));
  ScrollView::OnDrag(event);
}

void KxScrollRect::OnEndDrag(const PointerEvent& event) {
  if (IsDisabled()) return;
  dragDistance = 0;
  const bool turnedPages = std::exchange(draggingSide, false);
  if (turnedPages && HasOuter()) return outerScrollRect->OnEndDrag(AlongOuter(event));
  ScrollView::OnEndDrag(event);
}
