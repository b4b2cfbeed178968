#include "game/driving/progression/scores/ScoreTracker.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/game/driving/player/PlayerFixture.h"

using Leaderboard::BestScores;
using Leaderboard::ScoreTracker;

TEST_F(PlayerFixture, TheBestScoresOfDayWeekAndAllTimeAreKept) {
  const auto start = [this](DateTime now) {
    Time::SetFakeUtc(now.Ticks());
    SaveFileManager::SaveNow();
    Restart();
    ScoreTracker::Instance()->Init();
    return ScoreTracker::Instance();
  };
  QvPrefs::SetInt("LBA-0", 1200);
  QvPrefs::SetInt("RecordScore", 900);
  ScoreTracker* scores = start({2025, 12, 20, 10});
  EXPECT_EQ(scores->GetAllTimeScores(), (BestScores{900, 0, 0})) << "the saved record overrides the list";
  const struct {
    int score;
    bool enters;
    BestScores daily;
  } added[] = {{500, true, {500, 0, 0}},      {300, true, {500, 300, 0}},  {400, true, {500, 400, 300}},
               {300, false, {500, 400, 300}}, {0, false, {500, 400, 300}}, {600, true, {600, 500, 400}}};
  for (const auto& one : added) {
    bool entered = false;
    scores->AddScore(one.score, [&](bool changed) { entered = changed; });
    EXPECT_EQ(entered, one.enters) << one.score;
    EXPECT_EQ(scores->GetDailyScores(), one.daily);
  }
  scores = start({2025, 12, 27, 9, 59, 59});  // a second less than a week
  EXPECT_EQ(scores->GetDailyScores(), BestScores{});
  EXPECT_EQ(scores->GetWeeklyScores(), (BestScores{600, 500, 400}));
  scores = start({2025, 12, 27, 10});
  EXPECT_EQ(scores->GetWeeklyScores(), BestScores{});
  EXPECT_EQ(scores->GetAllTimeScores(), (BestScores{900, 600, 500}));
  QvPrefs::SetInt("RecordScore", 550);
  EXPECT_EQ(start({2025, 12, 28})->GetAllTimeScores(), (BestScores{600, 550, 500})) << "the best score comes first";
}
