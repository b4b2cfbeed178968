#include "engine/interface/Layout.h"

#include "engine/interface/Text.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(LayoutHint)
REGISTER(StackLayout)
REGISTER(ScrollView)

void StackLayout::Arrange() {
  Rect& own = static_cast<Rect&>(*transform);
  struct Item {
    Rect* rect;
    float share;  // of the room that is left
  };
  static std::vector<Item> items;  // keeps its memory: this runs for every layout in every frame
  items.clear();
  float allShares = 0;
  for (const SceneObject* child : object->Children()) {
    Rect* rect = child->ActiveSelf() ? dynamic_cast<Rect*>(child->transform) : nullptr;
    const LayoutHint* hint = rect ? child->Get<LayoutHint>() : nullptr;
    if (!rect || (hint && hint->ignore)) continue;
    items.push_back({rect, hint ? hint->grow : 0});
    allShares += items.back().share;
  }
  const vec2 low(padding.x, padding.y), high(padding.z, padding.w);
  const auto place = [](Rect& rect, vec2 fromTopLeft, vec2 size) {
    rect.SetAnchorMin({0, 1});
    rect.SetAnchorMax({0, 1});
    rect.SetSize(size);
    rect.SetAt(vec2(fromTopLeft.x, -fromTopLeft.y) + size * (rect.Pivot() - vec2(0, 1)));
  };
  vec2 whole(0);
  if (way == Way::Grid) {
    const vec2 room = own.Extent() - low - high;
    const int columns = std::max(1, int((room.x + gap.x + 0.5f) / (cell.x + gap.x)));
    for (size_t i = 0; i < items.size(); ++i)
      place(*items[i].rect, vec2(padding.x, padding.w) + vec2(int(i) % columns, int(i) / columns) * (cell + gap), cell);
    const int rows = (int(items.size()) + columns - 1) / columns;
    whole = vec2(std::min(columns, int(items.size())), rows) * (cell + gap) - gap;
  } else {
    const int along = way == Way::Row ? 0 : 1, across = 1 - along;
    for (const Item& item : items) {
      if (item.share <= 0) whole[along] += item.rect->Size()[along];
      whole[across] = std::max(whole[across], item.rect->Size()[across]);
    }
    if (!items.empty()) whole[along] += gap[along] * float(items.size() - 1);
    const vec2 room = fit ? whole : own.Extent() - low - high;
    const float left = std::max(room[along] - whole[along], 0.f);
    if (allShares > 0) whole[along] = room[along];
    vec2 pen = vec2(padding.x, padding.w) + glm::max(room - whole, vec2(0)) * vec2(align.x, 1 - align.y) *
                                                (way == Way::Row ? vec2(1, 0) : vec2(0, 1));
    for (const Item& item : items) {
      vec2 size = item.rect->Size(), at = pen;
      if (item.share > 0) size[along] = left * item.share / allShares;
      if (stretch) size[across] = room[across];
      at[across] += (room[across] - size[across]) * (across ? 1 - align.y : align.x);
      place(*item.rect, at, size);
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

void ScrollView::Reveal(const Rect& item) {
  if (!content) return;
  const Rect& inner = static_cast<Rect&>(*content->transform);
  const vec2 size = item.Extent(), margin = size * 0.75f;
  const vec2 low = vec2(inner.FromWorld(item.ToWorld(vec3(item.Low(), 0)))) - inner.Low();
  const vec2 before(low.x, inner.Extent().y - low.y - size.y);
  SetOffset(glm::clamp(Offset(), before + size + margin - GetRect().Extent(), before - margin));
}

void ScrollView::OnDrag(const PointerEvent& event) {
  const vec2 by = event.moved * vec2(-1, 1);
  SetOffset(Offset() + by);
  speed = by / std::max(Time::unscaledDelta, 0.001f);
  dragged = true;
}
void ScrollView::OnScroll(float steps) { SetOffset(Offset() - vec2(horizontal && !vertical, vertical) * steps * 90.f); }

void ScrollView::OnUpdate() {
  if (!content || std::exchange(dragged, false) || glm::length(speed) < 5) return;
  SetOffset(Offset() + speed * Time::unscaledDelta);
  speed *= std::exp(-4 * Time::unscaledDelta);
}

namespace {

// Tells whose rectangle has another size than last time.
bool TellResized() {
  std::vector<Ref<Component>> resized;
  detail::EachComponent([&](const Type& type, const std::vector<Component*>& all) {
    if (type.handlers >> int(Handler::Resize) & 1)
      for (Component* c : all)
        if (const Rect* rect = c->Active() ? dynamic_cast<Rect*>(c->transform) : nullptr; rect && rect->Resized())
          resized.push_back(c);
    return true;
  });
  for (const auto& c : resized) static_cast<Rect*>(c->transform)->RememberSize();
  for (const auto& c : resized)
    if (c) Guard("OnResize of " + c->object->name, [&] { c->OnResize(); });
  return !resized.empty();
}

const AtFrame arrange(
    FramePhase::Layout,
    [] {
      StackLayout::ArrangeAll();
      if (TellResized()) StackLayout::ArrangeAll();
    },
    10);

}  // namespace

void StackLayout::ArrangeAll() {
  static std::vector<Text*> texts;
  static std::vector<StackLayout*> all;
  FindAll(texts);
  for (Text* text : texts)
    if (text->fitWidth || text->fitHeight) text->Fit();
  // Inner ones first, since outer ones may take their size; then outer ones, since inner ones may fill them.
  FindAll(all);
  for (auto layout = all.rbegin(); layout != all.rend(); ++layout) (*layout)->Arrange();
  for (StackLayout* layout : all)
    if (!layout->fit) layout->Arrange();
}
}  // namespace engine
