#include "engine/platform/Preferences.h"
#include "game/cards/collection/UpgradeAll.h"
#include "tests/InAnotherRun.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct CardUpgrades : CardFixture {
  int Coins() const { return UserData::Instance->FreemiumCurrency(); }
  void Give(int id, int spareCopies) { cards->AddCards(&Card(id), spareCopies + Card(id).IsLocked()); }
  void SetCoins(int coins) { UserData::Instance->SetFreemiumCurrency(coins); }
};

TEST_F(CardUpgrades, CostCopiesAndCoins) {
  // The successful upgrade comes last, because the next level costs more.
  const struct {
    const char* what;
    int copies, coins;
    bool succeeds;
  } cases[] = {{"one coin too few", 4, 24, false}, {"one copy too few", 1, 25, false}, {"enough of both", 4, 25, true}};
  const PlayerInfoStatic& card = Card(lemonDrop);
  for (const auto& each : cases) {
    const int level = card.Level(), experience = UserData::Instance->ExperiencePoints();
    card.SetCardCount(each.copies);
    SetCoins(each.coins);
    EXPECT_EQ(cards->UpgradePlayer(&card), each.succeeds) << each.what;
    EXPECT_EQ(card.Level(), level + each.succeeds) << each.what;
    EXPECT_EQ(card.CardCount(), each.copies - (each.succeeds ? 2 : 0)) << each.what;
    EXPECT_EQ(Coins(), each.coins - (each.succeeds ? 25 : 0)) << each.what;
    EXPECT_EQ(UserData::Instance->ExperiencePoints(), experience + each.succeeds) << each.what;
    if (each.succeeds) Restart();
  }
  EXPECT_EQ(card.Level(), 1) << "also after a restart";
}

TEST_F(CardUpgrades, StopAtTheHighestLevel) {
  const PlayerInfoStatic& card = Card(lemonDrop);
  card.SetCardCount(1000);
  SetCoins(100000);
  while (cards->UpgradePlayer(&card)) continue;
  EXPECT_EQ(card.DisplayLevel(), 10);
  EXPECT_TRUE(card.IsMaxLevel());
  int cost = 0, experience = 0;
  EXPECT_EQ(card.GetPendingUpgrades(cost, experience), 0);
  EXPECT_TRUE(cards->upgradeableCards.empty());
}

TEST_F(CardUpgrades, UnlockTheButtonForAllLongBeforeTheLastOne) {
  for (const PlayerInfoStatic* card : cards->playerInfoStatic) {
    Give(card->id, 1000);
    SetCoins(100'000);
    while (cards->UpgradePlayer(card)) continue;
  }
  EXPECT_GT(UserData::Instance->CurrentCriticalMultiplier(), 1.5f * UpgradeAll::UnlockedAtCrit);
}

TEST_F(CardUpgrades, UpgradeAllTakesTurnsWhileCoinsLast) {
  Give(fizzWagon, 7);  // two levels for 25 + 60
  Give(tacoTom, 7);
  SetCoins(115);
  cards->CountTotalUpgrades(true);
  EXPECT_EQ(cards->totalUpgrades, 4);
  EXPECT_EQ(cards->totalUpgradeCost, 170);
  cards->UpgradeAllPlayers();
  EXPECT_EQ(Card(fizzWagon).Level(), 2);
  EXPECT_EQ(Card(tacoTom).Level(), 1);
  EXPECT_EQ(Coins(), 5);
}

TEST_F(CardUpgrades, AffordableUpgradesAreCountedAtTheirRealPrice) {
  Preferences::SetInt("experiment-ONLYAFFORDABLEUPGRADES-lastValue", 1);
  Give(fizzWagon, 7);
  SetCoins(80);
  cards->CountTotalUpgrades(true);
  EXPECT_EQ(cards->affordableUpgrades, (Inventory::Upgrades{{&Card(fizzWagon), 1}}));
  SetCoins(85);
  cards->CountTotalUpgrades(true);
  EXPECT_EQ(cards->totalUpgradeCost, 85);
  cards->UpgradeAllPlayers(cards->affordableUpgrades);
  EXPECT_EQ(Coins(), 0);
}

// A card is upgraded in every frame, until the program is killed at a random moment.
TEST_F(CardUpgrades, AKillNeverSeparatesPriceFromLevel) {
  constexpr int kills = 100, coins = 1'000'000, copies = 10'000;
  for (int id : {lemonDrop, fizzWagon}) {
    if (Card(id).IsLocked()) Give(id, 0);
    Card(id).SetCardCount(copies);
  }
  SetCoins(coins);
  Store();

  std::map<int, int> spent{{0, 0}};  // coins paid, by the number of levels bought
  int killsAfterUpgrade = 0;
  for (int kill = 0; kill < kills; ++kill) {
    InAKilledRun([&] {
      for (int i = 0;; ++i) {
        cards->UpgradePlayer(&Card(i % 2 ? lemonDrop : fizzWagon));
        app.Step();
      }
    });
    Files::FinishWriting();
    const Json state = Stored(Constants::FileType::Inventory).at("playerDynamic");
    int levels = 0, used = 0;
    for (int id : {lemonDrop, fizzWagon}) {
      levels += state.at(size_t(id)).at("level").get<int>();
      used += copies - state.at(size_t(id)).at("cardCount").get<int>();
    }
    const int paid = coins - Stored(Constants::FileType::Save).at("freemiumCurrency").get<int>();
    EXPECT_EQ(paid > 0, levels > 0) << "after kill " << kill;
    EXPECT_EQ(used > 0, levels > 0) << "after kill " << kill;
    EXPECT_EQ(spent.emplace(levels, paid).first->second, paid) << levels << " levels should always cost the same";
    killsAfterUpgrade += levels > 0;
  }
  EXPECT_GT(killsAfterUpgrade, kills / 10) << "hardly anything was ever written";
}

}  // namespace
