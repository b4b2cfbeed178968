#pragma once
#include "game/Game.h"

// A tile that sells a chest of the player's arena.
class PurchaseChestButton : public Component {
 public:
  MEMBERS(PurchaseChestButton, Component)
};
