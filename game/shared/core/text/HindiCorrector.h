#pragma once
#include "game/Game.h"

// Not used so far.

// Puts Hindi into the order and the joined signs that a font without shaping needs. The game's own texts are shaped
// when they are set, and do not need this.
struct HindiCorrector {
  static std::string Correct(std::string text);
};

// Shows a text in that form, in the Text component beside it.
class TextWrapper : public Component {
 public:
  std::string text;
  void OnStart() override;
  MEMBERS(TextWrapper, Component, text)
};
