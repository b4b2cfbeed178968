#include "game/driving/screens/hud/FadeOutText.h"

REGISTER(FadeOutText)

void FadeOutText::ShowText(const std::string& message, float time, Colour colour, bool onPlate) {
  if (!textElement) return;
  constexpr float startScale = 1.7f;
  constexpr float dropTime = 0.22f;       // seconds
  constexpr float whiteFadeStart = 0.7f;  // fraction of the time after which the white copy fades, too
  fading.Kill();
  falling.Kill();
  textElement->SetWords(message);
  SetText(white, message);
  constexpr vec2 margin(96, 24);  // canvas units
  ShowPart(plate, onPlate);
  if (plate && onPlate) plate->SetSize(textElement->Preferred() + margin);
  Transform& textTransform = *transform;
  // In real time. Otherwise the text would stay on top of the pause menu.
  falling = Tween::Of(textElement.Get()).Unscaled().Append(dropTime, Ease::OutCubic, [&textTransform](float t) {
    textTransform.SetScale(vec3(Lerp(startScale, 1, t)));
  });
  fading = Tween::Of(this)
               .Unscaled()
               .Append(time, Ease::Linear,
                       [=, this](float t) {
                         textElement->colour = colour.WithAlpha(1 - t);
                         if (white) white->colour = Colour{}.WithAlpha(Clamp01((1 - t) / (1 - whiteFadeStart)));
                       })
               .Call([this] {
                 textElement->SetWords("");
                 SetText(white, "");
                 ShowPart(plate, false);
               });
}
