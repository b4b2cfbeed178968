#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"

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
