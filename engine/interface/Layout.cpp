#include "engine/interface/Layout.h"

#include "engine/scene/App.h"

namespace engine {

REGISTER(StackLayout)
REGISTER(ScrollView)

void StackLayout::Arrange() {
  Rect& own = static_cast<Rect&>(*transform);
  std::vector<Rect*> items;
  for (const SceneObject* child : object->Children())
    if (Rect* rect = child->ActiveSelf() ? dynamic_cast<Rect*>(child->transform) : nullptr) items.push_back(rect);
  const vec2 low(padding.x, padding.y), high(padding.z, padding.w);
  const auto place = [](Rect& rect, vec2 fromTopLeft, vec2 size) {
    rect.SetAnchorMin({0, 1}), rect.SetAnchorMax({0, 1});
    rect.SetSize(size);
    rect.SetAt(vec2(fromTopLeft.x, -fromTopLeft.y) + size * (rect.Pivot() - vec2(0, 1)));
  };
  vec2 whole(0);
  if (way == Way::Grid) {
    const vec2 room = own.Extent() - low - high;
    const int columns = std::max(1, int((room.x + gap.x + 0.5f) / (cell.x + gap.x)));
    for (size_t i = 0; i < items.size(); ++i)
      place(*items[i], vec2(padding.x, padding.w) + vec2(int(i) % columns, int(i) / columns) * (cell + gap), cell);
    const int rows = (int(items.size()) + columns - 1) / columns;
    whole = vec2(std::min(columns, int(items.size())), rows) * (cell + gap) - gap;
  } else {
    const int along = way == Way::Row ? 0 : 1, across = 1 - along;
    for (const Rect* item : items) {
      whole[along] += item->Size()[along] + (whole[along] > 0 ? gap[along] : 0);
      whole[across] = std::max(whole[across], item->Size()[across]);
    }
    const vec2 room = (fit ? whole : own.Extent() - low - high);
    vec2 pen = vec2(padding.x, padding.w) + glm::max(room - whole, vec2(0)) * vec2(align.x, 1 - align.y) *
                                                (way == Way::Row ? vec2(1, 0) : vec2(0, 1));
    for (Rect* item : items) {
      vec2 size = item->Size(), at = pen;
      if (stretch) size[across] = room[across];
      at[across] += (room[across] - size[across]) * (across ? 1 - align.y : align.x);
      place(*item, at, size);
      pen[along] += size[along] + gap[along];
    }
  }
  if (fit) own.SetSize(whole + low + high);
}

vec2 ScrollView::Room() const {
  const Rect& inner = static_cast<Rect&>(*content->transform);
  return glm::max(inner.Extent() - GetRect().Extent(), vec2(0)) * vec2(horizontal, vertical);
}

vec2 ScrollView::Offset() const {
  return content ? static_cast<Rect&>(*content->transform).At() * vec2(-1, 1) : vec2(0);
}
void ScrollView::SetOffset(vec2 offset) {
  if (content) static_cast<Rect&>(*content->transform).SetAt(glm::clamp(offset, vec2(0), Room()) * vec2(-1, 1));
}

void ScrollView::OnDrag(const PointerEvent& event) {
  const vec2 by = event.moved * vec2(-1, 1);
  SetOffset(Offset() + by);
  speed = by / std::max(Time::unscaledDelta, 0.001f), dragged = true;
}
void ScrollView::OnScroll(float steps) { SetOffset(Offset() - vec2(horizontal && !vertical, vertical) * steps * 90.f); }

void ScrollView::OnUpdate() {
  if (!content || std::exchange(dragged, false) || glm::length(speed) < 5) return;
  SetOffset(Offset() + speed * Time::unscaledDelta);
  speed *= std::exp(-4 * Time::unscaledDelta);
}

namespace {

// Inner ones first, since outer ones may take their size.
const AtFrame arrange(
    FramePhase::Layout,
    [] {
      std::vector<StackLayout*> all = FindAll<StackLayout>();
      for (auto layout = all.rbegin(); layout != all.rend(); ++layout) (*layout)->Arrange();
    },
    10);

}  // namespace
}  // namespace engine
