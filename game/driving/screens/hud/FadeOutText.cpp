#include "game/driving/screens/hud/FadeOutText.h"

REGISTER(FadeOutText)

void FadeOutText::ShowText(const std::string& message, float time, Colour colour) {
  if (!textElement) return;
  constexpr float large = 1.7f, landing = 0.22f;  // times its size; seconds
  fading.Kill();
  falling.Kill();
  textElement->SetWords(message);
  Transform& place = *textElement->transform;
  // By the real clock, or the words would stand across the pause menu.
  falling = Tween::Of(textElement.Get()).Unscaled().Append(landing, Ease::OutCubic, [&place](float t) {
    place.SetScale(vec3(Lerp(large, 1, t)));
  });
  fading = Tween::Of(this)
               .Unscaled()
               .Append(time, Ease::Linear, [=, this](float t) { textElement->colour = colour.WithAlpha(1 - t); })
               .Call([this] { textElement->SetWords(""); });
}
