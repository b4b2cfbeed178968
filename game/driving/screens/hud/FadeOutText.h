#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Big words that drop onto the screen and fade away.
class FadeOutText : public Component {
 public:
  Ref<Text> textElement;
  void ShowText(const std::string& message, float time, Colour colour);
  bool Speaks() const { return textElement && !textElement->Words().empty(); }
  MEMBERS(FadeOutText, Component, textElement)

 private:
  Tween falling, fading;
};
