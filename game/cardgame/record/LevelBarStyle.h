#pragma once
#include "game/Game.h"

// The plate with the level of a card.
class LevelBarStyle : public Component {
 public:
  void SetLevel(int level);
  MEMBERS(LevelBarStyle, Component)
};
