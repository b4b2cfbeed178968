#pragma once
#include "game/Game.h"

// Marks objects whose pictures are for comparing compression formats. Not used so far.
class TestCompression : public Component {
 public:
  MEMBERS(TestCompression, Component)
};
