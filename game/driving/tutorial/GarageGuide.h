#pragma once
#include "game/Game.h"

// What the guides to crates and to mods share. No window opens by itself over one of them.
class GarageGuide : public Component {
 public:
  virtual bool IsAboutToRun() const = 0;
  static void Report(const char* guide, int stepDone);
  MEMBERS(GarageGuide, Component)
};
