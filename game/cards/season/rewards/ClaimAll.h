#pragma once
#include "game/Game.h"

// Claims all waiting rewards of a road with one tap: calls `claim` for each one that is `claimable`, in order, and
// repeats this until a pass over the road changes nothing. A reward counts as taken when it is no longer claimable, so
// refused requests end the loop. All of it happens in one frame, and so in one step of the player's record.
// Returns how many were taken.
int ClaimAll(int rewards, const std::function<bool(int index)>& claimable, const std::function<void(int index)>& claim);
