#include "game/cards/arenas/CoopModeButton.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct CoopMatches : CardFixture {
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();

  // A new button, as when the player returns to the menu.
  CoopModeButton* Open() {
    if (shown) Destroy(shown->object);
    shown = (new SceneObject)->Add<CoopModeButton>();
    app.Step();
    return shown.Get();
  }
  Ref<CoopModeButton> shown;
};

}  // namespace

TEST_F(CoopMatches, AreRefilledOnceADay) {
  const DateTime noon(2026, 1, 5, 12), late(2026, 1, 5, 23);
  const struct {
    DateTime last, now;
    bool afterMidnight, afterADay;
  } cases[] = {{noon, noon.AddHours(11), false, false},  {noon, noon.AddHours(12), true, false},
               {noon, noon.AddHours(24), true, true},    {late, late.AddMinutes(59), false, false},
               {late, late.AddMinutes(60), true, false}, {DateTime(), noon, true, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(CoopModeButton::CheckForFixedDailyRefresh(c.last, c.now), c.afterMidnight) << c.now.Text();
    EXPECT_EQ(CoopModeButton::CheckForRelativeDailyRefresh(c.last, c.now), c.afterADay) << c.now.Text();
  }
}

TEST_F(CoopMatches, ArePaidOnce) {
  UserData& user = *UserData::Instance;
  prefs.SetMaxCoopMode(5);
  prefs.SetCoopModeCount(3);
  prefs.SetLastCoopModeTicks(std::to_string(GameClock::UtcNowTicks()));
  CoopModeButton* button = Open();
  EXPECT_EQ(prefs.CoopModeCount(), 3);
  button->IncreaseCoopCount(1);
  EXPECT_EQ(prefs.CoopModeCount(), 4);

  prefs.SetCoopModeCount(0);
  user.SetPremiumCurrency(button->gemCost - 1);
  button->SpendGem();
  EXPECT_EQ(prefs.CoopModeCount(), 0) << "one gem too few buys nothing";
  user.SetPremiumCurrency(2 * button->gemCost);
  button->SpendGem();
  button->SpendGem();
  EXPECT_EQ(prefs.CoopModeCount(), 5);
  EXPECT_EQ(user.PremiumCurrency(), button->gemCost) << "a double click pays once";

  prefs.SetMaxCoopMode(10);
  button->OnPremiumCoopModePurchse();
  EXPECT_EQ(prefs.CoopModeCount(), 10);
}

// The last refresh is in the future, because the clock was wrong at that time. The next one is due a day from now, not
// a day after that refresh.
TEST_F(CoopMatches, AreRefilledAfterAWrongClock) {
  prefs.SetMaxCoopMode(10);
  prefs.SetCoopModeCount(1);
  prefs.SetLastCoopModeTicks(std::to_string(GameClock::UtcNow().AddDays(400).Ticks()));
  Open();
  EXPECT_EQ(prefs.CoopModeCount(), 1);
  Time::AdvanceFakeClock(25 * 3600);
  Open();
  EXPECT_EQ(prefs.CoopModeCount(), 10);
  prefs.SetCoopModeCount(1);
  Open();
  EXPECT_EQ(prefs.CoopModeCount(), 1) << "not again on the same day";
}

TEST_F(CoopMatches, AreNotReturnedOnceUsed) {
  prefs.SetMaxCoopMode(10);
  prefs.SetCoopModeCount(10);
  prefs.SetLastCoopModeTicks(std::to_string(GameClock::UtcNowTicks()));
  Time::AdvanceFakeClock(72 * 3600);
  Open();
  prefs.SetCoopModeCount(9);
  Open();
  EXPECT_EQ(prefs.CoopModeCount(), 9) << "the first match after several days off is used up, too";
  prefs.SetCoopModeCount(10);
  for (int day = 0; day < 2; ++day) {
    Time::AdvanceFakeClock(25 * 3600);
    app.Run(11);  // the button looks at the clock every ten seconds
  }
  prefs.SetCoopModeCount(9);
  Open();
  EXPECT_EQ(prefs.CoopModeCount(), 9) << "so is the first one after two days with the menu open";
}

TEST_F(CoopMatches, AreNotRefilledByChangingTheDevicesClock) {
  prefs.SetMaxCoopMode(10);
  prefs.SetCoopModeCount(1);
  prefs.SetLastCoopModeTicks(std::to_string(GameClock::UtcNowTicks()));
  NetworkInfo::Instance()->networkedTime = true;
  ASSERT_FALSE(SeasonCalendar::TimeIsTrusted());
  for (const double days : {2., -3., 400., 0.}) {
    Time::SetFakeUtc(GameClock::UtcNow().AddDays(days).Ticks());
    Open();
    app.Run(2);
    EXPECT_EQ(prefs.CoopModeCount(), 1) << days;
  }
}
