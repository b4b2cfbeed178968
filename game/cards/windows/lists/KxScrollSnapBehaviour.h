#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxScrollSnapItem.h"

// Divides the ScrollView on the same object into pages, one for each active child of its content. After a drag the list
// snaps to the nearest page. A flick or a notch of the mouse wheel turns one page, and a moved focus brings its page
// into view. Call Setup() after replacing the content.
//
//   { "name": "Pages", "with": { "ScrollView": { "horizontal": true, "vertical": false, "content": "Pages/Content" },
//                                "Mask": {}, "KxScrollSnapBehaviour": { "centerSelectedItem": false } }, … }
//
// Positions are those of the content, relative to its start: negative to the left, positive upwards.
//   KxScrollSnapPages.cpp: how pages are found and laid out
class KxScrollSnapBehaviour : public Component {
 public:
  using ScrollEvent = Event<vec2>;
  using ScrollPercentageEvent = Event<float>;
  using ScrollToPageEvent = Event<int>;
  using ScrollStartedEvent = Event<>;
  using ScrollEndedEvent = Event<int>;
  using OnMouseDownEvent = Event<>;
  using OnMouseUpEvent = Event<>;

  bool setupOnStart = true;
  int startingPage = 0;
  bool allowStartingPageOverride = false;  // the menu tutorial may choose another page
  float fastSwipeThresholdTime = 0.3f;     // seconds; a drag that takes longer is no flick. 0 turns flicks off
  int fastSwipeThresholdDistance = 50;     // units; a shorter drag is no flick either
  float decelerationRate = 5;         // speed of gliding to a page: this many times the remaining distance per second
  bool snapToFirst = false;           // snap as soon as the finger lifts, without coasting
  bool snapAfterDeceleration = true;  // if off, the list stays where coasting ends
  float decelarationLimit = 10;       // units per second, below which coasting ends
  bool centerSelectedItem = true;     // centre the current page in the view
  bool forceSize = false;             // size the pages by the following fractions of the view
  float widthMultiplier = 0.6f, heightMultiplier = 0.6f;
  Ref<Button> prevButton, nextButton;
  std::vector<Ref<KxScrollRect>> innerScrolls;  // lists inside the pages; Setup() ignores inactive ones

  ScrollEvent onScrolled;                      // only for the pages: Setup() removes all listeners
  ScrollPercentageEvent onScrolledPercentage;  // 0 at the first page, 1 at the last
  ScrollToPageEvent onScrollToPage;            // the page that the list is moving to
  ScrollStartedEvent onScrollStarted;          // by the player
  ScrollEndedEvent onScrollEnded;              // the page where the list has stopped
  OnMouseDownEvent onMouseDown;                // the player has pressed anywhere on the screen
  OnMouseUpEvent onMouseUp;
  Event<> OnSetupComplete;

  void Setup();  // returns to `startingPage`; to stay where the list is, set that to CurrentPage() first
  void InitializeScrollComponents();
  void InitializePages();
  void LerpToPage(int page);  // glides to the page
  void JumpToPage(int page);  // moves there at once, and raises onScrollToPage
  void SetPage(int page);     // moves there at once, and raises onScrollEnded
  void NextScreen() { Turn(1); }
  void PreviousScreen() { Turn(-1); }
  void LerpToMaxPosition();  // glides to the end of the list
  void SetScrollPosition(float position);
  void SetScrollState(bool allow);

  int CurrentPage() const { return _currentPage; }
  int PageCount() const { return _pageCount; }
  const std::vector<Ref<KxScrollSnapItem>>& Items() const { return items; }
  bool IsLerping() const { return isLerping; }
  bool DidInit() const { return didInit; }
  bool IsHorizontal() const { return isHorizontal; }
  vec2 Velocity() const;  // units per second
  int GetNearestPage() const;
  vec2 GetLerpPosition(int page) const;
  void InvokeScrollEvents();

  // Called by the ScrollView. A list inside a page passes its own drags on to that ScrollView.
  virtual void OnBeginDrag(const PointerEvent& event);
  virtual void OnEndDrag(const PointerEvent& event);
  virtual void OnDrag(const PointerEvent& event);
  void OnStart() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(KxScrollSnapBehaviour, Component, setupOnStart, startingPage, allowStartingPageOverride,
          fastSwipeThresholdTime, fastSwipeThresholdDistance, decelerationRate, snapToFirst, snapAfterDeceleration,
          decelarationLimit, centerSelectedItem, forceSize, widthMultiplier, heightMultiplier, prevButton, nextButton,
          innerScrolls, NextScreen, PreviousScreen, LerpToPage, JumpToPage)

 private:
  Routine SetPagePositions();
  void CollectItems();
  void SetupItems();
  void StackPages();
  void MeasurePages();
  vec2 Position() const;
  vec2 MaxPosition() const;
  void MoveTo(vec2 position);
  void Turn(int by);    // 1: to the next page, −1: to the previous one
  void GoTo(int page);  // glides to the page, and raises onScrollStarted and onScrollToPage
  void SnapBack();
  bool SetLerp(int& page);  // sets `_lerpTo` and clamps `page`; false if there are no pages yet
  void StartGlide();
  void OnWheel(float notches);
  void Reveal(const Rect& item);
  int PageThatCentres(size_t page) const;  // the page to go to, so that `page` is centred as well as possible
  void FollowPointer();
  void Glide();
  void Coast();

  Ref<ScrollView> _scrollRectComponent;
  std::vector<Ref<KxScrollSnapItem>> items;
  std::vector<vec2> _pagePositions;
  vec2 _lerpTo{0};         // where the list glides to
  vec2 _startPosition{0};  // where the list was when the drag began
  double clock = 0;        // seconds, even while the game is paused
  double _timeStamp = 0;   // the clock when the drag began
  int _pageCount = 0, _currentPage = 0;
  int _fastSwipeThresholdMaxLimit = 0;  // units: the length of the view; a longer drag is no flick
  int padding = 0;                      // units before the first page
  float wheelNotches = 0;               // wheel movement that hasn't turned a page yet, in notches
  bool isHorizontal = true;
  bool isLerping = false;  // gliding to `_lerpTo`
  bool didInit = false;
  bool measuring = false;        // the layout isn't finished, so the pages' positions may change
  bool _didFindNearest = false;  // coasting has ended since the last drag began
  bool _isDecelarating = false;  // coasting after a drag
  bool _dragging = false;
  bool startedTouching = false;
  RoutineHandle pagePosCoroutine;
};

// Keeps the minimum size of a page at a fraction of the screen.
class LayoutElementAdjuster : public Component {
 public:
  vec2 minSizeRatio{-1};  // negative = unchanged

  void CheckScreenSize();
  void OnCreate() override { CheckScreenSize(); }
  void OnResize() override { CheckScreenSize(); }
  MEMBERS(LayoutElementAdjuster, Component, minSizeRatio)

 private:
  vec2 cachedScreenSize{0};
};

// Sets the pages up again whenever the list on the same object is resized.
class KxResponsiveScroll : public Component {
 public:
  void OnResize() override;
  MEMBERS(KxResponsiveScroll, Component)
};
