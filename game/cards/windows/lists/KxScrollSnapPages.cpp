// Finds, lays out and measures the pages of a snapping list.
#include "game/cards/guides/MenuTutorialController.h"  // up: a guide may choose the first page
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

void KxScrollSnapBehaviour::InitializePages() {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  if (const MenuTutorialController* tutorial = MenuTutorialController::IfAvailable();
      allowStartingPageOverride && tutorial && tutorial->OverrideMenuCanvasContent())
    startingPage = tutorial->GetMenuCanvasStartingPage();
  for (const Ref<KxScrollRect>& inner : innerScrolls)
    if (inner && inner->object->Active()) {
      inner->outerScrollRect = _scrollRectComponent;
      inner->outerScrollSnapBehaviour = this;
    }
  const std::vector<SceneObject*>& pages = _scrollRectComponent->content->Children();
  _pageCount = int(std::count_if(pages.begin(), pages.end(), [](const SceneObject* o) { return o->ActiveSelf(); }));
  isLerping = false;
  measuring = true;
  if (!object->Active()) return;  // OnEnable() tries again
  pagePosCoroutine.Stop();
  pagePosCoroutine = Run(SetPagePositions());
}

// The layout needs a frame to place the pages. Until then, the list uses the positions where they will most likely be.
Routine KxScrollSnapBehaviour::SetPagePositions() {
  if (_scrollRectComponent->content->Children().empty()) {
    measuring = false;
    co_return;
  }
  onScrolled.Clear();  // the pages from the last setup
  CollectItems();
  MeasurePages();
  if (!items.empty()) MoveTo(GetLerpPosition(std::clamp(startingPage, 0, int(items.size()) - 1)));
  co_await NextFrame{};

  MeasurePages();
  SetupItems();
  if (!items.empty()) {
    startingPage = std::clamp(startingPage, 0, int(items.size()) - 1);
    SetPage(startingPage);
    if (items[startingPage]) items[startingPage]->SetSelected();
    didInit = true;
  }
  measuring = false;
  OnSetupComplete.Raise();
}

void KxScrollSnapBehaviour::CollectItems() {
  items.clear();
  for (SceneObject* page : _scrollRectComponent->content->Children()) {
    if (!page->Active()) continue;
    items.push_back(page->GetOrAdd<KxScrollSnapItem>());
    items.back()->ResetAnimationValues();
    if (LayoutElementAdjuster* adjuster = page->Get<LayoutElementAdjuster>()) adjuster->CheckScreenSize();
  }
}

// Tells the pages where they are, so that they can react to scrolling.
void KxScrollSnapBehaviour::SetupItems() {
  const int axis = isHorizontal ? 0 : 1;
  const auto distance = [&](size_t page) { return std::abs(_pagePositions[page][axis]); };
  const float spacing = _pagePositions.size() > 1 ? std::abs(distance(1) - distance(0)) : 0;
  for (size_t i = 0; i < std::min(items.size(), _pagePositions.size()); ++i) {
    if (!items[i] || !items[i]->object->Active()) continue;
    items[i]->Setup({.Position = _pagePositions[i][axis],
                     .Difference = spacing,
                     .IsHorisontal = isHorizontal,
                     .ScrollSnapBehaviour = this,
                     .ScrollRect = _scrollRectComponent});
    onScrolled.Add(items[i].Get(), &KxScrollSnapItem::OnScrollHandler);
  }
}

// Lays the pages out in a row or a column. If `forceSize` is set, each is `widthMultiplier` or `heightMultiplier` times
// as long as the view. `centerSelectedItem` leaves room at both ends, so that the first and the last page can be
// centred, too.
void KxScrollSnapBehaviour::StackPages() {
  SceneObject& content = *_scrollRectComponent->content;
  const int axis = isHorizontal ? 0 : 1;
  const vec2 viewSize = _scrollRectComponent->GetRect().Extent();
  const float viewLength = viewSize[axis];
  StackLayout* layout = content.Get<StackLayout>();
  if (!layout) {
    layout = content.Add<StackLayout>();
    layout->gap = vec2(0);
    layout->fit = true;
  }
  layout->way = isHorizontal ? StackLayout::Way::Row : StackLayout::Way::Column;

  const float forcedLength = viewLength * (isHorizontal ? widthMultiplier : heightMultiplier);
  if (forceSize)
    for (SceneObject* page : content.Children()) {
      if (!page->Active()) continue;
      vec2& preferred = page->GetOrAdd<LayoutHint>()->preferred;
      preferred[axis] = forcedLength;
      if (layout->stretch) preferred[1 - axis] = viewSize[1 - axis];
    }
  if (centerSelectedItem) {
    const SceneObject& first = *content.Children().front();
    const LayoutHint* hint = first.Get<LayoutHint>();
    const float firstPageLength =
        hint && hint->preferred[axis] >= 0 ? hint->preferred[axis] : Rect::Of(&first)->Size()[axis];
    const float margin = float(int(viewLength - (forceSize ? forcedLength : firstPageLength)) / 2);
    layout->padding = isHorizontal ? vec4(margin, 0, margin, 0) : vec4(0, margin, 0, margin);
  }
  padding = int(isHorizontal ? layout->padding.x : layout->padding.w);  // left or top
  _fastSwipeThresholdMaxLimit = int(viewLength);
  StackLayout::ArrangeAll();
}

// Calculates the position of the content for each page.
void KxScrollSnapBehaviour::MeasurePages() {
  StackPages();
  const SceneObject& content = *_scrollRectComponent->content;
  const Rect& inner = static_cast<const Rect&>(*content.transform);
  _pagePositions.clear();
  for (const SceneObject* page : content.Children()) {
    if (!page->Active()) continue;
    const Rect& rect = *Rect::Of(page);
    const vec2 low = vec2(rect.Position()) + rect.Low() - inner.Low();
    const float distanceFromStart = isHorizontal ? low.x : inner.Extent().y - low.y - rect.Extent().y;
    _pagePositions.push_back(isHorizontal ? vec2(float(padding) - distanceFromStart, 0)
                                          : vec2(0, distanceFromStart - float(padding)));
  }
}
