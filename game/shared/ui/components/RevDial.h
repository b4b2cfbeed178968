#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// The ring of a rev counter: bars around it, lit up to where the needle points.
class RevDial : public Widget {
 public:
  // The first and the last bar, as `amount`; below is the number. DrivingHUD::ShowSpeed() turns the needle to match.
  static constexpr float first = 0.181f, last = 0.824f;
  float amount = 0;  // how far they are lit: a share of the whole turn, clockwise from the bottom
  Tint lit, dark, high;
  float highFrom = 0.7f;  // from there on they warn
  void Draw(const Brush& brush) override;
  MEMBERS(RevDial, Widget, amount, lit, dark, high, highFrom)
};
