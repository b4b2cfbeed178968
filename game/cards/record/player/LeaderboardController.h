#pragma once
#include "game/Game.h"

// The leaderboard to which the player's record refers. It does nothing yet.
class LeaderboardController : public Component {
 public:
  MEMBERS(LeaderboardController, Component)
};
