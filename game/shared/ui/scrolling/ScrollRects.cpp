#include "game/shared/ui/scrolling/ScrollRects.h"

REGISTER(HorizontalInfiniteScroll)
REGISTER(AutoScrollRect)
REGISTER(NoSwipeScrollRect)

void HorizontalInfiniteScroll::OnStart() {
  hasStarted = true;
  Run(DelayedSetup());
}

void HorizontalInfiniteScroll::OnEnable() {
  if (hasStarted && contentItems.empty()) Run(DelayedSetup());
}

// Waits a frame, until the row has been filled.
Routine HorizontalInfiniteScroll::DelayedSetup() {
  co_await NextFrame{};
  if (!scrollRect || !contentPanelRectTransform || contentPanelRectTransform->Children().empty()) {
    SetEnabled(false);
    co_return;
  }
  SceneObject* content = contentPanelRectTransform.Get();
  const std::vector<SceneObject*> items = content->Children();
  for (const SceneObject* item : items) CopyObject(item, content);
  for (auto item = items.rbegin(); item != items.rend(); ++item) CopyObject(*item, content)->SetSiblingIndex(0);
  StackLayout::ArrangeAll();

  contentItems.assign(items.begin(), items.end());
  itemWidth = Rect::Of(items.front())->Extent().x;
  itemSpacing = horizontalLayoutGroup ? horizontalLayoutGroup->gap.x : 0;
  scrollRect->endless = true;
  scrollRect->SetOffset({Length(), scrollRect->Offset().y});
}

// Jumps back by one set of items when the row leaves the middle one. The row keeps its speed.
void HorizontalInfiniteScroll::OnUpdate() {
  if (contentItems.empty() || itemWidth <= 0) return;
  const vec2 offset = scrollRect->Offset();
  if (offset.x < 0) scrollRect->SetOffset(offset + vec2(Length(), 0));
  if (offset.x > Length()) scrollRect->SetOffset(offset - vec2(Length(), 0));
}

void AutoScrollRect::OnUpdate() {
  constexpr float scrollSpeed = 15;  // units per second
  if (_autoScroll) SetVelocity(glm::max(Velocity(), vec2(scrollSpeed, 0)));
  ScrollView::OnUpdate();
}

// Logs "paused" and "resuming" as errors, although nothing is wrong.
void AutoScrollRect::OnBeginDrag(const PointerEvent& event) {
  ScrollView::OnBeginDrag(event);
  LogError("paused");
  _autoScroll = false;
}

void AutoScrollRect::OnEndDrag(const PointerEvent& event) {
  ScrollView::OnEndDrag(event);
  _enableAutoScrollCoroutine.Stop();
  _enableAutoScrollCoroutine = Run(EnableAutoScroll());
}

Routine AutoScrollRect::EnableAutoScroll() {
  co_await RealSeconds(timeAfterInterruptResumeAutoScroll);
  LogError("resuming");
  _autoScroll = true;
}
