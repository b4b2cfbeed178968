#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Big words that drop onto the screen and lose their colour. White ones behind them can be read almost to the end.
class FadeOutText : public Component {
 public:
  Ref<Text> textElement, white;
  Ref<Rect> plate;  // for words that are white themselves
  void ShowText(const std::string& message, float time, Colour colour, bool onPlate = false);
  bool Speaks() const { return textElement && !textElement->Words().empty(); }
  MEMBERS(FadeOutText, Component, textElement, white, plate)

 private:
  Tween falling, fading;
};
