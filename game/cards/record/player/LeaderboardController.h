#pragma once
#include "game/Game.h"

// The leaderboard that UserData refers to. It does nothing yet.
class LeaderboardController : public Component {
 public:
  MEMBERS(LeaderboardController, Component)
};
