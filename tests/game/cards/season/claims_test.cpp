#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/arenas/road/TrophyReward.h"
#include "game/cards/record/chests/SkipChestOpening.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/season/rewards/ClaimAll.h"
#include "game/shared/analytics/PlayerStat.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

struct Claims : SeasonFixture {
  ArenaRoad& Road() {
    if (!road) {
      SceneObject* window = new SceneObject("Road");
      window->SetActive(false);
      road = window->Add<ArenaRoad>();
    }
    return *road;
  }
  void SetOnline(bool on) { QvGameManager::Instance()->ForceConnCheckSuccess = on; }
  Ref<ArenaRoad> road;
};

TEST_F(Claims, TheTrophyRoadFindsReachedAndNextRewards) {
  ArenaRoadData& data = ArenaRoad::ArenaRoadData();
  const auto& steps = data.SectionInfos();
  ASSERT_EQ(steps.size(), data.Rewards().size() + Arena::instance->arenas.size());
  EXPECT_TRUE(std::ranges::is_sorted(steps, {}, &ArenaRoadSectionInfo::trophy));

  player->SetTotalTrophyAmount(742);
  const size_t reached = size_t(data.GetHighestRewardLevel());
  EXPECT_LE(steps[reached].trophy, 742);
  EXPECT_GT(steps[reached + 1].trophy, 742);
  ASSERT_TRUE(data.NextReward());
  EXPECT_EQ(data.NextReward()->trophy, 760);

  const int waiting = data.UnclaimedRewardsCount();
  EXPECT_EQ(waiting, std::ranges::count_if(data.Rewards(), [](const auto& reward) { return reward.trophy <= 742; }));
  Road().OnRewardBtnClicked(0);
  EXPECT_EQ(data.UnclaimedRewardsCount(), 0);
  EXPECT_EQ(player->ClaimedTrophyRewardsCount(), waiting);
  EXPECT_FALSE(SkipChestOpening::IsActive()) << "chest openings are skipped only while rewards are collected";
}

TEST_F(Claims, TheProgressBarRunsFromCentreToCentre) {
  const std::vector<float> heights = {100, 200, 100, 200};  // a reward, an arena, a reward, an arena
  EXPECT_FLOAT_EQ(ArenaRoad::BarFraction(heights, 0, 0, 0, 0), 50.f / 600);
  EXPECT_FLOAT_EQ(ArenaRoad::BarFraction(heights, 2, 150, 100, 300), (350 + 0.25f * 150) / 600);
  EXPECT_FLOAT_EQ(ArenaRoad::BarFraction(heights, 3, 0, 0, 0), 1);
  EXPECT_FLOAT_EQ(ArenaRoad::BarFraction(heights, -1, 0, 0, 0), 0);
}

TEST_F(Claims, RewardsAndArenasShareOneRow) {
  const auto reward = [](int trophy) {
    TrophyRewardInfo info;
    info.trophy = trophy;
    return info;
  };
  std::vector<ArenaInfo> arenas(4);
  for (int i = 0; i < 4; ++i) arenas[i] = {.id = i, .trophyMin = std::array{0, 100, 200, 400}[i]};
  const auto row = TrophyReward::WithArenas({reward(20), reward(50), reward(120)}, arenas);
  std::vector<int> places;
  for (const TrophyRewardInfo& entry : row) places.push_back(entry.trophy);
  EXPECT_EQ(places, std::vector({20, 50, 100, 120, 200}));
  EXPECT_EQ(TrophyReward::WithArenas({reward(100)}, arenas)[0].uniqueID, 0)
      << "a reward replaces the arena with the same number of trophies";

  const struct {
    int trophies, reached;
    float bar;
  } cases[] = {{10, -1, 0.05f}, {60, 1, 0.34f}, {250, 4, 0.9f}};
  for (const auto& c : cases) {
    EXPECT_EQ(TrophyReward::Reached(row, c.trophies), c.reached) << c.trophies;
    EXPECT_FLOAT_EQ(TrophyReward::BarValue(row, c.trophies), c.bar) << c.trophies;
  }
}

TEST_F(Claims, DailyRewardsCanBeClaimedOnceADay) {
  DailyCheckInRewardsHandler& dailyRewards = DailyCheckInController::RewardsHandler();
  ASSERT_TRUE(dailyRewards.Rewards());
  const auto claim = [&] {
    const int day = dailyRewards.CurrentDay();
    return dailyRewards.RequestReward(dailyRewards.Rewards()->rewards.at(size_t(day)).uniqueID, day);
  };
  SetDay(2027, 1, 10, 23);
  EXPECT_TRUE(claim());
  EXPECT_FALSE(claim()) << "only one reward a day";
  SetDay(2027, 1, 11, 0);
  EXPECT_TRUE(claim()) << "the next reward is available from midnight";
  SetDay(2027, 1, 15);
  EXPECT_EQ(dailyRewards.CurrentDay(), 2) << "missed days don't skip rewards";
  SetOnline(false);
  EXPECT_FALSE(claim());
  EXPECT_TRUE(dailyRewards.IsDailyRewardAvailable());
}

// Claims rewards from all reward roads at random. Every reward that is marked as claimed must have been granted exactly
// once.
TEST_F(Claims, EveryRewardIsGrantedOnceDespiteLostConnections) {
  SetDay(2027, 1, 16);
  Pass();
  PointEventController::LoadInfo();
  PointEventInfoHandler& crowds = PointEventController::InfoHandler();
  ASSERT_TRUE(crowds.IsEventActive());
  DailyCheckInRewardsHandler& dailyRewards = DailyCheckInController::RewardsHandler();
  const auto* legends = SpecialEventsDataHandler::Instance()->GetEventInfo(1);
  ASSERT_TRUE(legends);
  player->OnNewSpecialEventStarted(*legends);
  const auto& eventRewards = *SpecialEventsDataHandler::Instance()->GetRewards(1);
  const std::string points = std::to_string(crowds.Info()->eventId);
  const std::vector<TrophyRewardInfo>& trophyRoad = ArenaRoad::ArenaRoadData().Rewards();
  size_t rewardsOfPass = 0;
  for (const BattlePassTier& tier : Pass().Tiers())
    rewardsOfPass += size_t(tier.freeReward.has_value()) + size_t(tier.premiumReward.has_value());

  UserDataInfo& info = player->userDataInfo;
  const struct {
    const char* report;  // type of the analytics reports about this road
    std::function<size_t()> claimed;
    size_t all;
  } roads[] = {
      {"battle_pass", [&] { return info.battlePassFreeProgress.size() + info.battlePassPremiumProgress.size(); },
       rewardsOfPass},
      {"trophy_road", [&] { return info.trophyRewardsProgress.size(); }, trophyRoad.size()},
      {"daily_check_in", [&] { return info.dailyCheckInProgress.size(); }, 1},  // one per day
      {"point_event", [&] { return info.pointEventProgress[crowds.Info()->eventName].size(); },
       crowds.Rewards().size()},
      {"feature_claim", [&] { return player->SpecialEventRewardProgress(legends->eventTypeID).size(); },
       eventRewards.size()},
  };

  // Counts the grants by the analytics reports that they send.
  std::map<std::string, size_t> granted;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(player, [&](StandardModule::PlayerStat& stat) {
    if (stat.counter == "currency_grant") ++granted[stat.type];
  });
  const auto claimed = [&] {
    std::vector<size_t> counts;
    for (const auto& road : roads) counts.push_back(road.claimed());
    return counts;
  };

  constexpr int taps = 10'000;
  for (int tap = 0; tap < taps; ++tap) {
    SetOnline(Random::Range(0, 3) > 0);
    const auto before = claimed();
    switch (Random::Range(0, 9)) {  // one for each case below
      case 0:
        player->SetBattlePassPoints(player->GetBattlePassPoints() + Random::Range(0, 3), false, false);
        break;
      case 1:
        player->SetTotalTrophyAmount(
            std::min(trophyRoad.back().trophy, player->TotalTrophies() + Random::Range(0, 40)));
        break;
      case 2:
        player->GrantEventPoints(points, Random::Range(0, 5));
        break;
      case 3:
        Pass().OnRewardBtnClicked(false, 0);
        break;
      case 4:
        Road().OnRewardBtnClicked(0);
        break;
      case 5:
        crowds.RequestReward(Random::Range(-1, int(crowds.Rewards().size())));
        break;
      case 6:
        dailyRewards.RequestReward(Random::Range(-1, 30), 0);
        break;
      case 7: {
        const int wins = Random::Range(1, 8);
        player->RequestEventReward(legends->eventTypeID, eventRewards.at(size_t(wins) - 1), wins);
        break;
      }
      case 8:
        if (!player->IsBattlePassUnlocked() && tap > taps / 2) player->UnlockBattlePass(true);
        break;
    }
    if (!QvGameManager::Instance()->ForceConnCheckSuccess) ASSERT_EQ(claimed(), before) << "offline, at tap " << tap;
    if (tap % 100 == 0) app.Step();
  }

  for (const auto& road : roads) {
    EXPECT_EQ(road.claimed(), road.all) << road.report;
    EXPECT_EQ(granted[road.report], road.all) << road.report;
  }
  const auto distinct = [](std::vector<int> ids) {
    std::ranges::sort(ids);
    return std::ranges::adjacent_find(ids) == ids.end();
  };
  EXPECT_TRUE(distinct(info.battlePassFreeProgress));
  EXPECT_TRUE(distinct(info.battlePassPremiumProgress));
  EXPECT_TRUE(distinct(info.trophyRewardsProgress));
}

}  // namespace
