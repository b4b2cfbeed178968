#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Draws a soft glow, which fades out towards its edge.
class SoftLight : public Widget {
 public:
  Tint colour;
  float share = 0.5f;  // width of the faded edge, as a fraction of half the shorter side
  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(SoftLight, Widget, colour, share)
};
