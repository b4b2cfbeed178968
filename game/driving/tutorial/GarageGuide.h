#pragma once
#include "game/Game.h"

// Base of the guides to crates and to mods. While one of them is running, no window opens by itself.
class GarageGuide : public Component {
 public:
  virtual bool IsAboutToRun() const = 0;  // also true while it is running
  static void Report(const char* guide, int stepDone);
  MEMBERS(GarageGuide, Component)
};
