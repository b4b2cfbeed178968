#include "game/cards/windows/lists/SlidingHighlight.h"

REGISTER(SlidingHighlight)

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
