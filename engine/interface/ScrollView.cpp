#include "engine/interface/ScrollView.h"

#include "engine/scene/App.h"

namespace engine {

REGISTER(ScrollView)

Box ScrollView::Lying() const {
  const Rect& inner = Inner();
  const vec2 low = vec2(inner.Position()) + inner.Low() * vec2(inner.Scale()) - GetRect().Low();
  return {low, low + inner.Extent() * vec2(inner.Scale())};
}

vec2 ScrollView::Room() const {
  if (!content) return vec2(0);
  const Box lying = Lying();
  return glm::max(lying.high - lying.low - GetRect().Extent(), vec2(0));
}

vec2 ScrollView::Offset() const {
  if (!content) return vec2(0);
  const Box lying = Lying();
  return {-lying.low.x, lying.high.y - GetRect().Extent().y};
}

void ScrollView::SetOffset(vec2 offset) {
  if (!content) return;
  Rect& inner = Inner();
  const Box lying = Lying();
  const vec2 view = GetRect().Extent(), size = lying.high - lying.low, room = Room();
  if (!endless) offset = glm::clamp(offset, vec2(0), room);
  vec2 low(-offset.x, view.y - size.y + offset.y);
  for (const int axis : {0, 1})
    if (room[axis] <= 0 && !endless) low[axis] = (view[axis] - size[axis]) * inner.Pivot()[axis];
  const vec2 by = (low - lying.low) * Axes();
  if (glm::length(by) > 1e-3f) inner.SetAt(inner.At() + by);
}

vec2 ScrollView::Share() const {
  const vec2 room = Room(), offset = Offset();
  const vec2 share = offset / glm::max(room, vec2(1e-3f));
  return {room.x > 0 ? share.x : 0, room.y > 0 ? 1 - share.y : 0};
}

void ScrollView::SetShare(vec2 share) { SetOffset(vec2(share.x, 1 - share.y) * Room()); }

void ScrollView::Reveal(const Rect& item) {
  if (!content) return;
  if (onReveal) return onReveal(item);
  const Rect& inner = Inner();
  const vec2 size = item.Extent(), view = GetRect().Extent();
  // Stays free on both sides of the item. Where the view is too small for that, the item lies in its middle.
  const vec2 margin = glm::max(glm::min(glm::max(size * 0.75f, view * 0.25f), (view - size) * 0.5f), vec2(0));
  const vec2 low = vec2(inner.FromWorld(item.ToWorld(vec3(item.Low(), 0)))) - inner.Low();
  const vec2 before(low.x, inner.Extent().y - low.y - size.y);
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
  SetOffset(Offset() - vec2(horizontal && !vertical, vertical) * notches * notch);
  onWheel.Raise(notches);
}

void ScrollView::OnUpdate() {
  constexpr float slowest = 5, friction = 4;  // units a second; how fast it slows down, a second
  constexpr float follow = 20;                // how fast the velocity takes up that of the finger, a second
  const float dt = Time::unscaledDelta;
  if (!content || dt <= 0) return;
  if (held) {
    velocity = glm::mix(velocity, std::exchange(dragged, vec2(0)) / dt, 1 - std::exp(-follow * dt));
    return;
  }
  if (glm::length(velocity) < slowest) return void(velocity = vec2(0));
  const vec2 before = Offset();
  SetOffset(before + velocity * dt * vec2(-1, 1));
  if (before == Offset()) velocity = vec2(0);  // it has met its end
  velocity *= std::exp(-friction * dt);
}

void ScrollView::OnLateUpdate() {
  const vec4 now(Offset(), Room());
  if (std::exchange(told, now) != now) onMoved.Raise();
}

void ScrollView::Settle() {
  static std::vector<ScrollView*> all;
  FindAll(all);
  for (ScrollView* view : all) view->SetOffset(view->Offset());
}

namespace {
const AtFrame settle(FramePhase::Layout, ScrollView::Settle, 20);  // once StackLayout has arranged what they hold
}

}  // namespace engine
