#pragma once
#include "engine/interface/ScrollView.h"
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
