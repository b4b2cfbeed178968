#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

REGISTER(HorizontalScrollSnapRovanta)
REGISTER(CarPreviewPagination)

void HorizontalScrollSnapRovanta::Initialize(int page) {
  initialized = true;
  DistributePages();
  RestOn(page);
  FillRow(1);
}

void HorizontalScrollSnapRovanta::UpdateLayout() {
  DistributePages();
  if (!SuppressScrollResetDuringRebuild) RestOn(CurrentPage());
  FillRow(1);
}

// The content is as much wider than the view as the last page is away from the first.
void HorizontalScrollSnapRovanta::DistributePages() {
  const vec2 middleLeft(0, 0.5f), size = static_cast<Rect&>(*transform).Extent();
  float x = 0, last = 0;
  int index = 0;
  for (SceneObject* page : Pages()) {
    Rect* rect = Rect::Of(page);
    if (!rect) {
      LogWarning("HorizontalScrollSnapRovanta: Child at index {} has no RectTransform, skipping", index++);
      continue;
    }
    ++index;
    rect->SetAnchor(middleLeft);
    rect->SetSize(size);
    rect->SetAt({x, 0});
    last = x;
    x += Spacing();
  }
  static_cast<Rect&>(*View().content->transform).SetSize({last, 0});
  if (!SuppressScrollResetDuringRebuild) SetPlace(0);
  shifted = 0;
}

// Moves the cards by a share of the way to where they leave no gap in the row.
void HorizontalScrollSnapRovanta::FillRow(float share) {
  const Rect *own = Rect::Of(object), *row = object->Parent() ? Rect::Of(object->Parent()) : nullptr;
  if (!row) return;
  constexpr float near = 0.1f;  // units; a way that short is done at once
  // This object is as large as a card and lies where the second one of the row stands.
  const float margin = own->At().x - Spacing();                            // before the row, and kept behind it
  const float all = float(PageCount() - 1) * Spacing() + own->Extent().x;  // from the first card to the last one
  // Where the first card has to lie so that the chosen one stands second, or that the last one ends the row.
  const float atChosen = own->At().x - float(Target()) * Spacing(), atEnd = row->Extent().x - margin - all;
  const float wanted = glm::clamp(atChosen, std::min(atEnd, margin), margin) - atChosen;
  const float left = wanted - shifted, more = std::abs(left) < near ? left : left * share;
  if (more == 0) return;
  shifted += more;
  for (SceneObject* page : Pages())
    if (Rect* card = Rect::Of(page)) card->SetAt(card->At() + vec2(more, 0));
}

// While a finger moves the cards, they follow it. Then they glide, also when the content has met its end and rests.
void HorizontalScrollSnapRovanta::OnUpdate() {
  HorizontalScrollSnap::OnUpdate();
  if (!dragged && View().Velocity() == vec2(0)) FillRow(Clamp01(transitionSpeed * Time::unscaledDelta));
}

void HorizontalScrollSnapRovanta::AddChild(SceneObject* page, bool keepWorldPosition) {
  page->SetParent(View().content.Get(), keepWorldPosition);
  UpdateLayout();
}

SceneObject* HorizontalScrollSnapRovanta::RemoveChild(int index, bool keepWorldPosition) {
  SceneObject* page = PageObject(index);
  if (!page) {
    LogWarning("HorizontalScrollSnapRovanta: RemoveChild index {} out of bounds (childCount: {})", index, PageCount());
    return nullptr;
  }
  page->SetParent(nullptr, keepWorldPosition);
  UpdateLayout();  // the last page may be another one now
  return page;
}

std::vector<SceneObject*> HorizontalScrollSnapRovanta::RemoveAllChildren(bool keepWorldPosition) {
  if (!View().content) return {};
  const std::vector<SceneObject*> removed = Pages();
  for (SceneObject* page : removed) page->SetParent(nullptr, keepWorldPosition);
  UpdateLayout();
  return removed;
}

void HorizontalScrollSnapRovanta::OnEnable() {
  if (initialized) UpdateLayout();
}

void HorizontalScrollSnapRovanta::OnDisable() {
  if (std::exchange(dragged, false)) BeingDragged = false;
}

void HorizontalScrollSnapRovanta::OnResize() {
  if (initialized) UpdateLayout();
}

void HorizontalScrollSnapRovanta::OnDragged(bool held) {
  BeingDragged = dragged = held;
  HorizontalScrollSnap::OnDragged(held);
}
