#pragma once
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// An endless row. It contains its items three times, and jumps back by one set whenever it leaves the middle one. All
// items must have the same width and exist from the start, because later ones aren't repeated.
class HorizontalInfiniteScroll : public Component {
 public:
  Ref<ScrollView> scrollRect;
  Ref<SceneObject> contentPanelRectTransform;  // holds the items
  Ref<StackLayout> horizontalLayoutGroup;      // arranges them in a row

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(HorizontalInfiniteScroll, Component, scrollRect, contentPanelRectTransform, horizontalLayoutGroup)

 private:
  Routine DelayedSetup();
  float Length() const { return (itemWidth + itemSpacing) * float(contentItems.size()); }  // of one set

  std::vector<Ref<SceneObject>> contentItems;
  float itemWidth = 0, itemSpacing = 0;
  bool hasStarted = false;
};

// A list whose content slowly moves to the right by itself. It pauses for a while after the player has moved it.
class AutoScrollRect : public ScrollView {
 public:
  float timeAfterInterruptResumeAutoScroll = 2;  // seconds

  void OnBeginDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnUpdate() override;
  MEMBERS(AutoScrollRect, ScrollView, timeAfterInterruptResumeAutoScroll)

 private:
  Routine EnableAutoScroll();
  bool _autoScroll = true;
  RoutineHandle _enableAutoScrollCoroutine;
};

// A list that only code can scroll. The mouse wheel is left to whatever is around it.
class NoSwipeScrollRect : public ScrollView {
 public:
  bool TakesWheel() const override { return false; }
  void OnBeginDrag(const PointerEvent&) override {}
  void OnDrag(const PointerEvent&) override {}
  void OnEndDrag(const PointerEvent&) override {}
  MEMBERS(NoSwipeScrollRect, ScrollView)
};
