#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Small lamps around a frame, whose light runs round it.
class RunningLamps : public Widget {
 public:
  Tint colour;
  float gap = 22;      // units from lamp to lamp
  float size = 8;      // units across a lamp that is off; a lit one is half as large again
  float radius = 20;   // units, of the frame's corners
  float speed = 0.5f;  // rounds a second
  int lights = 3;      // that run behind each other

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(RunningLamps, Widget, colour, gap, size, radius, speed, lights)
};
