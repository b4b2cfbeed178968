#pragma once
#include "game/Game.h"

// Somebody who waits, gets in, rides along and gets out.
class Passenger : public Component {
 public:
  MEMBERS(Passenger, Component)
};
