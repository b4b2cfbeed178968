#include "engine/assets/Resources.h"
#include "game/cards/store/wheel/DailySpin.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "tests/game/cards/CardFixture.h"

namespace {

// The prize is the slot under the pointer when the wheel stops.
TEST(Wheel, PaysThePrizeUnderThePointerByWeight) {
  TestApp app;
  auto* wheel = (new SceneObject)->Add<RouletteWheel>();
  wheel->wheelItemContainer = new SceneObject("Turning");
  const std::vector<RouletteEntry> prizes = {{.uid = 0, .type = "coin", .amount = 40, .weight = 50},
                                             {.uid = 1, .type = "gem", .amount = 3, .weight = 30},
                                             {.uid = 2, .type = "chest", .id = "GoldChest", .weight = 15},
                                             {.uid = 3, .type = "coin", .weight = 5},
                                             {.uid = 4, .type = "coin", .weight = 0}};
  constexpr int spins = 10000;
  std::map<int, int> won;
  for (int i = 0; i < spins; ++i) {
    int results = 0;
    wheel->Configure(prizes, [&](const RouletteEntry& entry) {
      ++won[entry.uid];
      ++results;
      EXPECT_EQ(entry.uid, wheel->UnderPointer()->uid);
    });
    wheel->Spin();
    wheel->Spin();
    float seconds = 0;
    for (; wheel->Spinning() && seconds < 20; seconds += 0.02f) wheel->Turn(0.02f);
    EXPECT_EQ(results, 1);
    EXPECT_TRUE(seconds > 3 && seconds < 7.5f) << seconds;
    wheel->OnUpdate();  // shows where it has stopped
    EXPECT_LT(std::abs(std::remainder(wheel->wheelItemContainer->transform->Angles().z, 45.f)), 11) << "beside a prize";
  }
  for (const RouletteEntry& prize : prizes) EXPECT_NEAR(100.f * won[prize.uid] / spins, prize.weight, 2) << prize.uid;

  // On the same day the wheel always gives the same prize, however often it is opened and however long the frames are.
  const auto spin = [&](float frame) {
    int slot = 0;
    wheel->Configure(prizes, [&](const RouletteEntry& entry) { slot = entry.uid; }, 7);
    wheel->Spin();
    while (wheel->Spinning()) wheel->Turn(frame);
    return slot;
  };
  const int first = spin(0.02f);
  for (const float frame : {0.004f, 0.0167f, 0.3f}) EXPECT_EQ(spin(frame), first);

  wheel->Configure({{.type = "coin", .weight = 0}}, {});
  wheel->Spin();
  EXPECT_FALSE(wheel->Spinning());
}

struct WheelSpins : CardFixture {};

TEST_F(WheelSpins, ShowAChestWithoutTheSignOfThePrizeBeforeIt) {
  auto* prize = CopyObject(Template::Load("ui/cards/wheel_item"))->Get<WheelItem>();
  prize->Display({.type = "coin", .amount = 40});
  EXPECT_EQ(prize->spriteContainer->icon, "coin");
  prize->Display({.type = "chest", .id = "GoldChest"});
  EXPECT_EQ(prize->spriteContainer->icon, "");
  EXPECT_TRUE(prize->spriteContainer->picture);
}

TEST_F(WheelSpins, PayEveryPrizeInContent) {
  Remote().AllowDailySpin = true;
  DailySpinPrizes prizes;
  FromText(*Resources::Text("Data/dailySpin"), "dailySpin", prizes);
  auto* spin = (new SceneObject)->Add<DailySpin>();
  const auto owned = [this] {
    const UserData& user = *UserData::Instance;
    int all = user.FreemiumCurrency() + user.PremiumCurrency() + user.EventTickets();
    for (const PlayerInfoStatic* card : cards->playerInfoStatic) all += card->CardCount() + !card->IsLocked();
    return all;
  };
  for (const RouletteEntry& prize : prizes.entries) {
    ++GameClock::advancingDays;
    app.Step();
    const int before = owned();
    spin->Won(prize);
    EXPECT_GT(owned(), before) << prize.uid;
  }
}

TEST_F(WheelSpins, AreFreeOnceADay) {
  Remote().AllowDailySpin = true;
  auto* spin = (new SceneObject)->Add<DailySpin>();
  UserData& user = *UserData::Instance;
  const int coins = user.FreemiumCurrency();
  for (const int day : {0, 0, 1, 1}) {
    GameClock::advancingDays = day;
    app.Step();
    spin->Won({.type = "coin", .amount = 40});
  }
  EXPECT_EQ(user.FreemiumCurrency(), coins + 80);
  GameClock::advancingDays = 2;
  app.Step();
  spin->Won({.type = "cardrandom", .id = "epic", .amount = 2});
  int copies = 0;
  for (const PlayerInfoStatic* card : cards->playerInfoStatic)
    if (card->rarity == "Epic") copies += card->CardCount() + !card->IsLocked();
  EXPECT_GE(copies, 2);
  EXPECT_FALSE(DailySpin::IsFree());
  Restart();
  EXPECT_FALSE(DailySpin::IsFree());

  GameClock::advancingDays = 0;
  Time::SetFakeUtc(DateTime(2031, 1, 10, 23, 59, 58).Ticks());
  spin->wheel = (new SceneObject)->Add<RouletteWheel>();
  app.Step();
  spin->wheel->Spin();
  app.Run(10);
  EXPECT_FALSE(spin->wheel->Spinning());
  EXPECT_TRUE(DailySpin::IsFree()) << "a spin that ends after midnight was that of the day before";
}

}  // namespace
