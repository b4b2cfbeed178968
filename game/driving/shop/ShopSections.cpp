#include "game/driving/shop/ShopSections.h"

#include "engine/interface/Layout.h"
#include "game/shared/ui/scrolling/ScrollContent_Section_Tracker.h"

REGISTER(ShopSections)
REGISTER(ProductPile)

void ShopSections::OnCreate() {
  tracker->sections.resize(sections.size());
  for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->onClick.Add(Action<>(this, [this, i] { Show(int(i)); }));
  page->onMoved.Add(this, &ShopSections::ShowTabs);
}

void ShopSections::OnEnable() { Measure(); }

// Only uses sizes, because the page may not have been laid out yet.
void ShopSections::Measure() {
  const SceneObject& content = *page->content;
  const StackLayout& row = *content.Get<StackLayout>();
  std::map<const SceneObject*, float> starts;
  float width = row.padding.x;
  for (const SceneObject* child : content.Children()) {
    if (!child->ActiveSelf()) continue;
    starts[child] = width - row.padding.x;
    width += Rect::Of(child)->Size().x + row.gap.x;
  }
  scrollRange = std::max(1.f, width - row.gap.x + row.padding.z - page->GetRect().Extent().x);
  offsets.resize(sections.size());
  for (size_t i = 0; i < sections.size(); ++i) {
    offsets[i] = std::min(1.f, LookupOr(starts, sections[i]->object, 0.f) / scrollRange);
    tracker->sections[i].startPercentage = tracker->sections[i].endPercentage = offsets[i];
  }
}

void ShopSections::Show(int section) {
  Measure();
  requested = section;
  if (Time::scale > 0) return tracker->ScrollToSection(section);
  StackLayout::ArrangeAll();  // otherwise a page that has just appeared would scroll by its old width
  page->SetScrollFraction({offsets.at(size_t(section)), 0});
}

void ShopSections::ShowTabs() {
  const float previousRange = scrollRange;
  Measure();
  if (scrollRange != previousRange) return Show(requested);  // a section was shown or hidden, which moves the others
  constexpr float samePosition = 0.004f;  // fraction of the scroll range; closer sections count as the same position
  const float at = page->ScrollFraction().x;
  const auto distance = [&](size_t section) { return std::abs(offsets[section] - at); };
  size_t shown = size_t(requested);
  for (size_t i = 0; i < offsets.size(); ++i)
    if (sections[i]->object->ActiveSelf() && distance(i) < distance(shown) - samePosition) shown = i;
  for (size_t i = 0; i < tabs.size(); ++i) {
    tabs[i]->object->SetActive(sections[i]->object->ActiveSelf());
    tabs[i]->chosen = i == shown;
  }
  if (!tracker->IsScrolling()) requested = int(shown);
}

void ProductPile::Draw(const Brush& brush) {
  // Positions behind the large icon, in the order in which they are filled.
  constexpr struct {
    float x, y, size;
  } smallIcons[] = {{-68, -20, 66}, {68, -20, 66}, {-56, 32, 66}, {56, 32, 66}, {0, 54, 66}};
  constexpr float large = 112, rim = 6;  // canvas units
  const vec2 middle = GetRect().Low() + GetRect().Extent() * 0.5f;
  const uint32_t code = Theme::Icon(icon);
  const Colour card = Theme::ColourNamed("card"), black{0, 0, 0, 1};
  const auto put = [&](vec2 at, float size, Colour tint) {
    // The rim on all sides also fills the gaps in the icon. Otherwise the icons behind it would show through.
    for (const vec2 side : {vec2(-rim, -rim), vec2(rim, -rim), vec2(-rim, rim), vec2(rim, rim)})
      brush.Letter(middle + at + side - vec2(size) * 0.5f, "icons", code, size, card);
    brush.Letter(middle + at - vec2(size) * 0.5f, "icons", code, size, Lerp(tint, black, 0.12f), tint);
  };
  if (stacked) {
    constexpr float spacing = 42;
    const float sideways = count > 1 ? 16 : 0;
    for (int i = 0; i < count; ++i) {
      const float up = float(count - 1) * 0.5f - float(i);
      put({i % 2 ? sideways : -sideways, up * spacing}, large, Lerp(colour, black, 0.11f * float(count - 1 - i)));
    }
    return;
  }
  const Colour front = colour, deep{front.r * front.r, front.g * front.g, front.b * front.b, front.a};
  for (int i = std::min(count - 1, int(std::size(smallIcons))) - 1; i >= 0; --i)
    put({smallIcons[i].x, smallIcons[i].y}, smallIcons[i].size, Lerp(Lerp(front, deep, 0.35f), black, 0.2f));
  put({0, -8}, large, colour);
}
