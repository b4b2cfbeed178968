#pragma once
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "engine/motion/Curve.h"
#include "game/Game.h"

// Hides an element of a list that scrolls up and down while it is more than its own height outside of the view.
class ScrollRectElementCull : public Component {
 public:
  Ref<Group> group;
  std::vector<Ref<Widget>> graphics;

  void Init();  // once it has its place in the list
  void CheckScrollPosition(bool fromInit);
  void On(bool fromInit);
  void Off(bool fromInit);
  void OnEnable() override;
  MEMBERS(ScrollRectElementCull, Component, group, graphics, Init)

 private:
  void Moved() { CheckScrollPosition(false); }
  Ref<ScrollView> scrollRect;  // none: it lies in no list
  bool on = false;
};

// Lets a part of a screen grow from nothing, or shrink to it.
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

// Makes room beside a toggle that is on.
class PreferredWidthLerp : public Component {
 public:
  void SwitchPreferredSize(bool toggled);
  MEMBERS(PreferredWidthLerp, Component, SwitchPreferredSize)

 private:
  Routine Change(float width);
};

// Switches its object off after a change of its size, once nothing in it is on.
class RectTransformDimensionsChangedListener : public Component {
 public:
  void OnResize() override;
  MEMBERS(RectTransformDimensionsChangedListener, Component)

 private:
  Routine SwitchOff();
};

// A grid in which every second child may stand half a cell further, if their number is odd.
class QvGridLayoutGroup : public StackLayout {
 public:
  bool applyOddOffset = false;

  QvGridLayoutGroup() { way = Way::Grid; }
  void Arrange() override;
  MEMBERS(QvGridLayoutGroup, StackLayout, applyOddOffset)
};

// The mark behind the chosen entry of a row of toggles. It glides to the next one, whose icon rises and whose label
// shows. It is anchored like the entries.
class SlidingHighlight : public Component {
 public:
  struct NavGroup {
    Ref<Transform> navRect;
    Ref<Toggle> navToggle;
    Ref<Transform> navIconContainer;  // fills the entry
    Ref<Text> navText;                // may be none
  };
  std::vector<NavGroup> navGroups;  // three at least; the third is on at first

  static void SetRect(Transform& rect, float left, float top, float right, float bottom);  // distances from the edges
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(SlidingHighlight, Component, navGroups)

 private:
  bool widthSet = false;
  static constexpr size_t onAtFirst = 2;  // the third entry
  size_t currentNavIdx = onAtFirst;
};
FIELDS(SlidingHighlight::NavGroup, navRect, navToggle, navIconContainer, navText)
