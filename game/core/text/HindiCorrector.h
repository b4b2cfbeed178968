#pragma once
#include "game/Game.h"

// Puts Hindi into the order and the joined signs that a font without shaping needs. The game's own texts are shaped
// when they are set, and do without.
struct HindiCorrector {
  static std::string Correct(std::string text);
};

// Shows a text in that form, in the plain text beside it.
class TextWrapper : public Component {
 public:
  std::string text;
  void OnStart() override;
  MEMBERS(TextWrapper, Component, text)
};
