#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "game/shared/core/FrameRateController.h"

REGISTER(KxScrollSnapBehaviour)
REGISTER(LayoutElementAdjuster)
REGISTER(KxResponsiveScroll)

namespace {

constexpr float snapTolerance = 3.16f;  // units; a list this close to its page has arrived

}  // namespace

void KxScrollSnapBehaviour::OnStart() {
  if (setupOnStart) Setup();
  if (nextButton) nextButton->onClick.Add(this, &KxScrollSnapBehaviour::NextScreen);
  if (prevButton) prevButton->onClick.Add(this, &KxScrollSnapBehaviour::PreviousScreen);
}

// Measures the pages again if the list was deactivated before that was done.
void KxScrollSnapBehaviour::OnEnable() {
  if (measuring) InitializePages();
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
  const auto isNearer = [at = Position()](vec2 a, vec2 b) { return glm::distance(at, a) < glm::distance(at, b); };
  const auto nearest = std::min_element(_pagePositions.begin(), _pagePositions.end(), isNearer);
  return nearest == _pagePositions.end() ? _currentPage : int(nearest - _pagePositions.begin());
}

vec2 KxScrollSnapBehaviour::GetLerpPosition(int page) const {
  if (page < 0 || size_t(page) >= _pagePositions.size()) return vec2(0);
  const vec2 position = _pagePositions[page], end = MaxPosition();
  return {glm::clamp(position.x, end.x, 0.f), glm::clamp(position.y, 0.f, end.y)};
}

// Uses the current sizes, since the window may have been resized after the pages were measured.
vec2 KxScrollSnapBehaviour::MaxPosition() const {
  const Rect& inner = static_cast<const Rect&>(*_scrollRectComponent->content->transform);
  const vec2 overflow = glm::max(inner.Extent() - _scrollRectComponent->GetRect().Extent(), vec2(0));
  return isHorizontal ? vec2(-overflow.x, 0) : vec2(0, overflow.y);
}

void KxScrollSnapBehaviour::InvokeScrollEvents() {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  const vec2 at = Position();
  onScrolled.Raise(at);
  float fraction = 1;
  if (_pagePositions.size() > 1) {
    const int axis = isHorizontal ? 0 : 1;
    const float first = _pagePositions.front()[axis], length = _pagePositions.back()[axis] - first;
    fraction = length == 0 ? 0 : Clamp01((at[axis] - first) / length);
  }
  onScrolledPercentage.Raise(fraction);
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
  _scrollRectComponent->SetVelocity(vec2(0));  // otherwise the list would coast past the page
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
  isLerping = false;
  MoveTo(_pagePositions[page]);
  InvokeScrollEvents();
  _currentPage = page;
  onScrollEnded.Raise(page);
}

// If the view shows several pages, the last ones share one position at the end of the list, and count as one page.
void KxScrollSnapBehaviour::Turn(int by) {
  const vec2 currentPosition = GetLerpPosition(_currentPage);
  int page = _currentPage + by;
  while (didInit && page >= 0 && page < _pageCount && GetLerpPosition(page) == currentPosition) page += by;
  if (page >= 0 && page < _pageCount) GoTo(page);
}

void KxScrollSnapBehaviour::GoTo(int page) {
  LerpToPage(page);
  onScrollStarted.Raise();
  onScrollToPage.Raise(page);
}

void KxScrollSnapBehaviour::LerpToMaxPosition() {
  if (_pagePositions.empty()) return;
  _lerpTo = MaxPosition();
  StartGlide();
}

// --- Input

void KxScrollSnapBehaviour::OnWheel(float notches) {
  wheelNotches += notches;
  const int pages = int(wheelNotches);
  wheelNotches -= float(pages);
  const int direction = pages > 0 ? -1 : 1;  // scrolling up turns back
  for (int i = 0; i < std::abs(pages); ++i) Turn(direction);
}

// Called when keys or a gamepad move the focus. Brings its page fully into view and, if several fit, its neighbours as
// well, since keys only reach what is visible.
void KxScrollSnapBehaviour::Reveal(const Rect& item) {
  for (size_t i = 0; i < std::min(items.size(), _pagePositions.size()); ++i) {
    if (!items[i] || !Within(item.object, items[i]->object)) continue;
    const int page = centerSelectedItem ? int(i) : PageThatCentres(i);
    if (page != _currentPage) GoTo(page);
    return;
  }
}

int KxScrollSnapBehaviour::PageThatCentres(size_t page) const {
  const int axis = isHorizontal ? 0 : 1;
  const float freeSpace =
      _scrollRectComponent->GetRect().Extent()[axis] - Rect::Of(items[page]->object)->Extent()[axis];
  const auto start = [&](size_t i) { return std::abs(_pagePositions[i][axis]); };
  const float wanted = start(page) - std::max(freeSpace, 0.f) / 2;
  size_t nearest = page;
  for (size_t i = 0; i < page; ++i)
    if (std::abs(start(i) - wanted) < std::abs(start(nearest) - wanted)) nearest = i;
  return int(nearest);
}

void KxScrollSnapBehaviour::OnBeginDrag(const PointerEvent&) {
  isLerping = _didFindNearest = _isDecelarating = _dragging = false;
  onScrollStarted.Raise();
}

void KxScrollSnapBehaviour::OnDrag(const PointerEvent& event) {
  if (_dragging) return InvokeScrollEvents();
  _dragging = true;
  _timeStamp = clock;
  _startPosition = Position() - event.moved;  // the list has already followed the finger
}

void KxScrollSnapBehaviour::OnEndDrag(const PointerEvent&) {
  if (!_scrollRectComponent || !_scrollRectComponent->content) return;
  startedTouching = false;
  const vec2 at = Position();
  const float travel = isHorizontal ? _startPosition.x - at.x : at.y - _startPosition.y;  // > 0: to the next page
  const bool flick = clock - _timeStamp < double(fastSwipeThresholdTime) &&
                     std::abs(travel) > float(fastSwipeThresholdDistance) &&
                     std::abs(travel) < float(_fastSwipeThresholdMaxLimit);
  if (_dragging && flick) {
    Turn(travel > 0 ? 1 : -1);
    if (!isLerping) SnapBack();
  } else if (snapToFirst) {
    const int page = GetNearestPage();
    onScrollToPage.Raise(page);
    LerpToPage(page);
  } else
    _isDecelarating = true;
  _dragging = false;
}

// Glides back after a flick beyond the first or the last page, if the drag has left the list between two pages.
void KxScrollSnapBehaviour::SnapBack() {
  const int axis = isHorizontal ? 0 : 1;
  if (std::abs((Position() - GetLerpPosition(_currentPage))[axis]) > snapTolerance) LerpToPage(_currentPage);
}

void KxScrollSnapBehaviour::OnUpdate() {
  clock += double(Time::unscaledDelta);
  FollowPointer();
  // Keeps movement smooth where the frame rate is capped. No extra seconds are needed, since every frame renews this.
  if (isLerping || _dragging || _isDecelarating) StandardModules::Scripts::FrameRateController::BoostForAnimation(0);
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
  MoveTo(glm::mix(Position(), _lerpTo, Clamp01(decelerationRate * Time::delta)));
  // Only the distance along the list counts, because a row that doesn't fill the view also has an offset across it.
  isLerping = std::abs((Position() - _lerpTo)[isHorizontal ? 0 : 1]) > snapTolerance;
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

// --- Helper components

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
  KxScrollSnapBehaviour* pages = Get<KxScrollSnapBehaviour>();
  if (!pages) return;
  if (pages->DidInit()) pages->startingPage = pages->CurrentPage();  // turning the phone keeps the page
  pages->Setup();
}
