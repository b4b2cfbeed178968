#include "game/cards/windows/lists/LayoutHelpers.h"

REGISTER(ScrollRectElementCull)
REGISTER(ScaleableObject)
REGISTER(PreferredWidthLerp)
REGISTER(RectTransformDimensionsChangedListener)
REGISTER(QvGridLayoutGroup)
REGISTER(SlidingHighlight)

void ScrollRectElementCull::Init() {
  if (scrollRect) return;
  scrollRect = object->GetInParents<ScrollView>();
  if (!scrollRect) return;
  scrollRect->onMoved.Add(this, &ScrollRectElementCull::Moved);  // also raised when the view grows
  CheckScrollPosition(true);
}

// Its position in the list is only known after the next layout.
void ScrollRectElementCull::OnEnable() { Later(0, &ScrollRectElementCull::Moved); }

void ScrollRectElementCull::CheckScrollPosition(bool fromInit) {
  if (!scrollRect) return;
  const Rect &view = scrollRect->GetRect(), &ownRect = static_cast<const Rect&>(*transform);
  const float positionInView = view.FromWorld(ownRect.WorldPosition()).y, height = ownRect.Extent().y;
  const float lowEdge = positionInView + ownRect.Low().y, highEdge = lowEdge + height;
  const bool near = lowEdge <= view.Low().y + view.Extent().y + height && highEdge >= view.Low().y - height;
  if (near)
    On(fromInit);
  else
    Off(fromInit);
}

void ScrollRectElementCull::On(bool fromInit) {
  if (on && !fromInit) return;
  on = true;
  if (group) group->alpha = 1;
  for (const Ref<Widget>& graphic : graphics)
    if (graphic) graphic->SetEnabled(true);
}

void ScrollRectElementCull::Off(bool fromInit) {
  if (!on && !fromInit) return;
  on = false;
  if (group) group->alpha = 0;
  for (const Ref<Widget>& graphic : graphics)
    if (graphic) graphic->SetEnabled(false);
}

void ScaleableObject::ScaleObject(bool scaleIn) {
  if (!object->Active() || !scaleObject) return;
  StopRoutines();
  Run(Scale(scaleIn));
}

Routine ScaleableObject::Scale(bool scaleIn) {
  scaleObject->SetScale(vec3(scaleIn ? 0 : 1));
  float elapsed = 0, progress = 0;
  while (progress < 1) {
    elapsed += Time::delta;
    progress = scaleLength > 0 ? Clamp01(elapsed / scaleLength) : 1;
    scaleObject->SetScale(vec3(scaleCurve.At(scaleIn ? progress : 1 - progress)));
    co_await EndOfFrame{};
  }
  scaleObject->SetScale(vec3(scaleIn ? 1 : 0));
}

void PreferredWidthLerp::SwitchPreferredSize(bool toggled) {
  constexpr float extraWidth = 50;  // units
  StopRoutines();
  Run(Change(toggled ? extraWidth : 0));
}

Routine PreferredWidthLerp::Change(float width) {
  constexpr float duration = 0.1f;  // seconds
  LayoutHint* hint = object->GetOrAdd<LayoutHint>();
  const float from = std::max(hint->preferred.x, 0.f);
  for (float elapsed = 0; elapsed < duration; elapsed += Time::delta) {
    hint->preferred.x = Lerp(from, width, elapsed / duration);
    co_await EndOfFrame{};
  }
  hint->preferred.x = width;
}

void RectTransformDimensionsChangedListener::OnResize() {
  const std::vector<SceneObject*>& children = object->Children();
  if (object->Active() && std::none_of(children.begin(), children.end(), [](const auto* o) { return o->ActiveSelf(); }))
    Run(SwitchOff());
}

Routine RectTransformDimensionsChangedListener::SwitchOff() {
  co_await EndOfFrame{};
  object->SetActive(false);
}

void QvGridLayoutGroup::Arrange() {
  StackLayout::Arrange();
  std::vector<Rect*> children;
  for (const SceneObject* child : object->Children())
    if (child->Active()) children.push_back(Rect::Of(child));
  if (!applyOddOffset || children.size() % 2 == 0) return;
  const vec2 half = (cell + gap) * 0.5f * (downFirst ? vec2(1, 0) : vec2(0, 1));
  for (size_t i = 1; i < children.size(); i += 2) children[i]->SetAt(children[i]->At() + half);
}

void SlidingHighlight::SetRect(Transform& rect, float left, float top, float right, float bottom) {
  static_cast<Rect&>(rect).SetInset({left, bottom, right, top});
}

void SlidingHighlight::OnEnable() {
  for (const NavGroup& entry : navGroups)
    if (entry.navText) entry.navText->object->SetActive(false);
  currentNavIdx = initialNavIdx;
}

// Runs after the frame's input, so that the toggles already have their new state.
void SlidingHighlight::OnLateUpdate() {
  constexpr float speed = 10;  // times the remaining distance, per second
  constexpr float lift = 10;   // units
  if (navGroups.size() <= initialNavIdx) return;
  const auto isOn = [](const NavGroup& entry) { return entry.navToggle && entry.navToggle->On(); };
  const auto firstOn = std::ranges::find_if(navGroups, isOn);
  if (firstOn != navGroups.end()) currentNavIdx = size_t(firstOn - navGroups.begin());
  for (size_t i = 0; i < navGroups.size(); ++i) {
    const NavGroup& entry = navGroups[i];
    const bool current = i == currentNavIdx;
    if (entry.navText) entry.navText->object->SetActive(current);
    if (entry.navIconContainer) SetRect(*entry.navIconContainer, 0, current ? -lift : 0, 0, current ? lift : 0);
  }
  Rect& ownRect = static_cast<Rect&>(*transform);
  const vec2 target = static_cast<const Rect&>(*navGroups[currentNavIdx].navRect).At();
  if (!widthSet) {
    widthSet = true;
    ownRect.SetSize({static_cast<const Rect&>(*navGroups[initialNavIdx].navRect).Extent().x, ownRect.Size().y});
    ownRect.SetAt(target);
  }
  ownRect.SetAt(glm::mix(ownRect.At(), target, Clamp01(Time::delta * speed)));
}
