#pragma once
#include "game/Game.h"

// Prepares Hindi for a font without shaping: reorders vowel signs and replaces conjuncts. The game's own texts are
// shaped during layout, and don't need this. Not used so far.
struct HindiCorrector {
  static std::string Correct(std::string text);
};

// Shows its text, prepared by HindiCorrector, in the Text component of its object. Not used so far.
class TextWrapper : public Component {
 public:
  std::string text;
  void OnStart() override;
  MEMBERS(TextWrapper, Component, text)
};
