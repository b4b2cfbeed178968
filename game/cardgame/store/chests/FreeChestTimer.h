#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The basket that is free every four hours.
class FreeChestTimer : public Component {
 public:
  int minutesToWait = 240, numMaxFreeChests = 1;

  int NumFreeChests() const;
  void ChestClick();
  MEMBERS(FreeChestTimer, Component, minutesToWait, numMaxFreeChests, ChestClick)
};
