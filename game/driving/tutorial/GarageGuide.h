#pragma once
#include "game/Game.h"

// What the guides to crates and to mods share. SelfOpening::Free() has to know each guide, or windows open over it.
struct GarageGuide {
  static void Report(const char* guide, int stepDone);
};
