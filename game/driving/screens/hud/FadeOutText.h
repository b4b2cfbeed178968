#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Large text that drops onto the screen and fades out. A white copy behind it stays readable almost to the end.
class FadeOutText : public Component {
 public:
  Ref<Text> textElement, white;
  Ref<Rect> plate;  // background for text that is white itself
  void ShowText(const std::string& message, float time, Colour colour, bool onPlate = false);
  bool IsShowingText() const { return textElement && !textElement->Words().empty(); }
  MEMBERS(FadeOutText, Component, textElement, white, plate)

 private:
  Tween falling, fading;
};
