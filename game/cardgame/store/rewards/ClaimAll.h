#pragma once
#include "game/Game.h"

// While one lives, chests that are granted show what they hold at once, instead of waiting to be opened.
class SkipChestOpening {
 public:
  SkipChestOpening();
  ~SkipChestOpening();
  SkipChestOpening(const SkipChestOpening&) = delete;
  SkipChestOpening& operator=(const SkipChestOpening&) = delete;

 private:
  int before;
};

// Takes by one tap all that waits on a road: asks for every reward of it that `claimable` names, in order, and begins
// again until a pass over the road changes nothing. A reward counts as taken when it is no longer claimable, so a
// refused request ends it. All of it falls into one frame, and so into one step of the player's record.
// Returns how many were taken.
int ClaimAll(int rewards, const std::function<bool(int index)>& claimable, const std::function<void(int index)>& claim);
