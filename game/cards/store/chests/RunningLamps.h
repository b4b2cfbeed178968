#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Small lamps around a frame, whose light runs round it.
class RunningLamps : public Widget {
 public:
  Tint colour;
  float gap = 22, size = 8, radius = 20;  // units: from lamp to lamp, across one, of the frame's corners
  float speed = 0.5f;                     // rounds a second
  int lights = 3;                         // that run behind each other

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(RunningLamps, Widget, colour, gap, size, radius, speed, lights)
};
