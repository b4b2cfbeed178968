#include "game/cards/windows/lists/KxScrollSnapItem.h"

#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

REGISTER(KxScrollSnapItem)

void KxScrollSnapItem::Setup(const KxScrollSnapItemSettings& given) {
  settings = given;
  ResetAnimationValues();
}

void KxScrollSnapItem::OnScrollHandler(vec2 position) {
  if (!canvasGroup && !animator) return;
  const float scrollPosition = settings.IsHorisontal ? position.x : position.y;
  const float distance = std::abs(scrollPosition - settings.Position), pageDistance = settings.Difference;
  float visibility = 0;
  if (distance == 0)
    visibility = 1;
  else if (distance < pageDistance)
    visibility = progressiveFade ? 1 - distance / pageDistance : 1;

  // At either end of the list, several pages may be in view, so none of them fades.
  if (settings.ScrollRect) {
    const vec2 scrollFractions = settings.ScrollRect->ScrollFraction();
    const float fraction = settings.IsHorisontal ? scrollFractions.x : scrollFractions.y;
    if (fraction <= 0 || fraction >= 1) visibility = 1;
  }
  Show(visibility);
}

void KxScrollSnapItem::Show(float visibility) {
  if (animator) animator->SetNumber(animatorParam, visibility);
  if (canvasGroup) canvasGroup->alpha = visibility;
}
