#pragma once
#include <deque>

#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Hides the items of a long list that are more than half a view and one item away from its centre. They only become
// transparent, and keep their position. Listeners can load or release what an item shows.
class ScrollRectOccludeCanvasGroups : public Component {
 public:
  struct ScrollRectOccludee {
    Ref<Rect> rectTransform;
    Ref<Group> canvasGroup;
    Event<bool> OnVisible;
    bool IsVisible() const { return isVisible; }
    void SetVisible(bool visible, bool forceInvoke);  // forceInvoke: raises OnVisible even without a change

   private:
    bool isVisible = true;
  };

  // Set by content
  Ref<ScrollView> scrollRect;
  bool initByUser = false;  // the owner calls Init() itself

  void Init();  // call it once, when all items exist; items added later are ignored
  ScrollRectOccludee* GetOccludee(const Rect* item);  // null if it isn't in the list
  bool IsItemVisible(const Rect& item) const;

  void OnCreate() override;
  void OnEnable() override { Refresh(true); }
  MEMBERS(ScrollRectOccludeCanvasGroups, Component, scrollRect, initByUser)

 private:
  bool InitItem(const SceneObject& child);
  void Refresh(bool forceInvoke);
  void OnMoved() { Refresh(false); }
  bool isVertical = false, isHorizontal = false;
  float disableMarginX = 0, disableMarginY = 0;  // largest distance of a visible item from the view's pivot, in units
  std::deque<ScrollRectOccludee> items;
};
