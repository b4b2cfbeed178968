#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// A glow without an edge.
class SoftLight : public Widget {
 public:
  Tint colour;
  float share = 0.5f;  // of its half size that fades out
  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(SoftLight, Widget, colour, share)
};

// Beams that fan out from the middle and turn slowly.
class LightBeams : public Widget {
 public:
  Tint colour;
  int count = 12;
  float speed = 14;  // degrees a second
  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(LightBeams, Widget, colour, count, speed)
};
