#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows the player's coins and diamonds above a shop.
class PurseLine : public Component {
 public:
  Ref<Text> coins, diamonds;
  void OnUpdate() override;
  MEMBERS(PurseLine, Component, coins, diamonds)
};
