#pragma once
#include "engine/base/Members.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::QvRushMode::Leaderboard {

// A line of the leaderboard.
struct BotInfo {
  std::string botname;
  float botScore = 0, botGoalScore = 0;  // now; roughly, at the end of the rush
  int botRank = 0;                       // when it was made
  bool isPlayer = false;
};
FIELDS(BotInfo, botname, botScore, botGoalScore, botRank, isPlayer)

// The rivals of a rush, whom the program plays. They are stored with each step, so that a restart finds them as they
// were.
class LeaderboardBotHandler : public Scripts::AbstractSingleton<LeaderboardBotHandler> {
 public:
  void Init(bool loadBotState);     // the stored rivals, or new ones without a goal
  void SetGoalScore(int score);     // for the best of them; the others get fractions of it
  void UpdateBot(int secondsLeft);  // once a second
  static int GoalScore();

  const std::vector<BotInfo>& BotList() const { return bots; }
  int FindPlayerRank(int playerScore);                                // 0: the first place; may lie far behind the last
  std::vector<BotInfo> GetAllLeaderboardList(const BotInfo& player);  // without him as long as he is behind them all

 private:
  void SortBy(float BotInfo::* score);  // highest first
  void SaveBotState() const;
  std::vector<BotInfo> bots;
};

}  // namespace StandardModules::QvRushMode::Leaderboard
