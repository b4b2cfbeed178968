#pragma once
#include <deque>

#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Hides the items of a long list that lie more than half a view and one item away from its middle. They keep their
// place and only turn transparent; a listener may load or release what an item shows.
class ScrollRectOccludeCanvasGroups : public Component {
 public:
  struct ScrollRectOccludee {
    Ref<Rect> rectTransform;
    Ref<Group> canvasGroup;
    Event<bool> OnVisible;
    bool IsVisible() const { return isVisible; }
    void SetVisible(bool visible, bool forceInvoke);

   private:
    bool isVisible = true;
  };

  // What content sets
  Ref<ScrollView> scrollRect;
  bool initByUser = false;  // the owner calls Init(); else it runs by itself

  void Init();                                        // once, when all items are there: it takes no later ones
  ScrollRectOccludee* GetOccludee(const Rect* item);  // none when it is not in the list
  bool IsItemVisible(const Rect& item) const;

  void OnCreate() override;
  void OnEnable() override { Refresh(true); }
  MEMBERS(ScrollRectOccludeCanvasGroups, Component, scrollRect, initByUser)

 private:
  bool InitItem(const SceneObject& child);
  void Refresh(bool forceInvoke);
  void OnMoved() { Refresh(false); }
  bool isVertical = false, isHorizontal = false;
  float disableMarginX = 0, disableMarginY = 0;  // units from the view's pivot
  std::deque<ScrollRectOccludee> items;
};
