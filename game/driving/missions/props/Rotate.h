#pragma once
#include "game/Game.h"

// Rotates around its own vertical axis. Not used so far.
class Rotate : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(Rotate, Component)
};
