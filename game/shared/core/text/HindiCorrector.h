#pragma once
#include "game/Game.h"

// Not used so far.

// Prepares Hindi for a font without shaping: reorders vowel signs and replaces conjuncts. The game's own texts are
// shaped during layout, and don't need this.
struct HindiCorrector {
  static std::string Correct(std::string text);
};

// Shows its text, prepared for such a font, in the Text component of its object.
class TextWrapper : public Component {
 public:
  std::string text;
  void OnStart() override;
  MEMBERS(TextWrapper, Component, text)
};
