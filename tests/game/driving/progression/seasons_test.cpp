#include "engine/interface/Canvas.h"
#include "engine/platform/Preferences.h"
#include "game/driving/garage/skins/SkinObtainedPopup.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/progression/crates/BonusPartsObtainedPopup.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/progression/racepass/RacePassListItem.h"
#include "game/driving/progression/racepass/RacePassPanel.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/results/SeasonRolloverScreen.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/InAnotherRun.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// A pass with five levels: coins for everybody, diamonds with the premium pass. The digits of a sum show which levels
// were paid.
struct Seasons : PlayerFixture {
  static constexpr int today = 14 * 20, far = 14 * 150;  // days; `far` is what a wrong clock says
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
  void ReachLevel(int level) {
    const int needed = level * int(PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL);
    player->AddReward(ResourceType::RacePassXP, needed - player->RacePassExperience());
  }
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

TEST_F(Seasons, ReportClaimableRewards) {
  Begin();
  pass->StartNewSeasonIfDue();
  EXPECT_TRUE(pass->HasClaimableReward()) << "the reward of the first level";
  player->ClaimRacePassItem(2);
  EXPECT_FALSE(pass->HasClaimableReward()) << "the other reward requires the premium pass";
  pass->SetIsRacePassPremium(true);
  EXPECT_TRUE(pass->HasClaimableReward());
}

// Rewards that were reached and not claimed are paid once when the season changes, and the player is back at level 1.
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
    BecomeNew();
    Begin();
    manager->isVip = c.vip;
    pass->StartNewSeasonIfDue();
    pass->SetIsRacePassPremium(c.bought);
    ReachLevel(4);
    player->ClaimRacePassItem(2);
    player->SetCoin(0);

    GameClock::advancingDays += 14;
    EXPECT_TRUE(pass->StartNewSeasonIfDue()) << c.who;
    EXPECT_EQ(Has(), c.has) << c.who;
    EXPECT_EQ(pass->IsRacePassPremium(), c.premiumAfterwards) << c.who;
    EXPECT_FALSE(pass->StartNewSeasonIfDue()) << c.who;
    EXPECT_EQ(Has(), c.has) << c.who;
  }
}

// Whenever the program is killed during the change, the next run finds the old season or the new one, complete.
TEST_F(Seasons, ChangeOnlyOnceEvenIfKilled) {
  Begin();
  pass->StartNewSeasonIfDue();
  pass->SetIsRacePassPremium(true);
  ReachLevel(3);
  SaveFileManager::SaveNow();
  Restart();
  GameClock::advancingDays = 14;
  for (int microseconds = 200; microseconds < 60'000; microseconds = microseconds * 5 / 4) {
    InAnotherRun(
        [&] {
          Begin();
          pass->StartNewSeasonIfDue();
          ::usleep(100'000);
        },
        microseconds);
    Restart();
  }
  Begin();
  pass->StartNewSeasonIfDue();
  EXPECT_EQ(Has(), "111 coins, 111 diamonds, level 1, 0 claimed");
  EXPECT_FALSE(pass->IsRacePassPremium());
}

// What was bought stays, and nothing is paid twice, even if the store is late or a clock has been wrong.
TEST_F(Seasons, KeepPurchasesDespiteAWrongClock) {
  (new SceneObject)->Add<QvGameManager>();
  struct Day {
    int day;
    const char* has;
    bool pass;
  };
  const struct {
    const char* story;
    std::vector<Day> days;
  } cases[] = {
      {"a clock in 2001",
       {{-9000, "100 coins, 0 diamonds, level 4, 1 claimed", true},
        {today, "100 coins, 0 diamonds, level 4, 1 claimed", true}}},
      {"a clock in 2030, twice",
       {{far, "1111 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today, "1111 coins, 1111 diamonds, level 4, 8 claimed", true},
        {far, "1111 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today, "1111 coins, 1111 diamonds, level 4, 8 claimed", true}}},
      {"a clock that goes back by one season, then by three",
       {{today + 14, "1111 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today + 28, "1112 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today + 42, "1113 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today + 56, "1114 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today + 42, "1114 coins, 1111 diamonds, level 1, 1 claimed", false},
        {today, "1114 coins, 1111 diamonds, level 4, 8 claimed", true}}},
      {"a clock in 2030, right again in the next season",
       {{far, "1111 coins, 1111 diamonds, level 1, 0 claimed", false},
        {today + 14, "1111 coins, 1111 diamonds, level 1, 0 claimed", false}}},
  };
  for (const auto& c : cases) {
    BecomeNew();
    GameClock::advancingDays = today;
    Begin();
    pass->StartNewSeasonIfDue();
    pass->ActivateRacePassPremium();
    ReachLevel(4);
    player->ClaimRacePassItem(6);
    for (const Day& day : c.days) {
      GameClock::advancingDays = day.day;
      pass->StartNewSeasonIfDue();
      EXPECT_EQ(Has(), day.has) << c.story << ", day " << day.day;
      EXPECT_EQ(pass->IsRacePassPremium(), day.pass) << c.story << ", day " << day.day;
    }
  }
}

TEST_F(Seasons, APassBoughtWhileTheClockSays2030LastsOneSeason) {
  (new SceneObject)->Add<QvGameManager>();
  for (const int right : {today, today + 14}) {
    BecomeNew();
    const auto hasPass = [&](int day) {
      GameClock::advancingDays = day;
      pass->StartNewSeasonIfDue();
      return pass->IsRacePassPremium();
    };
    GameClock::advancingDays = today;
    Begin();
    player->userData->racePassSeason = pass->GetCurrentRacePassSeasonNum();
    EXPECT_FALSE(hasPass(today));
    EXPECT_FALSE(hasPass(far));
    pass->ActivateRacePassPremium();
    EXPECT_TRUE(hasPass(right)) << right;
    EXPECT_TRUE(hasPass(far)) << right;
    EXPECT_TRUE(hasPass(right)) << right;
    EXPECT_FALSE(hasPass(right + 14)) << "the premium pass lasts one season, however often the clock changes";
    EXPECT_TRUE(hasPass(far)) << right;
    EXPECT_FALSE(hasPass(right + 14)) << right;
  }
}

TEST_F(Seasons, BeginAgainForAPlayerWhoStartedIn2030) {
  (new SceneObject)->Add<QvGameManager>();
  GameClock::advancingDays = far;
  Begin();
  pass->StartNewSeasonIfDue();
  ReachLevel(4);
  for (const int day : {0, 1, 14, 28}) {
    GameClock::advancingDays = today + day;
    EXPECT_EQ(pass->StartNewSeasonIfDue(), day >= 14) << day;
    EXPECT_EQ(player->GetNumRacePassLevelsCompleted(), day >= 14 ? 1 : 4) << day;
  }
}

TEST_F(Seasons, APassCountsForOneEarlierSeasonAtMost) {
  Begin();
  const auto hasPass = [&](int day) {
    GameClock::advancingDays = day;
    pass->StartNewSeasonIfDue();
    return pass->IsRacePassPremium();
  };
  for (const int day : {280, 294, 308}) EXPECT_FALSE(hasPass(day));
  pass->ActivateRacePassPremium();
  EXPECT_TRUE(hasPass(294)) << "the clock may have been wrong when the pass was bought";
  EXPECT_FALSE(hasPass(280));
  EXPECT_TRUE(hasPass(308));
}

TEST_F(Seasons, ThePremiumPassCountsForTheSeasonOfPurchase) {
  (new SceneObject)->Add<QvGameManager>();
  Begin();
  pass->StartNewSeasonIfDue();
  ReachLevel(2);
  GameClock::advancingDays += 14;
  // During start-up, a purchase may arrive before the pass's data
  const auto data = std::exchange(pass->racePassData, {});
  pass->ActivateRacePassPremium();
  pass->racePassData = data;
  EXPECT_TRUE(pass->StartNewSeasonIfDue());
  EXPECT_EQ(Has(), "11 coins, 0 diamonds, level 1, 0 claimed") << "the old season was played without the premium pass";
  EXPECT_TRUE(pass->IsRacePassPremium());
}

// In the next run the store is late, or reports that the subscription has ended meanwhile.
TEST_F(Seasons, SubscribersArePaidWhateverTheStoreReportsLater) {
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  for (const auto [stillSubscribed, store] :
       {std::pair(true, PurchaserState::LOADING), {true, PurchaserState::SUCCESS}, {false, PurchaserState::LOADING}}) {
    BecomeNew();
    Begin();
    Purchaser::state = PurchaserState::SUCCESS;
    manager->isVipPremium = true;
    pass->StartNewSeasonIfDue();
    ReachLevel(2);
    manager->isVipPremium = stillSubscribed;
    pass->StartNewSeasonIfDue();

    GameClock::advancingDays += 14;  // the next run
    manager->isVipPremium = false;
    Purchaser::state = store;
    pass->StartNewSeasonIfDue();
    EXPECT_EQ(player->Diamond(), stillSubscribed ? 11 : 0);
  }
}

TEST_F(Seasons, SubscribersArePaidOnOtherDevicesToo) {
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  Purchaser::state = PurchaserState::SUCCESS;
  Begin();
  manager->isVipPremium = true;
  pass->StartNewSeasonIfDue();

  manager->isVipPremium = false;
  Preferences::DeleteAll();  // as on another device
  for (const char* season : {"the subscribed season", "a season without a report from any store"}) {
    pass->StartNewSeasonIfDue();
    ReachLevel(2);
    GameClock::advancingDays += 14;
    pass->StartNewSeasonIfDue();
    EXPECT_EQ(player->Diamond(), 11) << season;
  }
}

TEST_F(Seasons, TheRolloverScreenAddsUpUnclaimedRewards) {
  auto& window = *Canvas::Show(Template::Load("ui/season_rollover"))->Get<SeasonRolloverScreen>();
  window.object->SetActive(true);
  using enum ResourceType;
  const struct {
    std::vector<PlayerInfo::RacePassItemObtained> items;
    const char* reads;
  } cases[] = {{{{.Type = Coin, .Quantity = 1000},
                 {.Type = Diamond, .Quantity = 5},
                 {.Type = Coin, .Quantity = 500},
                 {.Type = Coin, .Quantity = 70, .IsPremium = true}},
                "70 1,500 5 "},
               {{{.Type = Diamond, .Quantity = 9}}, "9 "}};
  for (const auto& c : cases) {
    window.Init(c.items, 3);
    app.Step();
    std::string reads;
    for (const RacePassListItem* cell : window.object->AllInChildren<RacePassListItem>())
      reads += cell->quantityText->Words() + " ";
    EXPECT_EQ(reads, c.reads);
    EXPECT_EQ(window.seasonText->Words(), "Season 4");
  }
}

TEST_F(Seasons, TheHintOfARewardAtTheEdgeStaysOnTheScreen) {
  auto& hint = *Canvas::Show(Template::Load("ui/pass_tip"))->Get<Tooltip_ObjectSnap>();
  const Rect &area = *Rect::Of(hint.object), &screen = *Rect::Of(hint.object->Parent());
  Transform* reward = (new SceneObject)->transform;
  for (const float side : {-1.f, 1.f}) {
    reward->SetWorldPosition(vec3(screen.Middle() + screen.Extent() * side, 0));
    hint.TrackObject(reward);
    EXPECT_EQ(area.At(), (screen.Extent() - area.Extent()) / 2.f * side);
  }
}

// The screen has no counter for mods and skins, so each one is shown in a window.
TEST_F(Seasons, ClaimedModsAndSkinsAreShown) {
  using enum ResourceType;
  const ResourceType gifts[] = {CarBonusPart, Skin, CarBonusPart};
  player->GrantFreeCar({0});
  Begin();
  pass->StartNewSeasonIfDue();
  pass->racePassData->RacePassRewards.clear();
  for (int i = 0; i < 3; ++i)
    pass->racePassData->RacePassRewards.push_back({i, 1, RacePassItemTier::Free, {{gifts[i], 1}}});
  CanvasManager& canvas = *CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
  canvas.object->GetInChildren<QuestsRacePassScreen>(Inactive::Include)->ShowRacePassScreen();
  app.Run(0.5f);
  ReachLevel(1);
  for (int i = 0; i < 3; ++i) {
    player->ClaimRacePassItem(i);
    SceneObject* const mods = canvas.popupBonusPartsRecieved->object;
    SceneObject* const paint = canvas.popupSkinRecieved->object;
    EXPECT_EQ(mods->Active(), gifts[i] == CarBonusPart) << i;
    EXPECT_EQ(paint->Active(), gifts[i] == Skin) << i;
    for (SceneObject* window : {mods, paint}) window->SetActive(false);
  }
}

// The older pass: its rewards are unlocked by stars, and then behave like those of the season.
TEST_F(Seasons, TheOldPassRequiresStars) {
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
