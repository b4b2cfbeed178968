#include "engine/interface/Canvas.h"
#include "game/core/GameClock.h"
#include "game/core/ThisRun.h"
#include "game/garage/CarDataManager.h"
#include "game/progression/RacePassDataManager.h"
#include "game/progression/racepass/RacePassPanel.h"
#include "game/save/QvPrefs.h"
#include "game/startup/QvGameManager.h"
#include "tests/InAnotherRun.h"
#include "tests/game/save/PlayerFixture.h"

namespace {

// A track of five levels: coins for everybody, diamonds with the premium pass. Each amount names its level.
struct Seasons : PlayerFixture {
  Ref<RacePassDataManager> pass;

  void Begin() {
    if (pass) Destroy(pass->object);
    pass = (new SceneObject)->Add<RacePassDataManager>();
    pass->racePassData.emplace();
    for (int level = 1, amount = 1; level <= 5; ++level, amount *= 10) {
      auto& track = pass->racePassData->RacePassRewards;
      track.push_back({2 * level, level, RacePassItemTier::Free, {{ResourceType::Coin, amount}}});
      track.push_back({2 * level + 1, level, RacePassItemTier::RacePass, {{ResourceType::Diamond, amount}}});
    }
  }
  void ReachLevel(int level) { player->AddReward(ResourceType::RacePassXP, 25 * level - player->RacePassExperience()); }
  std::string Has() const {
    return fmt::format("{} coins, {} diamonds, level {}, {} claimed", player->Coin(), player->Diamond(),
                       player->GetNumRacePassLevelsCompleted(), player->userData->claimedRacePassItems->size());
  }
};

TEST_F(Seasons, BeginEverySecondSunday) {
  Begin();
  const struct {
    DateTime time;
    int season;
  } cases[] = {{{2025, 3, 16}, 0}, {{2025, 3, 29, 23, 59}, 0}, {{2025, 3, 30}, 1},
               {{2026, 1, 1}, 20}, {{2025, 3, 10}, 0},         {DateTime(), -52808}};
  for (const auto& c : cases) EXPECT_EQ(pass->RacePassSeasonFromDateTime(c.time), c.season) << c.time.Text();
}

// What was reached and not claimed is paid when the season changes, once, and level 1 begins anew.
TEST_F(Seasons, PayEveryReachedLevelOnce) {
  const struct {
    const char* who;
    bool bought, vip;
    const char* has;
    bool premiumAfterwards;
  } cases[] = {{"without the pass", false, false, "1110 coins, 0 diamonds, level 1, 0 claimed", false},
               {"with the pass", true, false, "1110 coins, 1111 diamonds, level 1, 0 claimed", false},
               {"VIP", false, true, "1110 coins, 1111 diamonds, level 1, 0 claimed", true}};
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  for (const auto& c : cases) {
    SaveFileManager::GetSaveFile("CarSave").OverwriteWithJson("");
    Begin();
    manager->isVip = c.vip;
    pass->RollOverWhenDue();
    pass->SetIsRacePassPremium(c.bought);
    ReachLevel(4);
    player->ClaimRacePassItem(2);
    player->SetCoin(0);

    GameClock::advancingDays += 14;
    EXPECT_TRUE(pass->RollOverWhenDue()) << c.who;
    EXPECT_EQ(Has(), c.has) << c.who;
    EXPECT_EQ(pass->IsRacePassPremium(), c.premiumAfterwards) << c.who;
    EXPECT_FALSE(pass->RollOverWhenDue()) << c.who;
    EXPECT_EQ(Has(), c.has) << c.who;
  }
}

// Whenever the program ends meanwhile, the next run finds the old season or the new one, whole.
TEST_F(Seasons, ChangeOnceAlsoWhenKilled) {
  Begin();
  pass->RollOverWhenDue();
  pass->SetIsRacePassPremium(true);
  ReachLevel(3);
  SaveFileManager::SaveNow();
  Restart();
  GameClock::advancingDays = 14;
  for (int microseconds = 200; microseconds < 60'000; microseconds = microseconds * 5 / 4) {
    InAnotherRun(
        [&] {
          Begin();
          pass->RollOverWhenDue();
          ::usleep(100'000);
        },
        microseconds);
    Restart();
  }
  Begin();
  pass->RollOverWhenDue();
  EXPECT_EQ(Has(), "111 coins, 111 diamonds, level 1, 0 claimed");
  EXPECT_FALSE(pass->IsRacePassPremium());
}

// The older pass: its rewards wait for stars, and then behave like those of the season.
TEST_F(Seasons, TheOlderPassAsksForStars) {
  CarDataManager::Instance();
  Begin();
  ReachLevel(4);
  SceneObject* shown = Canvas::Show(Template::Load("ui/star_pass_cell"));
  auto& cell = *shown->GetInChildren<RacePassItem>();
  const struct {
    int reward, stars;
    const char* button;
    bool claimable;
  } cases[] = {{4, 1, "LOCKED", false}, {4, 2, "CLAIM", true}, {5, 1, "LOCKED", true}, {5, 2, "CLAIM", true}};
  for (const auto& c : cases) {
    cell.itemId = c.reward;
    cell.currentState = RacePassItem::racePassItemState::locked;
    player->carUpgradeTotal = c.stars;
    cell.updateItemState();
    EXPECT_EQ(cell.claimButtonText->Words(), c.button) << c.reward << " with " << c.stars;
    EXPECT_EQ(cell.claimButton->interactable, c.claimable) << c.reward << " with " << c.stars;
  }

  cell.itemId = 4;
  cell.updateItemState();
  cell.ClaimItem();
  EXPECT_EQ(player->Coin(), 10);
  EXPECT_EQ(cell.currentState, RacePassItem::racePassItemState::claimed);
  EXPECT_TRUE(cell.claimedText->Active());
  EXPECT_FALSE(cell.buyButton->Active());
}

}  // namespace
