#pragma once
#include "game/Game.h"

// Leads from one game into the other, by a button.
class GameDoor : public Component {
 public:
  void ToFeastLane();
  void ToGarage();
  MEMBERS(GameDoor, Component, ToFeastLane, ToGarage)
};
