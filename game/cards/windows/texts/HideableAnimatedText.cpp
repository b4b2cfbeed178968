#include "game/cards/windows/texts/HideableAnimatedText.h"

#include "engine/interface/Canvas.h"

REGISTER(HideableAnimatedText)

void HideableAnimatedText::ShowText() {
  object->SetActive(true);
  target = 1;
  if (canvasGroup && canvasGroup->object->Active()) canvasGroup->alpha = 0;
  Fade();
}

void HideableAnimatedText::HideText() {
  target = 0;
  Fade();
}

void HideableAnimatedText::Fade() {
  constexpr float popDuration = 0.1f, fadeDuration = 0.13f;  // seconds
  constexpr float popScale = 1.2f;
  if (!canvasGroup) return;
  fading.Kill();
  if (!canvasGroup->object->Active()) {
    canvasGroup->alpha = target;
    return;
  }
  fading = Tween::Of(this);
  const float from = canvasGroup->alpha, to = target;
  fading.Append(fadeDuration, Ease::Linear, [=, this](float t) { canvasGroup->alpha = Lerp(from, to, t); });
  if (popOnAnimate && textMeshText)
    fading.Join(popDuration, Ease::InOutBack,
                [=, this](float t) { textMeshText->transform->SetScale(vec3(Lerp(popScale, 1.f, t))); });
}
