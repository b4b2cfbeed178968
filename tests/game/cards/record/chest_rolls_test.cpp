#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "tests/game/cards/CardFixture.h"

namespace {

constexpr int melonMover = 3, sundowner = 7;  // a rare card, a legendary one

struct ChestRolls : CardFixture {
  Inventory::ChestRoll Roll(ChestInfo& chest) {
    return cards->RollChestOpen(chest, true, chest.chestType, 0, CardType::All, ChestOrigin::ChestSlot);
  }
  static int CopiesOf(const CardQuantities& given, const std::string& rarity) {
    int copies = 0;
    for (const auto& [card, count] : given)
      if (card->rarity == rarity) copies += count;
    return copies;
  }
};

TEST_F(ChestRolls, AveragesMatchTheDefinition) {
  constexpr int openings = 300;
  const struct {
    const char* rarity;
    int ChestInfo::*guaranteed, ChestInfo::*newCards;
    float ChestInfo::* extraChance;
  } shares[] = {
      {"Common", &ChestInfo::guaranteedCardsCommon, &ChestInfo::newCardsCommon, &ChestInfo::extraCardChanceCommon},
      {"Rare", &ChestInfo::guaranteedCardsRare, &ChestInfo::newCardsRare, &ChestInfo::extraCardChanceRare},
      {"Epic", &ChestInfo::guaranteedCardsEpic, &ChestInfo::newCardsEpic, &ChestInfo::extraCardChanceEpic},
      {"Legendary", &ChestInfo::guaranteedCardsLegendary, &ChestInfo::newCardsLegendary,
       &ChestInfo::extraCardChanceLegendary}};
  static_assert(std::size(shares) == std::size(cardRarities));
  std::set<const ChestInfo*> opened;
  for (const int arena : {0, 4, 8})
    // All types up to those of the guides. Most of them have no definition.
    for (int kind = 0; kind < int(ChestType::TutorialLightningChestFirst); ++kind) {
      ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType(kind), arena);
      if (!chest || !opened.insert(chest).second) continue;
      SCOPED_TRACE(fmt::format("{} in arena {}", NameOf(chest->chestType), arena));
      double coins = 0, gems = 0;
      std::map<std::string, int> copies;
      for (int i = 0; i < openings; ++i) {
        const Inventory::ChestRoll roll = Roll(*chest);
        coins += roll.coins;
        gems += roll.gems;
        for (const auto& [card, count] : roll.cards) copies[card->rarity] += count;
      }
      // The average. The upper bound is exclusive.
      const auto average = [](int from, int to) { return std::max(double(from), (from + to - 1) / 2.0); };
      const double expectedCoins = average(chest->goldMin, chest->goldMax),
                   expectedGems = average(chest->gemMin, chest->gemMax);
      EXPECT_NEAR(coins / openings, expectedCoins, expectedCoins * 0.05);
      EXPECT_NEAR(gems / openings, expectedGems, expectedGems * 0.1);
      for (const auto& share : shares)
        EXPECT_NEAR(double(copies[share.rarity]) / openings,
                    chest->*share.guaranteed + chest->*share.newCards + chest->*share.extraChance, 0.1)
            << share.rarity;
    }
  EXPECT_FALSE(opened.empty());
}

TEST_F(ChestRolls, SplitTheirCopiesOverSeveralCards) {
  const struct {
    int copies, chunks;
    size_t poolSize;
    std::vector<int> shares;
  } cases[] = {{7, 3, 5, {2, 2, 3}}, {2, 3, 5, {0, 0, 2}}, {7, 4, 2, {3, 4}}, {7, 3, 0, {}}};
  for (const auto& each : cases) {
    CardList pool(cards->playerInfoStatic.begin(), cards->playerInfoStatic.begin() + ptrdiff_t(each.poolSize));
    CardQuantities given;
    cards->AddCardsToChest(given, each.copies, each.chunks, pool, ChestOrigin::ChestSlot);
    std::vector<int> shares;
    for (const auto& [card, count] : given) {
      shares.push_back(count);
      EXPECT_FALSE(card->IsLocked());
    }
    EXPECT_EQ(shares, each.shares);
  }
}

TEST_F(ChestRolls, ASpecificCardReplacesAGuaranteedOne) {
  ChestInfo chest{.cardPool = "BasicCardPool", .guaranteedCardsRare = 4, .cardChunksRare = 1};
  chest.specialCardGrantId = {melonMover, -1, sundowner};
  chest.specialCardGrantQuantity = {3, 0, 1};
  const Inventory::ChestRoll roll = Roll(chest);
  EXPECT_EQ(roll.grantedIds, (std::vector<int>{melonMover, sundowner}));
  EXPECT_EQ(CopiesOf(roll.cards, "Rare"), 4);
  EXPECT_EQ(CopiesOf(roll.cards, "Legendary"), 1);
  EXPECT_FALSE(Card(sundowner).IsLocked());
}

TEST_F(ChestRolls, OpeningSeveralAtOnceAddsUp) {
  ChestInfo chest{.cardPool = "BasicCardPool", .goldMin = 10, .goldMax = 11, .bonusGold = 5};
  const int coins = UserData::Instance->FreemiumCurrency(), chests = UserData::Instance->TotalChests();
  cards->AddCardsAtRandom(chest, true, ChestType::GoldChest, 0, CardType::All, ChestOrigin::Shop, "", 3);
  EXPECT_EQ(UserData::Instance->FreemiumCurrency(), coins + 45);
  EXPECT_EQ(UserData::Instance->TotalChests(), chests + 3);
  EXPECT_EQ(chest.bonusGold, 0);
}

TEST(CardReports, AlwaysContainSixteenPairs) {
  const auto zeros = [](int pairs) {
    std::string text;
    while (pairs-- > 0) text += "_0_0";
    return text;
  };
  const PlayerInfoStatic seven{.id = 7}, nine{.id = 9};
  EXPECT_EQ(Inventory::GetEndStateCardString(), "0_0" + zeros(15));
  EXPECT_EQ(Inventory::GetEndStateCardString(7, 3), "7_3" + zeros(15));
  EXPECT_EQ(Inventory::GetEndStateCardString({CardItem{&seven, 3}, CardItem{&nine, 1}}), "7_3_9_1" + zeros(14));
}

}  // namespace
