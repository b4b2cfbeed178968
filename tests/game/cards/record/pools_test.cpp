#include "game/cards/record/CardPools.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct DrawsFromPools : CardFixture {
  static std::vector<int> Draw(const char* rarity, int count, std::vector<int> used = {}, bool unowned = false) {
    std::vector<int> ids;
    for (const PlayerInfoStatic* card : CardPools::GetCardsFromPoolByRarity(
             CardPools::GetPool("basiccardpool"), rarity, count, false, &used, ChestOrigin::Unassigned, unowned))
      ids.push_back(card->id);
    return ids;
  }
  static Json Weights() {
    Json all;
    for (const CardPool& pool : CardPools::pools)
      for (const auto& [rarity, drawn] : pool.rarityCards)
        for (const CardPoolItem& item : drawn.items)
          all[pool.name][rarity][std::to_string(item.infoStaticId)] = item.weight;
    return all;
  }
};

TEST(Weights, RareCardsStayRareWhenOthersAreRemoved) {
  using List = std::vector<float>;
  const struct {
    List original, remaining, expected;
  } cases[] = {
      {{10, 10, 1, 1}, {10, 1}, {10.5f, 0.5f}}, {{3, 3, 3}, {3, 3}, {3, 3}}, {{}, {2, 1}, {2, 1}}, {{10, 1}, {}, {}}};
  for (const auto& c : cases) EXPECT_EQ(WeightedTableUtils::RebalanceWeightList(c.original, c.remaining), c.expected);
}

TEST_F(DrawsFromPools, DrawEachAvailableCardOnce) {
  UserData::Instance->SetArena(3);  // in the first one, a new player already has all common cards
  CardPools::ParsePools();
  const size_t commons = CardPools::GetPool("BasicCardPool")->rarityCards.at("common").items.size();
  std::vector<int> all = Draw("Common", 1000);
  EXPECT_EQ(all.size(), commons);
  EXPECT_EQ(std::set(all.begin(), all.end()).size(), commons);
  for (int id : all) EXPECT_LE(Card(id).Arena(), UserData::Instance->Arena()) << id;
  EXPECT_EQ(Draw("Common", 1, {all.begin() + 1, all.end()}), std::vector{all[0]});
  EXPECT_TRUE(Draw("Golden", 1).empty());

  int locked = 0;
  for (int id : all) locked += Card(id).IsLocked();
  ASSERT_GT(locked, 0);
  const std::vector<int> unowned = Draw("Common", int(commons), {}, true);
  EXPECT_EQ(unowned.size(), commons) << "owned cards fill the rest";
  for (int i = 0; i < locked; ++i) EXPECT_TRUE(Card(unowned[i]).IsLocked());
}

TEST_F(DrawsFromPools, WeightsSurviveArenaAndPassChanges) {
  const Json before = Weights();
  ASSERT_FALSE(before.empty());
  const auto change = [](int arena, bool hasPass) {
    UserData::Instance->SetArena(arena);
    UserData::OnArenaChanged.Raise(arena);
    UserData::Instance->userDataInfo.isVip = hasPass;
    UserData::OnVipChange.Raise(hasPass);
  };
  for (int i = 0; i < 1000; ++i) change(i % 9, i % 2);
  change(8, false);
  EXPECT_GT(Weights().dump().size(), before.dump().size()) << "more cards in a later arena";
  change(0, false);
  EXPECT_EQ(Weights(), before);
}

TEST_F(DrawsFromPools, DrawByWeight) {
  CardPool pool;
  pool.cards = {{0, "RightWing", "Common", 6}, {1, "RightWing", "Common", 3}, {2, "RightWing", "Common", 1}};
  pool.rarityCards["common"] = {pool.cards, 10};
  int drawn[3] = {};
  for (int i = 0; i < 100'000; ++i)
    ++drawn[CardPools::GetCardsFromPoolByRarity(&pool, "Common", 1, true, nullptr, ChestOrigin::Unassigned, false)[0]
                ->id];
  EXPECT_NEAR(drawn[0], 60'000, 1500);
  EXPECT_NEAR(drawn[1], 30'000, 1500);
  EXPECT_NEAR(drawn[2], 10'000, 1500);
}

}  // namespace
