#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Pages side by side in the ScrollView of the same object, a child of its content each. It always comes to rest on one
// of them. Places are those of the content's left edge: page 0 rests at 0, the others at less.
class HorizontalScrollSnap : public Component {
 public:
  // What content sets
  float pageStep = 1;                  // from page to page, in widths of the view; 0 counts as 3
  float transitionSpeed = 20;          // share of the way to a page that it glides in a second
  bool useFastSwipe = true;            // a short quick swipe turns one page
  float fastSwipeThreshold = 24;       // units; a shorter swipe turns no page
  float swipeVelocityThreshold = 600;  // units a second; once it is slower, it looks for a page

  Event<> onPageChanged;  // it has come to rest after a drag or a glide; never on the way

  int PageCount() const { return int(Pages().size()); }
  int CurrentPage() const { return std::min(currentPage, std::max(PageCount() - 1, 0)); }
  int LastPage() const { return lastPage; }  // that on which it rested before
  SceneObject* PageObject(int page) const;   // none beyond the ends
  void GoToPage(int page);                   // glides there
  void NextPage() { GoToPage(Target() + 1); }
  void PreviousPage() { GoToPage(Target() - 1); }

  ScrollView& View() const { return *Get<ScrollView>(); }
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(HorizontalScrollSnap, Component, pageStep, transitionSpeed, useFastSwipe, fastSwipeThreshold,
          swipeVelocityThreshold, NextPage, PreviousPage)

 protected:
  const std::vector<SceneObject*>& Pages() const { return View().content->Children(); }
  float Width() const { return static_cast<Rect&>(*transform).Extent().x; }
  float Spacing() const;
  float Place() const { return -View().Offset().x; }
  void SetPlace(float x) { View().SetOffset({-x, 0}); }
  void RestOn(int page);  // at once, and without telling anybody
  int Target() const { return gliding ? target : currentPage; }
  virtual void OnDragged(bool held);

 private:
  int PageAt(float x) const;
  // Whether it still glides to either side of `startingSpeed`, but slower than a swipe. Not while it rests.
  bool IsRectMovingSlowerThanThreshold(float startingSpeed) const;
  void OnDragBegan() { OnDragged(true); }
  void OnDragEnded() { OnDragged(false); }
  void OnWheel(float notches);

  int currentPage = 0, lastPage = 0, restedOn = 0, target = 0, pageAtDrag = 0;
  float placeAtDrag = 0;
  bool gliding = false, held = false, settled = true;
};
