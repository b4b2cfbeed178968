#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

REGISTER(HorizontalScrollSnapRovanta)
REGISTER(CarPreviewPagination)

void HorizontalScrollSnapRovanta::Initialize(int page) {
  initialized = true;
  DistributePages();
  RestOn(page);
}

void HorizontalScrollSnapRovanta::UpdateLayout() {
  DistributePages();
  if (!SuppressScrollResetDuringRebuild) RestOn(CurrentPage());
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
  kept = 0;
  KeepFewInPlace();
}

void HorizontalScrollSnapRovanta::KeepFewInPlace() {
  const Rect *own = Rect::Of(object), *row = object->Parent() ? Rect::Of(object->Parent()) : nullptr;
  const float left = own->At().x, end = left + float(PageCount() - 1) * Spacing() + own->Extent().x;
  const float over = row ? std::max(0.f, end - row->Extent().x) : left + 1;  // the first card may stand further left
  const float wanted = over <= left ? -Place() - over : 0, more = wanted - kept;
  if (more == 0) return;
  kept = wanted;
  for (SceneObject* page : Pages())
    if (Rect* card = Rect::Of(page)) card->SetAt(card->At() + vec2(more, 0));
}

void HorizontalScrollSnapRovanta::OnUpdate() {
  HorizontalScrollSnap::OnUpdate();
  KeepFewInPlace();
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
