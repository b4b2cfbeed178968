#include "game/ui/scrolling/KxScrollSnapBehaviour.h"

#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "game/tutorial/MenuTutorialController.h"

REGISTER(KxScrollSnapBehaviour)
REGISTER(LayoutElementAdjuster)
REGISTER(KxResponsiveScroll)

void KxScrollSnapBehaviour::OnStart() {
  if (setupOnStart) Setup();
  if (nextButton) nextButton->onClick.Add(this, &KxScrollSnapBehaviour::NextScreen);
  if (prevButton) prevButton->onClick.Add(this, &KxScrollSnapBehaviour::PreviousScreen);
}

void KxScrollSnapBehaviour::Setup() {
  InitializeScrollComponents();
  InitializePages();
}

void KxScrollSnapBehaviour::InitializeScrollComponents() {
  if (!_scrollRectComponent) {
    _scrollRectComponent = Get<ScrollView>();
    if (!_scrollRectComponent) return LogError("[KxScrollSnap] there is no list on {}", object->Path());
    ScrollView& view = *_scrollRectComponent;
    view.onBeginDrag.Add(this, &KxScrollSnapBehaviour::OnBeginDrag);
    view.onDrag.Add(this, &KxScrollSnapBehaviour::OnDrag);
    view.onEndDrag.Add(this, &KxScrollSnapBehaviour::OnEndDrag);
    view.onWheel.Add(this, &KxScrollSnapBehaviour::OnWheel);
    view.onReveal = Action<const Rect&>(this, &KxScrollSnapBehaviour::Reveal);
    view.notch = 0;  // the wheel turns whole pages
  }
  const ScrollView& view = *_scrollRectComponent;
  if (view.horizontal == view.vertical)
    LogWarning("Confusing setting of horizontal/vertical direction. Default set to horizontal.");
  isHorizontal = view.horizontal || !view.vertical;
}

// --- Pages

void KxScrollSnapBehaviour::InitializePages() {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  if (const MenuTutorialController* tutorial = MenuTutorialController::IfAvailable();
      allowStartingPageOverride && tutorial && tutorial->OverrideMenuCanvasContent())
    startingPage = *tutorial->menuCanvasStartingPage;
  for (const Ref<KxScrollRect>& inner : innerScrolls)
    if (inner && inner->object->Active()) {
      inner->outerScrollRect = _scrollRectComponent;
      inner->outerScrollSnapBehaviour = this;
    }
  const std::vector<SceneObject*>& pages = _scrollRectComponent->content->Children();
  _pageCount = int(std::count_if(pages.begin(), pages.end(), [](const SceneObject* o) { return o->ActiveSelf(); }));
  isLerping = false;
  if (!object->Active()) return;
  pagePosCoroutine.Stop();
  pagePosCoroutine = Run(SetPagePositions());
}

// The layout has its final sizes after a frame. Until then the pages already stand where they will most likely stay.
Routine KxScrollSnapBehaviour::SetPagePositions() {
  if (_scrollRectComponent->content->Children().empty()) co_return;
  onScrolled.Clear();
  CollectItems();
  MeasurePages();
  if (!items.empty()) MoveTo(GetLerpPosition(std::clamp(startingPage, 0, int(items.size()) - 1)));
  co_await NextFrame{};

  MeasurePages();
  const auto size = [](vec2 position) { return std::abs(position.x + position.y); };  // one of them is 0
  const float between = _pagePositions.size() > 1 ? std::abs(size(_pagePositions[1]) - size(_pagePositions[0])) : 0;
  for (size_t i = 0; i < std::min(items.size(), _pagePositions.size()); ++i) {
    if (!items[i] || !items[i]->object->Active()) continue;
    items[i]->Setup({.Position = isHorizontal ? _pagePositions[i].x : _pagePositions[i].y,
                     .Difference = between,
                     .IsHorisontal = isHorizontal,
                     .ScrollSnapBehaviour = this,
                     .ScrollRect = _scrollRectComponent});
    onScrolled.Add(items[i].Get(), &KxScrollSnapItem::OnScrollHandler);
  }
  if (!items.empty()) {
    startingPage = std::clamp(startingPage, 0, int(items.size()) - 1);
    SetPage(startingPage);
    if (items[size_t(startingPage)]) items[size_t(startingPage)]->SetSelected();
    didInit = true;
  }
  OnSetupComplete.Raise();
}

void KxScrollSnapBehaviour::CollectItems() {
  items.clear();
  for (SceneObject* page : _scrollRectComponent->content->Children()) {
    if (!page->Active()) continue;
    items.push_back(page->Need<KxScrollSnapItem>());
    items.back()->ResetAnimationValues();
    if (LayoutElementAdjuster* adjuster = page->Get<LayoutElementAdjuster>()) adjuster->CheckScreenSize();
  }
}

// Where the content lies while each page is shown.
void KxScrollSnapBehaviour::MeasurePages() {
  SceneObject& content = *_scrollRectComponent->content;
  const Rect& inner = static_cast<const Rect&>(*content.transform);
  const int along = isHorizontal ? 0 : 1;
  const vec2 view = _scrollRectComponent->GetRect().Extent();

  StackLayout* layout = content.Get<StackLayout>();
  if (!layout) {
    layout = content.Add<StackLayout>();
    layout->gap = vec2(0);
    layout->fit = true;
  }
  layout->way = isHorizontal ? StackLayout::Way::Row : StackLayout::Way::Column;

  const float forced = view[along] * (isHorizontal ? widthMultiplier : heightMultiplier);
  if (forceSize)
    for (SceneObject* page : content.Children())
      if (page->Active()) page->Need<LayoutHint>()->preferred[along] = forced;
  if (centerSelectedItem) {
    const SceneObject& first = *content.Children().front();
    const LayoutHint* hint = first.Get<LayoutHint>();
    const float own = hint && hint->preferred[along] >= 0 ? hint->preferred[along] : Rect::Of(&first)->Size()[along];
    const float free = float(int(view[along] - (forceSize ? forced : own)) / 2);
    layout->padding = isHorizontal ? vec4(free, 0, free, 0) : vec4(0, free, 0, free);
  }
  padding = int(isHorizontal ? layout->padding.x : layout->padding.w);
  _fastSwipeThresholdMaxLimit = int(view[along]);
  StackLayout::ArrangeAll();

  _pagePositions.clear();
  for (const SceneObject* page : content.Children()) {
    if (!page->Active()) continue;
    const Rect& rect = *Rect::Of(page);
    const vec2 low = vec2(rect.Position()) + rect.Low() - inner.Low();
    const float before = isHorizontal ? low.x : inner.Extent().y - low.y - rect.Extent().y;
    _pagePositions.push_back(isHorizontal ? vec2(float(padding) - before, 0) : vec2(0, before - float(padding)));
  }
  const vec2 beyond = glm::max(inner.Extent() - view, vec2(0));
  maxPosition = isHorizontal ? vec2(-beyond.x, 0) : vec2(0, beyond.y);
}

vec2 KxScrollSnapBehaviour::Velocity() const {
  return _scrollRectComponent ? _scrollRectComponent->Velocity() : vec2(0);
}

vec2 KxScrollSnapBehaviour::Position() const {
  return _scrollRectComponent ? _scrollRectComponent->Offset() * vec2(-1, 1) : vec2(0);
}

void KxScrollSnapBehaviour::MoveTo(vec2 position) { _scrollRectComponent->SetOffset(position * vec2(-1, 1)); }

void KxScrollSnapBehaviour::SetScrollPosition(float position) {
  if (!_scrollRectComponent) return;
  vec2 to = Position();
  to[isHorizontal ? 0 : 1] = position;
  MoveTo(to);
}

void KxScrollSnapBehaviour::SetScrollState(bool allow) {
  if (KxScrollRect* list = Get<KxScrollRect>()) list->SetScrollState(allow);
}

int KxScrollSnapBehaviour::GetNearestPage() const {
  const auto distance = [at = Position()](vec2 page) { return glm::distance(at, page); };
  const auto nearest = std::min_element(_pagePositions.begin(), _pagePositions.end(),
                                        [&](vec2 a, vec2 b) { return distance(a) < distance(b); });
  return nearest == _pagePositions.end() ? _currentPage : int(nearest - _pagePositions.begin());
}

vec2 KxScrollSnapBehaviour::GetLerpPosition(int page) const {
  if (page < 0 || size_t(page) >= _pagePositions.size()) return vec2(0);
  const vec2 position = _pagePositions[size_t(page)];
  if (!maxPosition) return position;
  return {glm::clamp(position.x, maxPosition->x, 0.f), glm::clamp(position.y, 0.f, maxPosition->y)};
}

void KxScrollSnapBehaviour::InvokeScrollEvents() {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  const vec2 at = Position();
  onScrolled.Raise(at);
  float share = 1;
  if (_pagePositions.size() > 1) {
    const int along = isHorizontal ? 0 : 1;
    const float first = _pagePositions.front()[along], way = _pagePositions.back()[along] - first;
    share = way == 0 ? 0 : Clamp01((at[along] - first) / way);
  }
  onScrolledPercentage.Raise(share);
}

// --- Going to a page

bool KxScrollSnapBehaviour::SetLerp(int& page) {
  if (!didInit || _pagePositions.empty()) return false;
  page = std::clamp(page, 0, std::max(_pageCount - 1, 0));
  _lerpTo = GetLerpPosition(page);
  return true;
}

void KxScrollSnapBehaviour::LerpToPage(int page) {
  if (!SetLerp(page)) return;
  _currentPage = page;
  StartGlide();
}

void KxScrollSnapBehaviour::StartGlide() {
  _scrollRectComponent->SetVelocity(vec2(0));  // it would carry the list past the page
  _isDecelarating = false;
  isLerping = true;
}

void KxScrollSnapBehaviour::JumpToPage(int page) {
  if (!SetLerp(page)) return;
  isLerping = false;
  MoveTo(_lerpTo);
  _currentPage = page;
  onScrollToPage.Raise(page);
  InvokeScrollEvents();
}

void KxScrollSnapBehaviour::SetPage(int page) {
  if (_pagePositions.empty()) return;
  page = std::clamp(page, 0, int(_pagePositions.size()) - 1);
  MoveTo(_pagePositions[size_t(page)]);
  InvokeScrollEvents();
  _currentPage = page;
  onScrollEnded.Raise(page);
}

void KxScrollSnapBehaviour::Turn(int by) {
  const int page = _currentPage + by;
  if (page < 0 || page >= _pageCount) return;
  LerpToPage(page);
  onScrollStarted.Raise();
  onScrollToPage.Raise(page);
}

void KxScrollSnapBehaviour::LerpToMaxPosition() {
  if (!maxPosition) return;
  _lerpTo = *maxPosition;
  StartGlide();
}

// --- The player

void KxScrollSnapBehaviour::OnWheel(float notches) {
  turned += notches;
  const int pages = int(turned);
  turned -= float(pages);
  for (int i = 0; i < std::abs(pages); ++i) Turn(pages > 0 ? -1 : 1);
}

// Keys and pad have moved the focus: its page comes whole.
void KxScrollSnapBehaviour::Reveal(const Rect& item) {
  for (size_t i = 0; i < items.size(); ++i)
    for (const SceneObject* o = item.object; o; o = o->Parent())
      if (items[i] && o == items[i]->object && int(i) != _currentPage) return Turn(int(i) - _currentPage);
}

void KxScrollSnapBehaviour::OnBeginDrag(const PointerEvent&) {
  isLerping = _didFindNearest = _isDecelarating = _dragging = false;
  onScrollStarted.Raise();
}

void KxScrollSnapBehaviour::OnDrag(const PointerEvent& event) {
  if (_dragging) return InvokeScrollEvents();
  _dragging = true;
  _timeStamp = clock;
  _startPosition = Position() - event.moved;  // the list has followed the finger already
}

void KxScrollSnapBehaviour::OnEndDrag(const PointerEvent&) {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  startedTouching = false;
  const vec2 at = Position();
  const float travel = isHorizontal ? _startPosition.x - at.x : at.y - _startPosition.y;
  const bool flick = clock - _timeStamp < double(fastSwipeThresholdTime) &&
                     std::abs(travel) > float(fastSwipeThresholdDistance) &&
                     std::abs(travel) < float(_fastSwipeThresholdMaxLimit);
  if (_dragging && flick) {
    Turn(travel > 0 ? 1 : -1);
  } else if (snapToFirst) {
    const int page = GetNearestPage();
    onScrollToPage.Raise(page);
    LerpToPage(page);
  } else
    _isDecelarating = true;
  _dragging = false;
}

void KxScrollSnapBehaviour::OnUpdate() {
  clock += double(Time::unscaledDelta);
  FollowPointer();
  if (isLerping) Glide();
  if (_isDecelarating) Coast();
}

void KxScrollSnapBehaviour::FollowPointer() {
  if (!startedTouching && Input::PointerPressed()) {
    startedTouching = true;
    onMouseDown.Raise();
  } else if (startedTouching && Input::PointerReleased()) {
    startedTouching = false;
    onMouseUp.Raise();
  }
}

void KxScrollSnapBehaviour::Glide() {
  constexpr float near = 3.16f;  // units
  MoveTo(glm::mix(Position(), _lerpTo, Clamp01(decelerationRate * Time::delta)));
  isLerping = glm::distance(Position(), _lerpTo) > near;
  if (!isLerping) {
    _scrollRectComponent->SetVelocity(vec2(0));
    MoveTo(_lerpTo);
  }
  InvokeScrollEvents();
  if (!isLerping) onScrollEnded.Raise(_currentPage);
}

void KxScrollSnapBehaviour::Coast() {
  InvokeScrollEvents();
  if (std::abs(Velocity()[isHorizontal ? 0 : 1]) >= decelarationLimit || _didFindNearest) return;
  _didFindNearest = true;
  _isDecelarating = false;
  const int page = GetNearestPage();
  onScrollToPage.Raise(page);
  if (snapAfterDeceleration) return LerpToPage(page);
  _currentPage = page;
  onScrollEnded.Raise(page);
}

// --- Helpers beside it

void LayoutElementAdjuster::CheckScreenSize() {
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  LayoutHint* hint = Get<LayoutHint>();
  if (!canvas || !hint) return;
  const vec2 size = vec2(Window::Size()) / canvas->Scale();
  if (glm::distance(size, cachedScreenSize) < 1e-5f) return;
  for (const int axis : {0, 1})
    if (hint->least[axis] >= 0 && minSizeRatio[axis] >= 0) hint->least[axis] = size[axis] * minSizeRatio[axis];
  cachedScreenSize = size;
}

void KxResponsiveScroll::OnResize() {
  if (KxScrollSnapBehaviour* pages = Get<KxScrollSnapBehaviour>()) pages->Setup();
}
