#pragma once
#include "engine/base/Members.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::QvRushMode::Leaderboard {

// A row of the leaderboard.
struct BotInfo {
  std::string botname;
  float botScore = 0;
  float botGoalScore = 0;  // roughly reached at the end of the rush
  int botRank = 0;         // index when it was created
  bool isPlayer = false;
};
FIELDS(BotInfo, botname, botScore, botGoalScore, botRank, isPlayer)

// The bots that the player competes with in a rush. They are saved with each update, so they survive a restart.
class LeaderboardBotHandler : public Scripts::AbstractSingleton<LeaderboardBotHandler> {
 public:
  void Init(bool loadBotState);     // loads the saved bots, or creates new ones without a goal
  void SetGoalScore(int score);     // for the best bot; the others get fractions of it
  void UpdateBot(int secondsLeft);  // once a second
  static int GoalScore();

  const std::vector<BotInfo>& BotList() const { return bots; }
  // The player's rank: 0 = first place, also if there are no bots. Can be far below the last bot.
  int FindPlayerRank(int playerScore);
  std::vector<BotInfo> GetAllLeaderboardList(const BotInfo& player);  // leaves out a player who is behind all bots

 private:
  void SortBy(float BotInfo::* score);  // highest first
  void SaveBotState() const;
  std::vector<BotInfo> bots;
};

}  // namespace StandardModules::QvRushMode::Leaderboard
