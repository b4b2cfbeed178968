#include "game/cards/arenas/road/ArenaRoad.h"
#include "game/cards/record/events/SpecialEventsDataHandler.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/shared/core/NetworkInfo.h"
#include "tests/game/cards/season/SeasonFixture.h"

namespace {

struct Year : SeasonFixture {
  // Does what the menu does first. Returns whether a new season has begun.
  bool OpenMenu() {
    if (!player->IsNewSeason()) return false;
    Pass().ReloadTiers();
    player->NewSeason();
    return true;
  }
  static int RunningEvents(EventID kind) {
    const auto& events = SpecialEventsDataHandler::Instance()->SpecialEventData();
    return int(std::ranges::count_if(events, [&](const auto& event) {
      const SpecialEventInfo& info = event.second.info;
      return info.eventTypeID == kind && info.timeRestricted && info.IsActive();
    }));
  }
};

// Opens the menu on every day of 2027. Each time it is first opened offline, with the device's clock up to two months
// wrong.
TEST_F(Year, HasASeasonEachMonthAndARewardEachDay) {
  NetworkInfo* network = NetworkInfo::Instance();
  int seasons = 0, checkIns = 0;
  for (DateTime day(2027, 1, 1, 18); day.Year() == 2027; day = day.AddDays(1)) {
    SCOPED_TRACE(day.Text());
    const bool owned = player->IsBattlePassUnlocked();
    Time::SetFakeUtc(day.AddDays(Random::Range(-60, 61)).Ticks());
    network->networkedTime = true;
    EXPECT_FALSE(OpenMenu());
    EXPECT_EQ(player->IsBattlePassUnlocked(), owned);
    RunningEvents(EventID::Draft);  // loads the events
    network->networkedTime = false;

    Time::SetFakeUtc(day.Ticks());
    const bool changed = OpenMenu();
    EXPECT_EQ(changed, day.Day() == 1 && day.Month() > 1);
    seasons += changed;
    if (day.Day() == 1) checkIns = 0;
    if (day.Day() == 5) player->UnlockBattlePass(true);
    player->SetBattlePassPoints(player->GetBattlePassPoints() + 10, true, false);
    Pass().OnRewardBtnClicked(false, 0);

    DailyCheckInRewardsHandler& calendar = DailyCheckInController::RewardsHandler();
    if (calendar.IsDailyRewardAvailable()) {
      const int next = calendar.CurrentDay();
      EXPECT_TRUE(calendar.RequestReward(calendar.Rewards()->rewards[next].uniqueID, next));
      ++checkIns;
    }
    EXPECT_EQ(checkIns, std::min(day.Day(), 28));

    PointEventController::LoadInfo();
    EXPECT_EQ(RunningEvents(EventID::Draft), day.Day() <= 14);
    EXPECT_EQ(PointEventController::InfoHandler().IsEventActive(), day.Day() >= 15 && day.Day() <= 27);
    app.Step();
  }
  EXPECT_EQ(seasons, 11);
}

}  // namespace
