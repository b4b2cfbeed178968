#include "game/driving/screens/hud/FadeOutText.h"

REGISTER(FadeOutText)

void FadeOutText::ShowText(const std::string& message, float time, Colour colour, bool onPlate) {
  if (!textElement) return;
  constexpr float large = 1.7f, landing = 0.22f;  // times its size; seconds
  constexpr float whole = 0.7f;                   // of the time
  fading.Kill();
  falling.Kill();
  textElement->SetWords(message);
  Write(white, message);
  constexpr vec2 margin(96, 24);  // canvas units
  ShowPart(plate, onPlate);
  if (plate && onPlate) plate->SetSize(textElement->Preferred() + margin);
  Transform& place = *transform;
  // By the real clock, or the words would stand across the pause menu.
  falling = Tween::Of(textElement.Get()).Unscaled().Append(landing, Ease::OutCubic, [&place](float t) {
    place.SetScale(vec3(Lerp(large, 1, t)));
  });
  fading = Tween::Of(this)
               .Unscaled()
               .Append(time, Ease::Linear,
                       [=, this](float t) {
                         textElement->colour = colour.WithAlpha(1 - t);
                         if (white) white->colour = Colour{}.WithAlpha(Clamp01((1 - t) / (1 - whole)));
                       })
               .Call([this] {
                 textElement->SetWords("");
                 Write(white, "");
                 ShowPart(plate, false);
               });
}
