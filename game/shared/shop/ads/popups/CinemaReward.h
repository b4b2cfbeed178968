#pragma once
#include "game/Game.h"

// One reward on a path of the cinema.
struct CinemaReward {
  std::string Type, Id;
  int Amount = 0;
  bool Claimed = false, Unlocked = false;
  int PathUid = 0, PathIndex = 0;
};
FIELDS(CinemaReward, Type, Id, Amount, Claimed, Unlocked, PathUid, PathIndex)
