#include "game/cards/windows/layout/PreferredWidthLerp.h"

#include "engine/interface/Layout.h"

REGISTER(PreferredWidthLerp)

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
