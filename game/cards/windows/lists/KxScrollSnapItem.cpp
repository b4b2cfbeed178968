#include "game/cards/windows/lists/KxScrollSnapItem.h"

#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

REGISTER(KxScrollSnapItem)

void KxScrollSnapItem::Setup(const KxScrollSnapItemSettings& given) {
  settings = given;
  ResetAnimationValues();
}

void KxScrollSnapItem::OnScrollHandler(vec2 position) {
  if (!canvasGroup && !animator) return;
  const float at = settings.IsHorisontal ? position.x : position.y;
  const float away = std::abs(at - settings.Position), between = settings.Difference;
  float visibility = 0;
  if (away == 0)
    visibility = 1;
  else if (away < between)
    visibility = progressiveFade ? 1 - away / between : 1;

  // At its ends the list may show several whole pages.
  if (settings.ScrollRect) {
    const vec2 share = settings.ScrollRect->ScrollFraction();
    const float end = settings.IsHorisontal ? share.x : share.y;
    if (end <= 0 || end >= 1) visibility = 1;
  }
  Show(visibility);
}

void KxScrollSnapItem::Show(float visibility) {
  if (animator) animator->SetNumber(animatorParam, visibility);
  if (canvasGroup) canvasGroup->alpha = visibility;
}
