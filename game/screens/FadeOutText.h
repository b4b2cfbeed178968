#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Big words that fade away.
class FadeOutText : public Component {
 public:
  Ref<Text> textElement;
  void ShowText(const std::string& message, float time, Colour colour);
  MEMBERS(FadeOutText, Component, textElement)

 private:
  RoutineHandle fadeOutTimer;
};
