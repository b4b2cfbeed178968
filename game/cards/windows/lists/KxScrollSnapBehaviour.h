#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Layout.h"
#include "engine/interface/ScrollView.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxScrollSnapItem.h"

// Turns the list beside it into pages: each active child of its content is one. A drag settles on the nearest page, a
// flick, a notch of the wheel or a moved focus turns one. Code that fills the content anew calls Setup() afterwards.
//
//   { "name": "Pages", "with": { "ScrollView": { "horizontal": true, "vertical": false, "content": "Pages/Content" },
//                                "Mask": {}, "KxScrollSnapBehaviour": { "centerSelectedItem": false } }, … }
//
// Positions are those of the content from where it begins: to the left they are negative, upwards positive.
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
  bool allowStartingPageOverride = false;  // by the tutorial of the menus
  float fastSwipeThresholdTime = 0.3f;     // seconds; a longer drag is no flick. 0 for lists with several pages in view
  int fastSwipeThresholdDistance = 50;     // units; a shorter drag is none either
  float decelerationRate = 5;              // how fast it glides: this many times the way left, a second
  bool snapToFirst = false;                // settles as soon as the finger lifts, without coasting
  bool snapAfterDeceleration = true;       // else it rests wherever coasting ends
  float decelarationLimit = 10;            // units a second; slower than this, coasting is over
  bool centerSelectedItem = true;          // a page stands in the middle of the view
  bool forceSize = false;                  // pages are as large as the following shares of the view
  float widthMultiplier = 0.6f, heightMultiplier = 0.6f;
  Ref<Button> prevButton, nextButton;
  std::vector<Ref<KxScrollRect>> innerScrolls;  // lists inside the pages; those that are off at Setup() are left out

  ScrollEvent onScrolled;                      // for the pages: Setup() drops all other listeners
  ScrollPercentageEvent onScrolledPercentage;  // 0 at the first page, 1 at the last
  ScrollToPageEvent onScrollToPage;            // where it will go
  ScrollStartedEvent onScrollStarted;          // by the player
  ScrollEndedEvent onScrollEnded;              // where it has come to rest
  OnMouseDownEvent onMouseDown;                // the pointer, anywhere
  OnMouseUpEvent onMouseUp;
  Event<> OnSetupComplete;

  void Setup();  // goes back to `startingPage`: to stay where the list is, set that to CurrentPage() first
  void InitializeScrollComponents();
  void InitializePages();
  void LerpToPage(int page);  // glides there
  void JumpToPage(int page);  // is there at once, and raises onScrollToPage
  void SetPage(int page);     // is there at once, and raises onScrollEnded
  void NextScreen() { Turn(1); }
  void PreviousScreen() { Turn(-1); }
  void LerpToMaxPosition();
  void SetScrollPosition(float position);
  void SetScrollState(bool allow);

  int CurrentPage() const { return _currentPage; }
  int PageCount() const { return _pageCount; }
  const std::vector<Ref<KxScrollSnapItem>>& Items() const { return items; }
  bool IsLerping() const { return isLerping; }
  bool DidInit() const { return didInit; }
  bool IsHorizontal() const { return isHorizontal; }
  vec2 Velocity() const;  // units a second
  int GetNearestPage() const;
  vec2 GetLerpPosition(int page) const;
  void InvokeScrollEvents();

  // The list reports its drags here. A list inside a page hands its own drags on to that list.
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
  void StackPages();
  void MeasurePages();
  vec2 Position() const;
  vec2 MaxPosition() const;
  void MoveTo(vec2 position);
  void Turn(int by);
  void GoTo(int page);
  void ComeToRest();
  bool SetLerp(int& page);
  void StartGlide();
  void OnWheel(float notches);
  void Reveal(const Rect& item);
  int PageThatCentres(size_t page) const;  // the one to go to for `page` to be in the middle, or near it
  void FollowPointer();
  void Glide();
  void Coast();

  Ref<ScrollView> _scrollRectComponent;
  std::vector<Ref<KxScrollSnapItem>> items;
  std::vector<vec2> _pagePositions;
  vec2 _lerpTo{0}, _startPosition{0};
  double clock = 0, _timeStamp = 0;  // seconds, also while the game's clock is stopped
  int _pageCount = 0, _currentPage = 0;
  int _fastSwipeThresholdMaxLimit = 0;  // units: the length of the view; a longer drag is no flick
  int padding = 0;                      // units before the first page
  float turned = 0;                     // of the wheel, in notches
  bool isHorizontal = true, isLerping = false, didInit = false, measuring = false;
  bool _didFindNearest = false, _isDecelarating = false, _dragging = false, startedTouching = false;
  RoutineHandle pagePosCoroutine;
};

// Keeps the least size of a page at a share of the screen.
class LayoutElementAdjuster : public Component {
 public:
  vec2 minSizeRatio{-1};  // below 0: as it is

  void CheckScreenSize();
  void OnCreate() override { CheckScreenSize(); }
  void OnResize() override { CheckScreenSize(); }
  MEMBERS(LayoutElementAdjuster, Component, minSizeRatio)

 private:
  vec2 cachedScreenSize{0};
};

// Sets the pages up again whenever the list beside it changes its size.
class KxResponsiveScroll : public Component {
 public:
  void OnResize() override;
  MEMBERS(KxResponsiveScroll, Component)
};
