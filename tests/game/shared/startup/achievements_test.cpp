#include "engine/interface/Canvas.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/achievements/AchievementManager.h"
#include "game/shared/startup/achievements/QvQuestRewards.h"
#include "game/shared/startup/achievements/ToastController.h"
#include "services/Answers.h"
#include "services/PlatformGames.h"
#include "services/Settings.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace StandardModules::Social_Platform_Plugin;
using Scripts::AchievementManager;
using StandardModules::QvQuestRewards::RewardCategory;
using StandardModules::Toast::AchievementToastController;
using StandardModules::Toast::ToastState;

namespace {

struct Achievements : PlayerFixture {
  SceneObject* notices = Canvas::Show(Template::Load("ui/notice_banners"));
  AchievementToastController* toaster = notices->GetInChildren<AchievementToastController>();
  QvGameManager* game = nullptr;
  int won = 0;

  void SetUp() override {
    PlayerFixture::SetUp();
    game = (new SceneObject("_preload"))->Add<QvGameManager>();
    game->achievementToaster = toaster;
    Settings::Set("games.signedIn", true);
  }
  std::shared_ptr<QvAchievement> Add(const char* id, std::function<int()> count, int target) {
    auto achievement = std::make_shared<QvAchievement>();
    achievement->_androidId = achievement->CanonicalName = id;
    achievement->_getNumerator = std::move(count);
    achievement->_denominator = target;
    game->Achievements.push_back(achievement);
    return achievement;
  }
  int Stars() const { return game->qvQuestRewards->GetStars(); }
  std::string Shown() const { return toaster->toastText->Words(); }
};

TEST_F(Achievements, GrantStarsOnceAndRetryFailedReports) {
  int events = 0;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(
      game, [&](StandardModule::PlayerStat& stat) { events += stat.counter == "achievement"; });
  const auto races = Add("races", [this] { return won; }, 1000);
  Add("broken", []() -> int { throw std::runtime_error("no such count"); }, 1);
  Add("empty", [] { return 1; }, 0);
  won = 999;
  Answers::Of("games").failure = "offline";
  AchievementManager::CheckAchievementUnlock();
  app.Run(5);
  EXPECT_EQ(Stars(), 0) << "99.9 % is not done";
  EXPECT_EQ(AchievementManager::GetCachedProgress(*races), 0);
  Answers::Of("games").failure = "";
  app.Run(5);
  EXPECT_EQ(AchievementManager::GetCachedProgress(*races), 99);

  won = 1000;
  for (int i = 0; i < 2; ++i) {
    AchievementManager::CheckAchievementUnlock();
    app.Run(5);
  }
  EXPECT_EQ(Stars(), 3);
  EXPECT_EQ(events, 1);

  Add("elsewhere", [] { return 0; }, 10);
  PlatformGames::ReportProgress("elsewhere", 100);
  PlatformGames::ReportProgress("unknown", 50);
  app.Run(1);
  AchievementManager::LoadAchievementStatus();
  app.Run(1);
  EXPECT_EQ(Stars(), 6) << "it was reached on another device";
}

TEST_F(Achievements, StarsUnlockItemsAndShowANotice) {
  auto& rewards = *game->qvQuestRewards;
  rewards.Rewards = {{1, RewardCategory::CardBack, 3, ""}, {2, RewardCategory::tileset, 6, ""}};
  QvAchievement first, second;
  first._androidId = "first";
  second._androidId = "second";
  rewards.Award(first);
  rewards.Award(first);
  EXPECT_EQ(Shown(), "Unlocked a new CardBack collection item!");
  EXPECT_TRUE(rewards.Rewards[0].IsAffordable());
  EXPECT_FALSE(rewards.Rewards[1].IsAffordable());
  rewards.Award(second);
  app.Run(10);
  EXPECT_EQ(Shown(), "Unlocked a new tileset collection item!");

  rewards.Rewards[1].Activate();
  EXPECT_FALSE(QvPrefs::HasKey("QvQuestRewards_SelectedRewardID_tileset")) << "no code uses this kind of item";
  int used = 0;
  rewards.RewardActivators[2] = [&] { ++used; };
  rewards.Rewards[1].Activate();
  EXPECT_EQ(used, 1);
  EXPECT_EQ(QvPrefs::GetInt("QvQuestRewards_SelectedRewardID_tileset"), 2);
}

TEST_F(Achievements, NoticesAppearOneByOneAtAnyFrameRate) {
  for (const float frame : {1 / 30.f, 1 / 144.f}) {
    toaster->Send("first", 1);
    for (int i = 0; i < 4; ++i) toaster->Send("again");
    float shownAfter = 0, stayed = 0;
    for (; toaster->State() == ToastState::Showing; shownAfter += frame) app.Step(frame);
    for (; toaster->State() == ToastState::Displayed; stayed += frame) app.Step(frame);
    EXPECT_NEAR(shownAfter, 0.55f, 0.1f);
    EXPECT_NEAR(stayed, 1, 0.1f);
    int again = 0;
    for (ToastState before = toaster->State(); toaster->State() != ToastState::Hidden; before = toaster->State()) {
      app.Step(frame);
      again += before == ToastState::Hiding && toaster->State() == ToastState::Showing;
    }
    EXPECT_EQ(again, 3) << "the fourth was dropped";
  }
}

}  // namespace
