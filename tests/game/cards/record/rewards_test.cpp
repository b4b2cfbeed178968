#include "game/cards/record/chests/ChestInfo.h"
#include "game/shared/analytics/PlayerStat.h"
#include "tests/InAnotherRun.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct Rewards : CardFixture {
  UserData& player() { return *UserData::Instance; }
  // The analytics report about a grant: source, detail, currencies, cosmetics and cards. Empty if none was sent.
  std::string ReportOf(const std::function<void()>& grant) {
    std::string report;
    Object listener;
    StandardModule::PlayerStat::OnSendPlayerStat.Add(&listener, [&](StandardModule::PlayerStat& stat) {
      if (stat.counter == "currency_grant")
        report = fmt::format("{} {} {} {} {}", stat.type, stat.type_2, stat.game_mode, stat.boss_info, stat.end_state);
    });
    grant();
    return report;
  }
  template <class T>
  static T Make(const char* type, int amount, const char* id = "") {
    T reward;
    reward.rewardType = type;
    reward.amount = amount;
    reward.rewardId = id;
    return reward;
  }
};

TEST_F(Rewards, AreGrantedAndReportedPerSource) {
  const auto road = [&](const char* type, int amount, const char* id = "") {
    return ReportOf([&] { player().AddReward(Make<TrophyRewardInfo>(type, amount, id)); });
  };
  const auto pass = [&](const char* type, int amount, const char* id = "") {
    return ReportOf([&] { player().AddReward(Make<BattlePassRewardInfo>(type, amount, id), true); });
  };
  const auto points = [&](const char* type, int amount, const char* id = "") {
    return ReportOf([&] { player().AddReward(Make<PointEventRewardInfo>(type, amount, id)); });
  };
  const auto event = [&](const char* type, int amount, const char* id = "") {
    return ReportOf([&] { player().AddReward(EventID::Mirror, Make<EventRewardInfo>(type, amount, id)); });
  };
  EXPECT_EQ(road("Gold", 50), "trophy_road 0 50_0_0_0_0 -1_-1 ");
  EXPECT_EQ(road("Coins", 50), "") << "this source doesn't report this type";
  EXPECT_EQ(pass("Coins", 50), "battle_pass 0_0 50_0_0_0_0 -1_-1 ");
  EXPECT_EQ(player().FreemiumCurrency(), 100 + 150);
  EXPECT_EQ(road("EventTicket", 3, "5"), "trophy_road 0 0_3_0_5_0 -1_-1 ");
  EXPECT_EQ(pass("EventTicket", 3, "5"), "battle_pass 0_0 0_0_0_3_0 -1_-1 ");
  EXPECT_EQ(player().EventTickets(), 6);
  EXPECT_EQ(points("Avatar", 1, "12"), "point_event 0 0_0_0_0_0 -1_12 ");
  EXPECT_EQ(points("Avatar", 1, "12"), "point_event 0 0_25_0_0_0 -1_-1 ");
  EXPECT_EQ(event("Avatar", 1, "12"), "mirror_claim -1_-1 0_0_0_0_0 -1_-1 ");
  EXPECT_EQ(player().PremiumCurrency(), 30 + 2 * 25);
  const int copies = Card(3).CardCount() + !Card(3).IsLocked();
  const std::string report = road("Card", 4, "3");
  EXPECT_TRUE(report.starts_with("trophy_road 0 0_0_0_0_0 -1_-1 3_4_")) << report;
  EXPECT_EQ(Card(3).CardCount() + !Card(3).IsLocked(), copies + 4);
}

TEST_F(Rewards, CanBeClaimedOnceIfTheyExist) {
  const struct {
    const char *type, *id;
    bool exists;
  } cases[] = {{"Gems", "", true},  {"Card", "3", true},         {"Card", "Rare", true}, {"Card", "4000", false},
               {"Card", "", false}, {"Chest", "NoChest", false}, {"Emote", "x", false},  {"Fame", "", false}};
  for (const auto& c : cases)
    EXPECT_EQ(UserData::CanAddReward(Make<TrophyRewardInfo>(c.type, 1, c.id)), c.exists) << c.type << " " << c.id;

  TrophyRewardInfo reward = Make<TrophyRewardInfo>("Gold", 10);
  reward.uniqueID = 7;
  player().RequestReward(0, reward);
  EXPECT_FALSE(player().HasReceivedReward(7)) << "rewards can't be claimed offline";
  QvGameManager::Instance()->ForceConnCheckSuccess = true;
  for (int i = 0; i < 2; ++i) player().RequestReward(0, reward);
  EXPECT_EQ(player().FreemiumCurrency(), 110);
  EXPECT_TRUE(player().HasReceivedReward(7));
  EXPECT_TRUE(player().RequestDailyCheckInReward(Make<DailyCheckInRewardInfo>("Gems", 5), 1));
  EXPECT_FALSE(player().RequestDailyCheckInReward(Make<DailyCheckInRewardInfo>("Gems", 5), 1));
  EXPECT_EQ(player().PremiumCurrency(), 35);
}

// The player buys a copy of a card for a coin in every frame, until the program is killed at a random moment.
TEST_F(Rewards, AKillNeverSeparatesCoinsFromCards) {
  constexpr int kills = 100, coins = 100'000;
  player().SetFreemiumCurrency(coins);
  Store();
  const int first = Card(0).CardCount();
  int bought = 0;
  for (int kill = 0; kill < kills; ++kill) {
    InAKilledRun([&] {
      for (;;) {
        player().Pay(UserData::Currency::Coins, 1);
        cards->AddCards(&Card(0), 1);
        app.Step();
      }
    });
    Files::FinishWriting();
    const int spent = coins - Stored(Constants::FileType::Save).at("freemiumCurrency").get<int>();
    ASSERT_EQ(Stored(Constants::FileType::Inventory).at("playerDynamic").at(0).at("cardCount"), first + spent)
        << "after kill " << kill;
    bought += spent;
  }
  EXPECT_GT(bought, kills / 10) << "hardly anything was ever written";
}

}  // namespace
