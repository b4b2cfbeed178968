#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

REGISTER(HorizontalScrollSnapRovanta)
REGISTER(CarPreviewPagination)

void HorizontalScrollSnapRovanta::Initialize(int page) {
  initialized = true;
  DistributePages();
  JumpToPage(page);
  FillRow(1);
}

void HorizontalScrollSnapRovanta::UpdateLayout() {
  DistributePages();
  if (!SuppressScrollResetDuringRebuild) JumpToPage(CurrentPage());
  FillRow(1);
}

void HorizontalScrollSnapRovanta::DistributePages() {
  const vec2 middleLeft(0, 0.5f), size = static_cast<Rect&>(*transform).Extent();
  const std::vector<SceneObject*>& pages = Pages();
  float x = 0, lastX = 0;
  for (size_t i = 0; i < pages.size(); ++i) {
    Rect* rect = Rect::Of(pages[i]);
    if (!rect) {
      LogWarning("HorizontalScrollSnapRovanta: Child at index {} has no RectTransform, skipping", i);
      continue;
    }
    rect->SetAnchor(middleLeft);
    rect->SetSize(size);
    rect->SetAt({x, 0});
    lastX = x;
    x += Spacing();
  }
  // Make the content wider than the view by the distance between the first and the last page.
  static_cast<Rect&>(*View().content->transform).SetSize({lastX, 0});
  if (!SuppressScrollResetDuringRebuild) SetContentX(0);
  cardOffset = 0;
}

// Moves the cards towards the position where they leave no gap in the row, by `fraction` of the distance (1 = at once).
void HorizontalScrollSnapRovanta::FillRow(float fraction) {
  const Rect *secondCard = Rect::Of(object), *row = object->Parent() ? Rect::Of(object->Parent()) : nullptr;
  if (!row) return;
  constexpr float snapDistance = 0.1f;  // UI units; shorter distances are covered at once
  // This object has the size of a card, and the position of the second one in the row.
  const float margin = secondCard->At().x - Spacing();  // before the first card, and kept after the last one
  const float cardsWidth = float(PageCount() - 1) * Spacing() + secondCard->Extent().x;
  const float firstCardX = secondCard->At().x - float(Target()) * Spacing();        // if the selected card is second
  const float leftmostX = std::min(row->Extent().x - margin - cardsWidth, margin);  // beyond it, the row has a gap
  const float targetOffset = glm::clamp(firstCardX, leftmostX, margin) - firstCardX;
  const float remaining = targetOffset - cardOffset;
  const float step = std::abs(remaining) < snapDistance ? remaining : remaining * fraction;
  if (step == 0) return;
  cardOffset += step;
  for (SceneObject* page : Pages())
    if (Rect* card = Rect::Of(page)) card->SetAt(card->At() + vec2(step, 0));
}

// While the content is dragged or still moving, the cards move with it. After that they glide to their places.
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
  UpdateLayout();  // the last page may have changed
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
