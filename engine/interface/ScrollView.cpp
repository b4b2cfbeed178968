#include "engine/interface/ScrollView.h"

#include "engine/scene/App.h"

namespace engine {

REGISTER(ScrollView)

Box ScrollView::ContentBox() const {
  const Rect& inner = Inner();
  const vec2 low = vec2(inner.Position()) + inner.Low() * vec2(inner.Scale()) - GetRect().Low();
  return {low, low + inner.Extent() * vec2(inner.Scale())};
}

vec2 ScrollView::MaxOffset() const {
  if (!content) return vec2(0);
  const Box box = ContentBox();
  return glm::max(box.high - box.low - GetRect().Extent(), vec2(0));
}

vec2 ScrollView::Offset() const {
  if (!content) return vec2(0);
  const Box box = ContentBox();
  return {-box.low.x, box.high.y - GetRect().Extent().y};
}

void ScrollView::SetOffset(vec2 offset) {
  if (!content) return;
  Rect& inner = Inner();
  const Box box = ContentBox();
  const vec2 view = GetRect().Extent(), size = box.high - box.low, maxOffset = MaxOffset();
  if (!endless) offset = glm::clamp(offset, vec2(0), maxOffset);
  vec2 low(-offset.x, view.y - size.y + offset.y);
  for (const int axis : {0, 1})
    if (maxOffset[axis] <= 0 && !endless) low[axis] = (view[axis] - size[axis]) * inner.Pivot()[axis];
  const vec2 change = (low - box.low) * Axes();
  if (glm::length(change) > 1e-3f) inner.SetAt(inner.At() + change);
}

vec2 ScrollView::ScrollFraction() const {
  const vec2 maxOffset = MaxOffset(), offset = Offset();
  const vec2 fraction = offset / glm::max(maxOffset, vec2(1e-3f));
  return {maxOffset.x > 0 ? fraction.x : 0, maxOffset.y > 0 ? 1 - fraction.y : 0};
}

void ScrollView::SetScrollFraction(vec2 fraction) { SetOffset(vec2(fraction.x, 1 - fraction.y) * MaxOffset()); }

void ScrollView::Reveal(const Rect& item) {
  if (!content) return;
  if (onReveal) return onReveal(item);
  const Rect& inner = Inner();
  const vec2 size = item.Extent(), view = GetRect().Extent();
  // The space to leave on both sides of the item. If the view is too small for that, the item is centred. If the item
  // is larger than the view, its beginning is shown.
  const vec2 margin = glm::max(glm::min(glm::max(size * 0.75f, view * 0.25f), (view - size) * 0.5f), vec2(0));
  const vec2 low = vec2(inner.FromWorld(item.ToWorld(vec3(item.Low(), 0)))) - inner.Low();
  const vec2 before(low.x, inner.Extent().y - low.y - size.y);
  velocity = vec2(0);
  SetOffset(glm::clamp(Offset(), before + size + margin - view, before - margin));
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  held = true;
  velocity = dragged = vec2(0);
  onBeginDrag.Raise(event);
}

void ScrollView::OnDrag(const PointerEvent& event) {
  const vec2 before = Offset();
  SetOffset(before + event.moved * vec2(-1, 1));
  dragged += (Offset() - before) * vec2(-1, 1);
  onDrag.Raise(event);
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
  held = false;
  onEndDrag.Raise(event);
}

void ScrollView::OnWheel(float notches) {
  velocity = vec2(0);
  SetOffset(Offset() - vec2(horizontal && !vertical, vertical) * notches * notch);  // preferably vertically
  onWheel.Raise(notches);
}

void ScrollView::OnUpdate() {
  constexpr float minSpeed = 5;    // units per second
  constexpr float friction = 4;    // deceleration, per second
  constexpr float smoothing = 20;  // how quickly the velocity adapts to that of the finger, per second
  const float dt = Time::unscaledDelta;
  if (!content || dt <= 0) return;
  if (held) {
    velocity = glm::mix(velocity, dragged / dt, 1 - std::exp(-smoothing * dt));
    dragged = vec2(0);
    return;
  }
  if (glm::length(velocity) < minSpeed) return void(velocity = vec2(0));
  const vec2 before = Offset();
  SetOffset(before + velocity * dt * vec2(-1, 1));
  if (before == Offset()) velocity = vec2(0);  // it has reached its end
  velocity *= std::exp(-friction * dt);
}

void ScrollView::OnLateUpdate() {
  const vec4 now(Offset(), MaxOffset());
  if (now == lastRaised) return;
  lastRaised = now;
  onMoved.Raise();
}

void ScrollView::Settle() {
  static std::vector<ScrollView*> all;
  FindAll(all);
  for (ScrollView* view : all) view->SetOffset(view->Offset());
}

namespace {
const AtFrame settle(FramePhase::Layout, ScrollView::Settle, 20);  // after StackLayout has arranged the contents
}

}  // namespace engine
