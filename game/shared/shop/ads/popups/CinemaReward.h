#pragma once
#include "game/Game.h"

// One reward of the cinema, where players of the card game get rewards for watching ads, see AdCinema.h.
struct CinemaReward {
  std::string Type, Id;
  int Amount = 0;
  bool Claimed = false, Unlocked = false;
  int PathUid = 0, PathIndex = 0;
};
FIELDS(CinemaReward, Type, Id, Amount, Claimed, Unlocked, PathUid, PathIndex)
