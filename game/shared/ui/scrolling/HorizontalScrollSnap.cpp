#include "game/shared/ui/scrolling/HorizontalScrollSnap.h"

REGISTER(HorizontalScrollSnap)

void HorizontalScrollSnap::OnCreate() {
  ScrollView& view = View();
  view.onBeginDrag.Add(this, &HorizontalScrollSnap::OnDragBegan);
  view.onEndDrag.Add(this, &HorizontalScrollSnap::OnDragEnded);
  view.onWheel.Add(this, &HorizontalScrollSnap::OnWheel);
}

SceneObject* HorizontalScrollSnap::PageObject(int page) const {
  return page >= 0 && page < PageCount() ? Pages()[page] : nullptr;
}

float HorizontalScrollSnap::Spacing() const {
  const float step = pageStep == 0 ? 3 : pageStep;  // in widths of the view
  return std::floor(Width()) * step;
}

int HorizontalScrollSnap::PageAt(float x) const {
  const int page = int(std::lround(-x / Spacing()));
  return std::clamp(page, 0, std::max(PageCount() - 1, 0));
}

void HorizontalScrollSnap::GoToPage(int page) {
  if (page < 0 || page >= PageCount()) return;
  target = page;
  gliding = true;
  settled = false;
  View().SetVelocity(vec2(0));
}

void HorizontalScrollSnap::JumpToPage(int page) {
  currentPage = lastStop = std::clamp(page, 0, std::max(PageCount() - 1, 0));
  gliding = false;
  settled = true;
  View().SetVelocity(vec2(0));
  SetContentX(-float(currentPage) * Spacing());
}

bool HorizontalScrollSnap::IsRectMovingSlowerThanThreshold() const {
  const float speed = std::abs(View().Velocity().x);
  return speed > 0 && speed < swipeVelocityThreshold;
}

void HorizontalScrollSnap::OnUpdate() {
  if (!View().content || PageCount() == 0) return;
  if (gliding) return Glide();
  if (View().Velocity() == vec2(0)) {
    if (!settled && !held) GoToPage(PageAt(ContentX()));
    return;
  }
  currentPage = PageAt(ContentX());
  if (!held && IsRectMovingSlowerThanThreshold()) GoToPage(currentPage);
}

void HorizontalScrollSnap::Glide() {
  constexpr float tolerance = 0.1f;  // units
  const float end = -float(target) * Spacing();
  SetContentX(Lerp(ContentX(), end, Clamp01(transitionSpeed * Time::unscaledDelta)));
  if (std::abs(ContentX() - end) < tolerance) {
    const int oldStop = lastStop;  // JumpToPage() replaces it
    JumpToPage(target);
    if (oldStop != currentPage) previousStop = oldStop;
    onPageChanged.Raise();
  } else {
    currentPage = PageAt(ContentX());
  }
}

void HorizontalScrollSnap::OnDragged(bool begins) {
  held = begins;
  if (begins) {
    gliding = settled = false;
    pageAtDrag = currentPage;
    positionAtDrag = ContentX();
    return;
  }
  const float moved = positionAtDrag - ContentX();  // positive towards later pages
  const float distance = std::abs(moved);
  const bool swiped = useFastSwipe && distance >= fastSwipeThreshold && distance < Width();
  if (!swiped) return;
  View().SetVelocity(vec2(0));
  const int next = pageAtDrag + (moved > 0 ? 1 : -1);
  if (PageObject(next)) GoToPage(next);
}

void HorizontalScrollSnap::OnWheel(float notches) {
  wheelNotches += notches;
  const int pages = int(wheelNotches);
  wheelNotches -= float(pages);
  for (int i = 0; i < pages; ++i) PreviousPage();  // scrolled up
  for (int i = 0; i < -pages; ++i) NextPage();     // scrolled down
}
