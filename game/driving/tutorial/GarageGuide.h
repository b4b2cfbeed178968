#pragma once
#include "game/Game.h"

// What the guides to crates and to mods share.
struct GarageGuide {
  static void Report(const char* guide, int stepDone);
};
