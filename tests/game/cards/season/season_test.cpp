#include "game/cards/menus/PopupManager.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/season/BattlePassPurchasePopup.h"
#include "game/cards/season/BattlePassTierVis.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/season/events/SpecialEventsPage.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "tests/game/cards/menus/MenuFixture.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

TEST(SeasonCalendar, SeasonsAreCalendarMonths) {
  TestApp app;
  const struct {
    DateTime time;
    int season, pass;
  } cases[] = {
      {DateTime(2026, 7, 1), 1, 1},  {DateTime(2027, 1, 1), 1, 1},     {DateTime(2027, 1, 31, 23, 59), 1, 1},
      {DateTime(2027, 2, 1), 2, 2},  {DateTime(2027, 12, 31), 12, 12}, {DateTime(2028, 1, 1), 13, 1},
      {DateTime(2029, 3, 5), 27, 3},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.time.Text());
    EXPECT_EQ(SeasonCalendar::SeasonAt(c.time), c.season);
    EXPECT_EQ(SeasonCalendar::PassNumber(c.season), c.pass);
    EXPECT_GT(SeasonCalendar::End(c.season), c.time);
  }
  EXPECT_EQ(SeasonCalendar::End(2), DateTime(2027, 3, 1));
}

// A player who starts before the first season already belongs to it. It lasts until 31 January.
TEST_F(MenuFixture, ANewPlayersSeasonPassLastsUntilTheSeasonEnds) {
  const auto on = [&](int year, int month, int day) {
    SeasonFixture::SetDay(year, month, day);
    OpenMenu();
  };
  on(2026, 12, 25);
  UserData& player = *UserData::Instance;
  player.UnlockBattlePass(true);
  player.userDataInfo.dailyCheckInProgress = {1, 2};
  on(2027, 1, 1);
  EXPECT_TRUE(player.IsBattlePassUnlocked());
  EXPECT_EQ(player.userDataInfo.dailyCheckInProgress.size(), 2u);
  player.userDataInfo.lastRolloverFinished = 0;  // as in older save data
  on(2027, 1, 1);
  EXPECT_TRUE(player.IsBattlePassUnlocked());
  on(2027, 2, 1);
  EXPECT_FALSE(player.IsBattlePassUnlocked());
}

TEST_F(MenuFixture, OwnedTiersAreNotSoldWithTheSeasonPass) {
  SeasonFixture::SetDay(2027, 1, 10);
  OpenMenu();
  for (const auto& [tier, sold] : {std::pair{15, true}, {16, false}, {30, false}}) {
    UserData::Instance->SetBattlePassPoints(tier * 8, false, true);
    menus->ShowBattlePassPurchasePopup();
    app.Run(0.1f);
    auto* popup = FindAll<BattlePassPurchasePopup>().front();
    EXPECT_EQ(popup->comboPurchaseContainer->Active(), sold) << tier;
    Destroy(popup->object);
    app.Run(0.1f);
  }
}

TEST_F(MenuFixture, OpenWindowsNoticeANewDayAndANewSeason) {
  QvGameManager::Instance()->ForceConnCheckSuccess = true;
  SeasonFixture::SetDay(2027, 1, 30);
  OpenMenu();
  UserData& player = *UserData::Instance;
  player.userDataInfo.battlePassPointsToday = 10;
  player.userDataInfo.battlePassDayTimestampTicks = GameClock::UtcNowTicks();
  EXPECT_TRUE(player.HasHitBattlePassDailyLimit());
  DailyCheckInRewardsHandler& days = DailyCheckInController::RewardsHandler();
  EXPECT_TRUE(days.RequestReward(days.Rewards()->rewards[0].uniqueID, 0));

  SeasonFixture::SetDay(2027, 1, 31);
  app.Run(1.1f);
  EXPECT_FALSE(player.HasHitBattlePassDailyLimit());
  menus->OpenDailyCheckInPopup();
  menus->OpenBattlePass();
  app.Run(2);
  const BattlePassController& pass = *menus->BattlePass();
  player.SetBattlePassPoints(8, false, false);
  app.Run(0.5f);
  EXPECT_TRUE(pass.tierUnlockedAnimation->Active());
  const auto firstDayClaimed = [] { return FindAll<DailyCheckInRewardPrefab>().front()->WasReceived(); };
  EXPECT_TRUE(firstDayClaimed());

  SeasonFixture::SetDay(2027, 2, 1);
  app.Run(3);
  EXPECT_FALSE(pass.tierUnlockedAnimation->Active()) << "it covers the window";
  EXPECT_TRUE(pass.CanNativeClose());
  EXPECT_FALSE(firstDayClaimed());
}

// The player has won January's guest table, but returns in February, and without a connection at first.
TEST_F(MenuFixture, TheLastRewardOfAnEventIsPaidOnReturn) {
  SeasonFixture::SetDay(2027, 1, 10);
  UserData& player = *UserData::Instance;
  const SpecialEventInfo january = *SpecialEventsDataHandler::Instance()->GetEventInfo(3);
  ASSERT_EQ(EventEntry::Enter(january), EventEntry::Outcome::Entered);
  for (int i = 0; i < 4; ++i) player.OnSpecialEventMatchWin(january.eventTypeID);
  SeasonFixture::SetDay(2027, 2, 3);
  OpenMenu();
  const auto entered = [&] { return player.SpecialEventUniqueID(january.eventTypeID); };
  EXPECT_EQ(entered(), january.uniqueID);
  Device::EditProfile().connectivity = Connectivity::Wifi;
  Device::Changed();
  ASSERT_TRUE(StepUntil(app, [] {
    services::WebCheck::NetVerified();
    return NetworkInfo::Instance()->InternetReachable();
  }));
  tabs->ChangePage(StandardMenuPage::Events);
  app.Run(1);
  EXPECT_NE(entered(), january.uniqueID);
  EXPECT_EQ(player.userDataInfo.eventsLeft.back().rewardProgress, std::vector{4});
  EXPECT_FALSE(PopupManager::PopupsBlocked) << "the player still has to be greeted";
}

TEST_F(MenuFixture, TheEventsPageDropsAPointEventThatHasEnded) {
  for (const int day : {27, 28}) {
    SeasonFixture::SetDay(2027, 1, day);
    if (day == 27) {
      OpenMenu();
      const PointEventInfo& event = *PointEventController::InfoHandler().Info();
      UserData::Instance->SetEventPoints(std::to_string(event.eventId), 95);  // enough for rewards
    }
    tabs->ChangePage(StandardMenuPage::Shop);
    app.Run(1);
    EXPECT_EQ(FindAll<PointEventButtonPrefab>().empty(), day == 28) << "the home page has a button, too";
    tabs->ChangePage(StandardMenuPage::Events);
    app.Run(1);
    const SceneObject& events = *FindAll<SpecialEventsPageController>().front()->specialEventsContainer;
    EXPECT_EQ(events.GetInChildren<PointEventButtonPrefab>() != nullptr, day == 27);
    const auto isOfEvents = [](NotifiableBase* badge) { return badge->GetNotifyOption() == NotifyOption::Events; };
    const auto badges = FindAll<NotifiableBase>();
    EXPECT_EQ((*std::ranges::find_if(badges, isOfEvents))->IsNotified(), day == 27);
  }
}

// The season pass as defined in tools/cards/data/tables.py: it has 30 tiers of 8 hearts each, and each further tier
// pays 60 coins, up to 1,500. Players without the pass get at most 10 hearts per day, not counting the first gain.
struct Season : SeasonFixture {
  // Starts the game on this day. Returns how many seasons have ended since the last visit.
  int Visit(DateTime day) {
    Time::SetFakeUtc(day.Ticks());
    player->BeginFirstSeason();
    int seasons = 0;
    while (player->IsNewSeason()) {
      const NewSeasonInfo news = player->NewSeason();
      seasons += news.newSeason > news.oldSeason;
    }
    return seasons;
  }
  void BelongTo(int season) {
    player->userDataInfo.seasonsLeft.clear();
    player->userDataInfo.currentBattlePassSeason = player->userDataInfo.lastRolloverFinished = season;
  }
};

TEST_F(Season, DailyHeartsAreLimitedWithoutTheSeasonPass) {
  Pass();
  const struct {
    const char* name;
    int today, gain;
    bool owned, newDay;
    int points, todayAfter;
  } cases[] = {
      {"below the limit", 3, 4, false, false, 104, 7},
      {"over the limit", 8, 4, false, false, 102, 10},
      {"at the limit", 10, 4, false, false, 100, 10},
      {"with the pass", 8, 4, true, false, 104, 12},
      {"the first gain of a day has no limit", 10, 14, false, true, 114, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    UserDataInfo& info = player->userDataInfo;
    info.battlePassPoints = 100;
    info.battlePassPointsToday = c.today;
    info.isVip = c.owned;
    info.battlePassDayTimestampTicks = DateTime(2027, 1, c.newDay ? 9 : 10).Ticks();
    player->SetBattlePassPoints(100 + c.gain, true, false);
    EXPECT_EQ(player->GetBattlePassPoints(), c.points);
    EXPECT_EQ(info.battlePassPointsToday, c.todayAfter);
  }
  player->SetBattlePassPoints(50, false, false);
  EXPECT_EQ(player->GetBattlePassPoints(), 114) << "hearts are not taken away";
  player->SetBattlePassPoints(-5, false, true);
  EXPECT_EQ(player->GetBattlePassPoints(), 0);

  player->userDataInfo.battlePassPointsToday = 10;
  SetDay(2027, 1, 11);
  for (const bool trusted : {false, true}) {
    NetworkInfo::Instance()->networkedTime = !trusted;
    player->SetBattlePassPoints(player->GetBattlePassPoints(), true, false);
    EXPECT_EQ(player->HasHitBattlePassDailyLimit(), !trusted) << "the player may have changed the clock";
  }
}

TEST_F(Season, ANewSeasonResetsHeartsPassAndTrophies) {
  Pass();
  player->SetTotalTrophyAmount(4600);
  player->UnlockBattlePass(true);
  player->SetBattlePassPoints(32 * 8, false, false);
  player->userDataInfo.dailyCheckInProgress = {0, 1, 2};
  const int coins = player->FreemiumCurrency();
  EXPECT_FALSE(player->IsNewSeason());

  SetDay(2027, 2, 1, 0);
  ASSERT_TRUE(player->IsNewSeason());
  const NewSeasonInfo news = player->NewSeason();
  EXPECT_EQ(news.oldTrophy, 4600);
  EXPECT_EQ(news.newTrophy, 4000);
  EXPECT_EQ(news.newSeason, 2);
  EXPECT_EQ(news.coinsBanked, 120);
  EXPECT_EQ(player->FreemiumCurrency(), coins + 120);
  EXPECT_EQ(player->TotalTrophies(), 4000);
  EXPECT_EQ(player->GetBattlePassPoints(), 0);
  EXPECT_FALSE(player->IsBattlePassUnlocked());
  EXPECT_TRUE(player->DailyCheckInProgress().empty());
  EXPECT_FALSE(player->IsNewSeason()) << "the season begins only once";
}

TEST_F(Season, APaidSeasonPassLastsAllMonth) {
  const auto start = [&](int lastRollover, int last, int present, int checkIns) {
    UserDataInfo& info = player->userDataInfo;
    info.currentBattlePassSeason = 2;
    info.lastRolloverFinished = lastRollover;
    info.TrophySeasonRecords[1] = last;
    info.TrophySeasonRecords[2] = present;
    info.dailyCheckInProgress.assign(size_t(checkIns), 1);
    SetDay(2027, 2, 4);
    return player->IsNewSeason();
  };
  EXPECT_TRUE(start(1, 4500, 4800, 0)) << "so many trophies must be from an older season";
  EXPECT_TRUE(start(1, 100, 200, 5)) << "more daily rewards claimed than days have passed";
  EXPECT_FALSE(start(2, 4500, 4800, 5)) << "a good player keeps the season pass";
  EXPECT_FALSE(start(1, 4500, 4400, 4));

  // Paid on the 31st, confirmed on the 1st
  SetDay(2027, 3, 1, 0);
  player->UnlockBattlePass(true);
  EXPECT_EQ(player->userDataInfo.currentBattlePassSeason, 3);
  EXPECT_TRUE(player->IsBattlePassUnlocked());
  EXPECT_FALSE(player->IsNewSeason());

  // The device's clock is a month ahead, and there is no trusted time yet
  NetworkInfo::Instance()->networkedTime = true;
  SetDay(2027, 4, 4);
  EXPECT_FALSE(player->IsNewSeason());
  NetworkInfo::Instance()->networkedTime = false;
  EXPECT_TRUE(player->IsNewSeason());
}

// Starts the game with a wrong clock, and then with the right one again. The season goes on, and its end is only paid
// once.
TEST_F(Season, AWrongClockLosesNothing) {
  const struct {
    const char* name;
    std::vector<DateTime> wrong;
  } cases[] = {{"none", {}},
               {"an empty battery", {DateTime(2000, 1, 1)}},
               {"far ahead", {DateTime(2030, 5, 10)}},
               {"a month ahead", {DateTime(2027, 3, 5)}},
               {"one after the other", {DateTime(2000, 1, 1), DateTime(2030, 5, 10), DateTime(2000, 1, 1)}},
               {"the month before", {DateTime(2030, 5, 10), DateTime(2027, 1, 20)}}};
  Pass();
  for (const bool began : {false, true})  // whether the player started in January, or only in February
    for (const auto& c : cases) {
      SCOPED_TRACE(c.name);
      UserDataInfo& info = player->userDataInfo;
      BelongTo(began ? 1 : 2);
      info.battlePassDayTimestampTicks = DateTime(2027, 1, 10).Ticks();
      Visit(DateTime(2027, 2, 10));
      player->UnlockBattlePass(true);
      player->SetBattlePassPoints(32 * 8, false, true);
      player->SetTotalTrophyAmount(4600);
      info.dailyCheckInProgress = {0, 1};
      info.lastDailyCheckInTicks = DateTime(2027, 2, 10).Ticks();
      info.battlePassPremiumProgress = {3, 5};
      info.trophyRewardsProgress = {1, 41};
      const int coins = player->FreemiumCurrency();

      for (const DateTime day : c.wrong) Visit(day);
      Visit(DateTime(2027, 2, 12));
      EXPECT_TRUE(player->IsBattlePassUnlocked());
      EXPECT_EQ(player->GetBattlePassPoints(), 32 * 8);
      EXPECT_EQ(player->TotalTrophies(), 4600);
      EXPECT_EQ(info.dailyCheckInProgress, std::vector({0, 1}));
      EXPECT_EQ(info.lastDailyCheckInTicks, DateTime(2027, 2, 10).Ticks());
      EXPECT_EQ(info.battlePassPremiumProgress, std::vector({3, 5}));
      EXPECT_EQ(info.trophyRewardsProgress, std::vector({1, 41}));

      player->SetBattlePassPoints(33 * 8, false, false);
      EXPECT_EQ(Visit(DateTime(2027, 3, 1)), 1);
      EXPECT_EQ(Visit(DateTime(2027, 3, 1)), 0);
      EXPECT_EQ(player->FreemiumCurrency(), coins + 180) << "three tiers beyond the last one";
      EXPECT_FALSE(player->IsBattlePassUnlocked());
      EXPECT_EQ(player->GetBattlePassPoints(), 0);
      EXPECT_EQ(player->TotalTrophies(), 4000);
    }
}

// It stays when the clock is right again, but only for that season.
TEST_F(Season, APassBoughtWhileTheClockIsAheadLastsOneSeason) {
  Pass();
  const DateTime ahead(2028, 2, 11);
  const auto hasPass = [&](DateTime day) {
    Visit(day);
    return player->IsBattlePassUnlocked();
  };
  for (const DateTime right : {DateTime(2027, 2, 12), DateTime(2027, 3, 2)}) {
    SCOPED_TRACE(right.Text());
    BelongTo(2);
    player->userDataInfo.isVip = false;
    EXPECT_FALSE(hasPass(DateTime(2027, 2, 10)));
    EXPECT_FALSE(hasPass(ahead));
    player->UnlockBattlePass(true);
    EXPECT_TRUE(hasPass(right));
    EXPECT_TRUE(hasPass(ahead));
    EXPECT_TRUE(hasPass(right));
    EXPECT_FALSE(hasPass(right.AddMonths(1)));
    EXPECT_TRUE(hasPass(ahead));
    EXPECT_FALSE(hasPass(right.AddMonths(1)));
  }
}

TEST_F(Season, PlayersWhoStartedWithAClockAheadGetNewSeasons) {
  Pass();
  BelongTo(41);
  player->SetBattlePassPoints(8, false, false);
  EXPECT_EQ(Visit(DateTime(2027, 3, 5)), 0);
  EXPECT_EQ(player->GetBattlePassPoints(), 8);
  EXPECT_EQ(Visit(DateTime(2027, 4, 1)), 1);
  EXPECT_EQ(Visit(DateTime(2027, 5, 1)), 1);
}

TEST_F(Season, SeasonPassTiersPayOnce) {
  BattlePassController& pass = Pass();
  ASSERT_EQ(pass.Tiers().size(), 30u);
  EXPECT_EQ(pass.FirstClaimableIndex(true), 0) << "the first tier has to be reached";
  player->SetBattlePassPoints(3 * 8, false, false);
  EXPECT_EQ(pass.FirstClaimableIndex(true), 1);

  const auto claimed = [&](bool premium) {
    const UserDataInfo& info = player->userDataInfo;
    return (premium ? info.battlePassPremiumProgress : info.battlePassFreeProgress).size();
  };
  const auto reached = [&](bool premium) {
    return size_t(std::ranges::count_if(pass.Tiers(), [&](const BattlePassTier& tier) {
      return tier.GetTier() <= 3 && (premium ? tier.premiumReward : tier.freeReward);
    }));
  };
  pass.OnRewardBtnClicked(false, 0);
  EXPECT_EQ(claimed(false), reached(false));
  EXPECT_EQ(claimed(true), 0u) << "premium rewards need the season pass";
  EXPECT_EQ(pass.FirstClaimableIndex(true), 0);

  player->UnlockBattlePass(true);
  EXPECT_GT(pass.FirstClaimableIndex(true), 0);
  pass.OnRewardBtnClicked(true, 0);
  EXPECT_EQ(claimed(true), reached(true));
  EXPECT_EQ(claimed(false), reached(false));
  EXPECT_EQ(pass.PassEmote(), 11);
}

TEST_F(Season, TierNumbersStandOutFromTheirDots) {
  Pass();
  player->SetBattlePassPoints(3 * 8, false, false);
  const auto brightness = [](Colour colour) { return 0.3f * colour.r + 0.6f * colour.g + 0.1f * colour.b; };
  for (const char* column : {"pass_tier_shared", "pass_tier_free", "pass_tier_premium"}) {
    auto* dot = CopyObject(Template::Load(std::string("ui/cards/") + column), nullptr)
                    ->GetInChildren<BattlePassTierIcon>(Inactive::Include);
    for (const int tier : {3, 4}) {
      dot->SetTier(tier);
      EXPECT_GT(std::abs(brightness(dot->tierNumberText->colour) - brightness(dot->tierImage->colour)), 0.5f)
          << column << ", tier " << tier;
    }
  }
}

TEST_F(Season, NothingIsClaimedOffline) {
  BattlePassController& pass = Pass();
  player->SetBattlePassPoints(8, false, false);
  QvGameManager::Instance()->ForceConnCheckSuccess = false;
  pass.OnRewardBtnClicked(false, 0);
  EXPECT_EQ(pass.FirstClaimableIndex(true), 1);
  EXPECT_TRUE(player->userDataInfo.battlePassFreeProgress.empty());
}

}  // namespace
