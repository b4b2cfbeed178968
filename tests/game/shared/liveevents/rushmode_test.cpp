#include "game/shared/core/GameClock.h"
#include "game/shared/liveevents/rushmode/QvRushModeController.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace StandardModules::QvRushMode;
using Leaderboard::BotInfo;
using Leaderboard::LeaderboardBotHandler;

namespace {

struct TestedRush : QvRushModeController {
  static inline std::string text;
  std::string ConfigText() const override { return text; }
  MEMBERS(TestedRush, QvRushModeController)
};
REGISTER(TestedRush)

// A minute of rush every ten minutes, with two minutes in which the player can start it.
struct RushMode : PlayerFixture {
  TestedRush* rush = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    TestedRush::text =
        R"({"enabled": true, "scoreGoal": 60, "durationSec": 60, "timeWindowSec": 120, "startingLevel": 2,
      "intervalSec": 600, "RankedRewards": [{"amount": 9, "type": "coin"}, {"amount": 5, "type": "coin"}],
      "defaultRewards": {"amount": 1, "type": "coin"}})";
    Begin();
    rush->SetCurrentLevel(2);
  }
  void Begin() {
    rush = (new SceneObject)->Add<TestedRush>();
    app.Step();
  }
  void Close() {
    Destroy(rush->object);
    app.Step();
    SaveFileManager::SaveNow();
    Restart();
  }
  void Wait(float seconds) { app.Run(seconds, 0.5f); }
  const char* Phase() const {
    if (rush->HasRushModeStarted()) return "rush";
    return rush->HasRushModeWindowCountdownStarted() ? "window" : "break";
  }
};

}  // namespace

TEST_F(RushMode, WindowsOpenAtRegularIntervals) {
  const std::pair<float, const char*> phases[] = {
      {2, "window"}, {116, "window"}, {6, "break"}, {470, "break"}, {12, "window"}};
  for (const auto& [seconds, phase] : phases) {
    Wait(seconds);
    EXPECT_STREQ(Phase(), phase);
  }
  int windows = 0;
  QvRushModeController::OnRushWindowCountdownStarted.Add([&] { ++windows; });
  (new SceneObject)->Add<TestedRush>();
  EXPECT_EQ(windows, 0) << "a window isn't announced again when the scene is";
  rush->StartRushMode();
  EXPECT_STREQ(Phase(), "rush");
  rush->OnRushScored(40);
  rush->PauseRushGame();
  Wait(30);
  rush->ResumeRushGame();
  Wait(50);
  EXPECT_STREQ(Phase(), "rush") << "the pause does not count";
  Wait(15);
  EXPECT_STREQ(Phase(), "break");
  rush->OnRushScored(40);
  EXPECT_EQ(rush->LatestRushScore(), 40);
  EXPECT_GE(rush->GetPlayerFinalRank(), 0);
}

TEST_F(RushMode, ARushContinuesAfterARestart) {
  for (int number = 1; number <= 2; ++number) {
    Wait(2);
    rush->StartRushMode();
    rush->OnRushScored(7);
    Wait(20);
    const std::string name = LeaderboardBotHandler::Instance()->BotList()[0].botname;
    TestedRush::text = R"({"enabled": false})";
    Close();
    Begin();
    EXPECT_STREQ(Phase(), "rush") << number;
    EXPECT_EQ(rush->Config()->scoreGoal, 60);
    EXPECT_EQ(rush->LatestRushScore(), 7);
    EXPECT_EQ(LeaderboardBotHandler::Instance()->BotList()[0].botname, name);
    Wait(60);
    EXPECT_STREQ(Phase(), "break");
  }
}

TEST_F(RushMode, ARushWithDamagedDataEnds) {
  const std::function<void()> damages[] = {
      [] { RushModePrefs::SetCurrentRushConfig("{"); },
      [] { RushModePrefs::SetPausedSeconds(std::numeric_limits<int>::max()); },
      [] { RushModePrefs::SetRushModeStartTime(GameClock::UtcNow().AddDays(400)); }};
  for (const auto& damage : damages) {
    rush->StartRushMode();
    damage();
    Close();
    Begin();
    EXPECT_STREQ(Phase(), "rush");
    Wait(65);
    EXPECT_STRNE(Phase(), "rush");
  }
  RushModePrefs::SetTimeWindowCountdownStartTime(GameClock::UtcNow().AddDays(400));  // the clock was ahead
  Close();
  Begin();
  Wait(610);
  EXPECT_STREQ(Phase(), "window");
}

TEST_F(RushMode, TheRankDecidesTheReward) {
  const std::pair<int, int> scoresAndRewards[] = {{1000, 9}, {0, 1}};
  for (const auto& [score, reward] : scoresAndRewards) {
    rush->StartRushMode();
    rush->OnRushScored(score);
    EXPECT_EQ(rush->GetFinalReward(), RushReward());
    EXPECT_EQ(rush->GetPlayerReward().amount, reward);
    Wait(65);
    EXPECT_EQ(rush->GetFinalReward(), RushReward({reward, "coin"}));
  }
  for (const char* text : {"3", "{", R"({"RankedRewards": 5})"}) {
    TestedRush::text = text;
    Destroy(rush->object);
    app.Step();
    Begin();
    EXPECT_FALSE(rush->Ready()) << text;
  }
}

TEST_F(RushMode, BotsReachTheirGoalsInTime) {
  LeaderboardBotHandler& bots = *LeaderboardBotHandler::Instance();
  bots.Init(false);
  bots.SetGoalScore(100);
  std::set<std::string> names;
  for (const BotInfo& bot : bots.BotList()) {
    names.insert(bot.botname);
    EXPECT_GE(bot.botGoalScore, 10);
  }
  EXPECT_EQ(names.size(), bots.BotList().size());
  EXPECT_GE(names.size(), 80u);
  for (int left = 60; left > 0; --left) bots.UpdateBot(left);
  EXPECT_EQ(bots.FindPlayerRank(1000), 0);
  EXPECT_NEAR(bots.BotList()[0].botScore, 100, 10);

  const int count = int(names.size());
  EXPECT_EQ(bots.FindPlayerRank(0), count);
  const float missing = std::nearbyint(bots.BotList().back().botScore) + 1000;
  EXPECT_EQ(bots.FindPlayerRank(-1000), int(missing * 2.3456788f)) << "the rank beyond the last bot is made up";
  EXPECT_EQ(int(bots.GetAllLeaderboardList({.botScore = 0}).size()), count);
  EXPECT_EQ(int(bots.GetAllLeaderboardList({.botScore = 50}).size()), count + 1);
}
