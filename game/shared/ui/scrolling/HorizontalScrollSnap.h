#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Shows pages side by side in the ScrollView of the same object, and always stops at one of them. Each child of the
// view's content is a page. Positions are those of the content's left edge: 0 for the first page, negative for the
// others.
class HorizontalScrollSnap : public Component {
 public:
  // Set by content
  float pageStep = 1;             // distance between pages, in widths of the view; 0 means 3
  float transitionSpeed = 20;     // speed of the glide to a page: this many times the remaining distance, per second
  bool useFastSwipe = true;       // a swipe shorter than the view turns one page, however slow it is
  float fastSwipeThreshold = 24;  // units; shorter swipes turn no page
  float swipeVelocityThreshold = 600;  // units per second; a slower list moves to the nearest page

  // Raised when the list stops at a page after a drag or a glide, even at the same one as before.
  Event<> onPageChanged;

  int PageCount() const { return int(Pages().size()); }
  int CurrentPage() const { return std::min(currentPage, std::max(PageCount() - 1, 0)); }
  int LastPage() const { return previousStop; }  // the page at which it stopped before the current one
  SceneObject* PageObject(int page) const;       // null if there is no such page
  void GoToPage(int page);                       // with an animation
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
  float ContentX() const { return -View().Offset().x; }
  void SetContentX(float x) { View().SetOffset({-x, 0}); }
  void JumpToPage(int page);  // immediately, without raising onPageChanged
  int Target() const { return gliding ? target : currentPage; }
  virtual void OnDragged(bool begins);  // a drag has begun or ended

 private:
  int PageAt(float x) const;
  bool IsRectMovingSlowerThanThreshold() const;  // false at rest
  void Glide();
  void OnDragBegan() { OnDragged(true); }
  void OnDragEnded() { OnDragged(false); }
  void OnWheel(float notches);

  int currentPage = 0;   // the page closest to the view
  int previousStop = 0;  // the page at which it stopped before `lastStop`
  int lastStop = 0;      // the page at which it stopped most recently
  int target = 0;        // the page that it glides to
  int pageAtDrag = 0;    // the current page when the drag began
  float positionAtDrag = 0;
  float wheelNotches = 0;  // wheel movement that hasn't turned a page yet; touchpads send fractions of a notch
  bool gliding = false, held = false;
  bool settled = true;  // has stopped exactly at a page
};
