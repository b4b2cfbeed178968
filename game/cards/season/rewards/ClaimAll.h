#pragma once
#include "game/Game.h"

// Claims all claimable rewards of a road with one tap: calls `claim` for each one in order, and repeats this until no
// more are claimed. A reward counts as claimed once it is no longer claimable, so refused requests end the loop.
// Everything happens in one frame, and is therefore saved together. Returns how many rewards were claimed.
int ClaimAll(int rewardCount, const std::function<bool(int index)>& claimable,
             const std::function<void(int index)>& claim);
