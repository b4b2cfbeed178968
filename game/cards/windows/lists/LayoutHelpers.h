#pragma once
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "engine/motion/Curve.h"
#include "game/Game.h"

// Hides an element of a vertical list while it is more than its own height outside of the view.
class ScrollRectElementCull : public Component {
 public:
  Ref<Group> group;
  std::vector<Ref<Widget>> graphics;

  void Init();  // call once it has its position in the list
  // With `fromInit`, these take effect even if nothing has changed.
  void CheckScrollPosition(bool fromInit);
  void On(bool fromInit);
  void Off(bool fromInit);
  void OnEnable() override;
  MEMBERS(ScrollRectElementCull, Component, group, graphics, Init)

 private:
  void Moved() { CheckScrollPosition(false); }
  Ref<ScrollView> scrollRect;  // null if it isn't in a list
  bool on = false;
};

// Scales a part of a screen up from zero, or down to it.
class ScaleableObject : public Component {
 public:
  Ref<Transform> scaleObject;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.2f;  // seconds

  void ScaleObject(bool scaleIn);
  void OnDisable() override { StopRoutines(); }
  MEMBERS(ScaleableObject, Component, scaleObject, scaleCurve, scaleLength, ScaleObject)

 private:
  Routine Scale(bool scaleIn);
};

// Makes room next to a toggle while it is on.
class PreferredWidthLerp : public Component {
 public:
  void SwitchPreferredSize(bool toggled);
  MEMBERS(PreferredWidthLerp, Component, SwitchPreferredSize)

 private:
  Routine Change(float width);
};

// Deactivates its object if its size changes while none of its children are active.
class RectTransformDimensionsChangedListener : public Component {
 public:
  void OnResize() override;
  MEMBERS(RectTransformDimensionsChangedListener, Component)

 private:
  Routine SwitchOff();
};

// A grid that can shift every second child by half a cell if their number is odd.
class QvGridLayoutGroup : public StackLayout {
 public:
  bool applyOddOffset = false;

  QvGridLayoutGroup() { way = Way::Grid; }
  void Arrange() override;
  MEMBERS(QvGridLayoutGroup, StackLayout, applyOddOffset)
};

// Highlights the selected entry in a row of toggles. It slides to the next selected entry, whose icon rises and whose
// label appears. It needs the same anchors as the entries.
class SlidingHighlight : public Component {
 public:
  struct NavGroup {
    Ref<Transform> navRect;
    Ref<Toggle> navToggle;
    Ref<Transform> navIconContainer;  // fills the entry
    Ref<Text> navText;                // optional
  };
  std::vector<NavGroup> navGroups;  // at least three; the third one is selected at first

  static void SetRect(Transform& rect, float left, float top, float right, float bottom);  // distances from the edges
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(SlidingHighlight, Component, navGroups)

 private:
  bool widthSet = false;
  static constexpr size_t initialNavIdx = 2;
  size_t currentNavIdx = initialNavIdx;
};
FIELDS(SlidingHighlight::NavGroup, navRect, navToggle, navIconContainer, navText)
