#include "engine/interface/Layout.h"

#include "engine/interface/Text.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(LayoutHint)
REGISTER(StackLayout)

struct StackLayout::Item {
  Rect* rect;
  vec2 size, least;  // `least`: how far it may shrink
  float grow;

  void Place(vec2 fromTopLeft) const {
    rect->SetAnchorMin({0, 1});
    rect->SetAnchorMax({0, 1});
    rect->SetSize(size);
    rect->SetAt(vec2(fromTopLeft.x, -fromTopLeft.y) + size * (rect->Pivot() - vec2(0, 1)));
  }
};

std::vector<StackLayout::Item>& StackLayout::Items() const {
  // Reuses its memory, since this runs for every layout in every frame. The next call replaces the items.
  static std::vector<Item> items;
  items.clear();
  for (const SceneObject* child : object->Children()) {
    Rect* rect = child->ActiveSelf() ? Rect::Of(child) : nullptr;
    const LayoutHint* hint = rect ? child->Get<LayoutHint>() : nullptr;
    if (!rect || (hint && hint->ignore)) continue;
    Item item{rect, rect->Size(), rect->Size(), 0};
    if (hint) {
      item.grow = hint->grow;
      for (const int axis : {0, 1}) {
        const float least = hint->least[axis], preferred = hint->preferred[axis];
        // In the direction in which a child grows, it starts from its preferred size or 0, not from its own size.
        const bool growsAlong = hint->grow > 0 && axis == (way == Way::Row ? 0 : 1);
        if (preferred >= 0 || growsAlong) item.size[axis] = std::max(preferred, 0.f);
        item.size[axis] = std::max(item.size[axis], least);
        item.least[axis] = preferred >= 0 && least >= 0 ? least : item.size[axis];
      }
    }
    items.push_back(item);
  }
  return items;
}

vec2 StackLayout::InnerSize() const {
  return static_cast<Rect&>(*transform).Extent() - vec2(padding.x + padding.z, padding.y + padding.w);
}

vec2 StackLayout::ArrangeGrid(const std::vector<Item>& items) const {
  const int count = int(items.size()), along = downFirst ? 1 : 0;
  // A cell still fits if half a unit is missing.
  const int cellsPerLine = std::max(1, int((InnerSize()[along] + gap[along] + 0.5f) / (cell[along] + gap[along])));
  for (int i = 0; i < count; ++i) {
    Item item = items[i];
    item.size = cell;
    vec2 position(i % cellsPerLine, i / cellsPerLine);
    if (downFirst) std::swap(position.x, position.y);
    item.Place(vec2(padding.x, padding.w) + position * (cell + gap));
  }
  vec2 cells(std::min(cellsPerLine, count), (count + cellsPerLine - 1) / cellsPerLine);
  if (downFirst) std::swap(cells.x, cells.y);
  return cells * (cell + gap) - gap;
}

vec2 StackLayout::ArrangeLine(std::vector<Item>& items) const {
  const int along = way == Way::Row ? 0 : 1, across = 1 - along;
  vec2 total(0);
  float grow = 0, canShrink = 0;
  for (const Item& item : items) {
    total[along] += item.size[along] + (&item == &items.front() ? 0 : gap[along]);
    total[across] = std::max(total[across], item.size[across]);
    canShrink += item.size[along] - item.least[along];
    grow += item.grow;
  }

  // Remaining space goes to children that grow. Missing space is taken from children that can shrink.
  const vec2 room = fit ? total : InnerSize();
  const float remaining = room[along] - total[along];
  const float added = grow > 0 && remaining > 0 ? remaining : 0;
  const float shrinkFraction = canShrink > 0 ? Clamp01(-remaining / canShrink) : 0;
  for (Item& item : items) {
    if (grow > 0) item.size[along] += added * item.grow / grow;
    item.size[along] -= shrinkFraction * (item.size[along] - item.least[along]);
    if (stretch) item.size[across] = room[across];
  }
  total[along] += added - shrinkFraction * canShrink;

  vec2 pen(padding.x, padding.w);
  const vec2 start = align * vec2(1, -1) + vec2(0, 1);  // fractions of the free space, at the left and the top
  pen[along] += std::max(room[along] - total[along], 0.f) * start[along];
  for (const Item& item : items) {
    vec2 position = pen;
    position[across] += (room[across] - item.size[across]) * start[across];
    item.Place(position);
    pen[along] += item.size[along] + gap[along];
  }
  return total;
}

void StackLayout::Arrange() {
  std::vector<Item>& items = Items();
  const vec2 total = way == Way::Grid ? ArrangeGrid(items) : ArrangeLine(items);
  if (fit) static_cast<Rect&>(*transform).SetSize(total + vec2(padding.x + padding.z, padding.y + padding.w));
}

namespace {

// Calls OnResize() where a rectangle has a new size. Returns whether there was any.
bool NotifyResized() {
  static detail::Lists listeners(Handler::Resize);
  std::vector<Ref<Component>> resized;
  for (const std::vector<Component*>* all : listeners.Now())
    for (Component* c : *all) {
      const Rect* rect = c->Active() ? dynamic_cast<Rect*>(c->transform) : nullptr;
      if (rect && rect->Resized()) resized.push_back(c);
    }
  for (const auto& c : resized) static_cast<Rect*>(c->transform)->RememberSize();  // components may share a Rect
  for (const auto& c : resized)
    if (c) Guard("OnResize of " + c->object->name, [&] { c->OnResize(); });
  return !resized.empty();
}

const AtFrame arrange(
    FramePhase::Layout,
    [] {
      StackLayout::ArrangeAll();
      if (NotifyResized()) StackLayout::ArrangeAll();
    },
    10);  // after Canvas::LayOut(), which sets the sizes of canvases

}  // namespace

void StackLayout::ArrangeAll() {
  static std::vector<Text*> texts;
  static std::vector<StackLayout*> all;
  FindAll(texts);
  for (Text* text : texts)
    if (text->fitWidth || text->fitHeight) text->Fit();
  // First from the inside out, since outer layouts may adapt to the size of inner ones, which were created last. Then
  // from the outside in, since inner ones may fill outer ones.
  FindAll(all);
  std::erase_if(all, [](const StackLayout* layout) { return !layout->Enabled(); });
  for (auto layout = all.rbegin(); layout != all.rend(); ++layout) (*layout)->Arrange();
  for (StackLayout* layout : all)
    if (!layout->fit) layout->Arrange();
}

void Discard(const Ref<SceneObject>& part) {
  if (!part) return;
  part->SetActive(false);
  Destroy(part.Get());
}

void Discard(std::vector<Ref<SceneObject>>& parts) {
  for (const Ref<SceneObject>& part : std::exchange(parts, {})) Discard(part);
}

}  // namespace engine
