#pragma once
#include "engine/interface/Theme.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Draws small lamps around a frame, with lights that run along them.
class RunningLamps : public Widget {
 public:
  Tint colour;
  float gap = 22;      // canvas units from lamp to lamp
  float size = 8;      // diameter of a lamp that is off, in canvas units; a lit one is 50% larger
  float radius = 20;   // radius of the frame's corners, in canvas units
  float speed = 0.5f;  // rounds a second
  int lights = 3;      // running lights, evenly spaced

  void Draw(const Brush& brush) override;
  bool SolidAt(vec2) const override { return false; }
  MEMBERS(RunningLamps, Widget, colour, gap, size, radius, speed, lights)
};
