#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Draws the ring of a rev counter. Its bars are lit up to where the needle points.
class RevDial : public Widget {
 public:
  // Positions of the first and the last bar, in the unit of `amount`. The speed is shown in the gap between them.
  // DrivingHUD::ShowSpeed() rotates the needle to match.
  static constexpr float first = 0.181f, last = 0.824f;
  float amount = 0;  // how far the bars are lit, as a fraction of a full turn, clockwise from the bottom
  Tint lit, dark, high;
  float highFrom = 0.7f;  // bars beyond this have the colour `high`
  void Draw(const Brush& brush) override;
  MEMBERS(RevDial, Widget, amount, lit, dark, high, highFrom)
};
