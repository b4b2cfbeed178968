#include "game/shared/ui/scrolling/ScrollContent_Section_Tracker.h"

REGISTER(ScrollContent_Section_Tracker)

void ScrollContent_Section_Tracker::OnStart() {
  if (!scrollRect) return LogError("ScrollRect reference is missing!");
  for (const Section& section : sections)
    if (section.textObject && !originalScale) originalScale = section.textObject->transform->Scale();
  SetupButtonListeners();
  scrollRect->onMoved.Add(this, &ScrollContent_Section_Tracker::UpdateSectionVisibility);
  UpdateSectionVisibility();
}

void ScrollContent_Section_Tracker::SetupButtonListeners() {
  for (size_t i = 0; i < sections.size(); ++i)
    if (sections[i].sectionButton)
      sections[i].sectionButton->onClick.Add(Action<>(this, [this, i] { ScrollToSection(int(i)); }));
}

void ScrollContent_Section_Tracker::UpdateSectionVisibility() {
  if (!scrollRect) return;
  const float position = scrollRect->ScrollFraction().x;
  for (size_t i = 0; i < sections.size(); ++i) {
    const Section& section = sections[i];
    if (!section.textObject) continue;
    const bool first = i == 0, last = !first && i + 1 == sections.size();
    const bool inView = (first || position >= section.startPercentage) && (last || position <= section.endPercentage);
    Colour colour = section.textObject->colour;
    colour.a = inView ? activeAlpha : inactiveAlpha;
    section.textObject->colour = colour;
    section.textObject->transform->SetScale(originalScale.value_or(vec3(1)) * (inView ? activeScale : inactiveScale));
    if (section.sectionButton) section.sectionButton->interactable = !inView;
  }
}

void ScrollContent_Section_Tracker::ScrollToSection(int sectionIndex) {
  if (!scrollRect || sectionIndex < 0 || sectionIndex >= int(sections.size())) return;
  const Section& section = sections[sectionIndex];
  float target = (section.startPercentage + section.endPercentage) / 2;
  if (sectionIndex == 0)
    target = 0;
  else if (sectionIndex + 1 == int(sections.size()))
    target = 1;
  currentScrollAnimation.Stop();
  currentScrollAnimation = Run(AnimateScroll(target));
}

Routine ScrollContent_Section_Tracker::AnimateScroll(float targetPosition) {
  const auto scrollTo = [&](float fraction) {
    scrollRect->SetScrollFraction({fraction, scrollRect->ScrollFraction().y});
  };
  const float start = scrollRect->ScrollFraction().x;
  scrollRect->SetVelocity(vec2(0));
  float elapsed = 0;
  while (elapsed < scrollDuration) {
    elapsed += Time::delta;
    scrollTo(start + Clamp01(scrollCurve.At(elapsed / scrollDuration)) * (targetPosition - start));
    co_await NextFrame{};
  }
  scrollTo(targetPosition);
}
