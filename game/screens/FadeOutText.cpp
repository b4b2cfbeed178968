#include "game/screens/FadeOutText.h"

REGISTER(FadeOutText)

void FadeOutText::ShowText(const std::string& message, float time, Colour colour) {
  if (!textElement) return;
  fadeOutTimer.Stop();
  textElement->SetWords(message);
  textElement->colour = colour;
  fadeOutTimer = Run([this, time, colour]() -> Routine {
    constexpr float step = 0.1f;  // seconds
    for (float left = time; left > 0; left -= step) {
      Colour faded = colour;
      faded.a = left / time;
      textElement->colour = faded;
      co_await Seconds(step);
    }
    textElement->SetWords("");
  });
}
