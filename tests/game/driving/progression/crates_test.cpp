#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Files.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesListItem.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// A player with the crates of the game.
struct Crates : PlayerFixture {
  std::vector<CrateData> crates;
  CratesSystem* system = nullptr;
  std::vector<std::string> heard;

  void SetUp() override {
    PlayerFixture::SetUp();
    FromText(*Files::Read("content/bundles/data/CratesData.json"), "CratesData", crates);
    CarDataManager::Instance();
    system = (new SceneObject)->Add<CratesSystem>();
    system->OnCratePurchased.Add([this](int crate) { heard.push_back(fmt::format("bought {}", crate)); });
    system->OnCrateRewardsReceived.Add([this](int crate, const CratesSystem::ObtainedRewards& rewards) {
      heard.push_back(fmt::format("opened {} with {}", crate, rewards.size()));
    });
  }
  std::string Keys() const {
    return fmt::format("{} {} {}", player->BronzeKey(), player->SilverKey(), player->GoldKey());
  }
};

TEST_F(Crates, ContentsMatchTheirProbabilities) {
  constexpr int openings = 10000;
  constexpr float tolerance = 0.02f;
  for (const CrateData& crate : crates) {
    std::map<CrateRewardTypes, int> kinds;
    std::map<int, int> tiers;
    int parts = 0;
    const Action<int, const CratesSystem::ObtainedRewards&> count = [&](int, const auto& rewards) {
      const CratesSystem::CrateRewardInstance& reward = rewards[0].first;
      ++kinds[reward.RewardType];
      const bool car = reward.RewardType >= CrateRewardTypes::Tier1Car;
      EXPECT_EQ(reward.CarId != -1, car);
      if (!reward.BonusPart) return;
      ++parts;
      ++tiers[CarDataManager::Instance()->GetCarData(reward.BonusPart->ValidCarIds.at(0))->Tier];
    };
    system->OnCrateRewardsReceived.Add(count);
    for (int i = 0; i < openings; ++i) system->OpenCrate(crate, false, false);
    system->OnCrateRewardsReceived.Remove(count);

    EXPECT_FALSE(crate.CrateCosts.empty());
    for (const CrateReward& reward : crate.CrateRewards) {
      EXPECT_TRUE(reward.Type != CrateRewardTypes::RacePassXP && reward.Quantity > 0) << NameOf(reward.Type);
      EXPECT_NEAR(float(kinds[reward.Type]) / openings, reward.Probability, tolerance) << NameOf(reward.Type);
    }
    for (size_t tier = 0; tier < crate.CarPartTierProbabilities.size(); ++tier)
      EXPECT_NEAR(float(tiers[int(tier)]) / float(parts), crate.CarPartTierProbabilities[tier], tolerance) << tier;
  }
}

TEST_F(Crates, CostKeysExceptTheFirstAndTheDailyOne) {
  CrateData bronze = crates[0], silver = crates[1], free = crates[2];
  for (CrateData* crate : {&bronze, &silver, &free})
    crate->CrateRewards = {{.Type = CrateRewardTypes::Coin, .Probability = 1, .Quantity = 1}};
  free.CrateCosts.clear();
  player->SetSilverKey(11);
  const struct {
    const char* what;
    std::function<void()> act;
    const char* keys;
    std::vector<std::string> expected;
  } steps[] = {
      {"the first one", [&] { system->BuyCrate(silver, false); }, "0 11 0", {"opened 1 with 1", "bought 1"}},
      {"a paid one", [&] { system->BuyCrate(silver, false); }, "0 1 0", {"bought 1", "opened 1 with 1"}},
      {"too expensive", [&] { system->BuyCrate(silver, false); }, "0 1 0", {}},
      {"the daily one asked for as a paid one", [&] { system->BuyCrate(bronze, false); }, "0 1 0", {}},
      {"the daily one", [&] { system->BuyCrate(bronze, true); }, "0 1 0", {"opened 0 with 1", "bought 0"}},
      {"without a price", [&] { system->BuyCrate(free, false); }, "0 1 0", {"bought 2", "opened 2 with 1"}},
  };
  for (const auto& step : steps) {
    step.act();
    EXPECT_EQ(Keys(), step.keys) << step.what;
    EXPECT_EQ(std::exchange(heard, {}), step.expected) << step.what;
  }
  EXPECT_EQ(player->Coin(), 4) << "one coin from each opened crate";
}

TEST_F(Crates, OneIsFreeEachDayInUtc) {
  const auto at = [&](DateTime time) {
    Time::SetFakeUtc(time.Ticks());
    return system->IsFreeCrateAvailable(0);
  };
  EXPECT_TRUE(at({2026, 3, 4, 23, 59}));
  EXPECT_FALSE(system->IsFreeCrateAvailable(1));
  system->OpenFreeCrate(0);
  EXPECT_FALSE(at({2026, 3, 4, 23, 59, 59}));
  EXPECT_TRUE(at({2026, 3, 5}));
  EXPECT_TRUE(at({2027, 3, 4}));
}

// A reward that cannot be given is still announced, and changes nothing else.
TEST_F(Crates, RewardsThatCannotBeGivenChangeNothing) {
  CrateData crate = crates[0];
  std::vector<int> cars;
  for (const CarDataInfo* car : CarDataManager::Instance()->GetPlayableCarsOfTier(0)) cars.push_back(car->Id);
  crate.ExcludedCarIds = cars;
  crate.CarPartTierProbabilities.assign(6, 0.f);
  const CrateReward cases[] = {{.Type = CrateRewardTypes::Tier1Car, .Probability = 0, .Quantity = 1},
                               {.Type = CrateRewardTypes::RareCarBonusPart, .Probability = 1, .Quantity = 1},
                               {.Type = CrateRewardTypes::RacePassXP, .Probability = 1, .Quantity = 9}};
  for (const CrateReward& reward : cases) {
    crate.CrateRewards = {reward};
    system->OpenCrate(crate, false, false);
    EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>{"opened 0 with 1"}) << NameOf(reward.Type);
  }
  EXPECT_TRUE(player->userData->ownedCars.Get().empty());
  EXPECT_TRUE(player->userData->unusedBonusParts.Get().empty());

  // Once the player owns every car that the crate can contain, it contains a copy, whatever DuplicateProbability says.
  crate.ExcludedCarIds.assign(cars.begin() + 1, cars.end());
  crate.CrateRewards = {cases[0]};
  for (const int copies : {1, 2}) {
    system->OpenCrate(crate, false, false);
    EXPECT_EQ(player->GetQuantityOfCarOwned(cars[0]), copies);
  }
}

// The reward tile is reused for the next crate.
TEST_F(Crates, TilesShowNothingOfThePreviousReward) {
  SceneObject* shown = Canvas::Show(Template::Load("ui/mod_tile"));
  auto& tile = *shown->GetInChildren<BonusPartListItem>();
  tile.PopulateWithJustImage(RewardSign::Of(ResourceType::Coin), 2500);
  EXPECT_TRUE(tile.rewardPicture->object->Active());
  EXPECT_EQ(tile.rewardAmount->Words(), "2,500");

  const int epic = int(CarBonusPartRarity::Epic);
  const CarBonusPart part{.PartName = "Engine", .NumStars = 2, .ValidForAllCarsOfTier = 1, .Rarity = epic};
  tile.Populate(part, 3, false, -1, false);
  EXPECT_FALSE(tile.rewardPicture->object->Active());
  EXPECT_EQ(tile.rewardAmount->Words(), "");
  EXPECT_TRUE(tile.partIcon->object->Active());
  EXPECT_EQ(std::ranges::count_if(tile.starImages, [](const auto& star) { return star->Active(); }), 2);
  EXPECT_EQ(tile.quantityText->Words(), "x3");
  EXPECT_EQ(Colour(tile.borderImage->border), Colour(tile.epicColor));

  tile.PopulateWithJustImage(RewardSign::Of(ResourceType::Diamond), 1);
  EXPECT_FALSE(tile.partIcon->object->Active());
  EXPECT_FALSE(tile.starImages[0]->Active());
}

TEST_F(Crates, CardsShowAllPossibleRewards) {
  auto& card = *Canvas::Show(Template::Load("ui/crate_card"))->GetInChildren<CratesListItem>();
  for (const CrateData& crate : crates) {
    card.Populate(crate, {}, false);
    ASSERT_EQ(card.rewardImages.size(), crate.CrateRewards.size());
    for (size_t i = 0; i < crate.CrateRewards.size(); ++i)
      EXPECT_EQ(card.rewardImages[i]->sign->icon, RewardSign::Of(crate.CrateRewards[i].Type).icon);
    EXPECT_EQ(card.costText->Words(), Format("{0:N0}", crate.CrateCosts[0].value));
  }
  for (const char* window : {"ui/crates_popup", "ui/new_shop_popup"})
    EXPECT_EQ(Template::Load(window)->AllInChildren<CratesListItem>(Inactive::Include).size(), crates.size())
        << window << " has a card for each crate";
}

TEST_F(Crates, OpenedModsNameTheirPartAndCar) {
  auto& opened = *Canvas::Show(Template::Load("ui/crate_opening_popup"))->GetInChildren<CrateOpeningPopup>();
  const CarBonusPart mod{.PartName = "Engine", .NumStars = 1, .ValidCarIds = {1}};
  opened.PopulateWithRewards(0, {{{CrateRewardTypes::RareCarBonusPart, -1, mod}, 1}});
  EXPECT_EQ(opened.modText->Words(), "Engine mod for Skitter · Mods only fit five-star parts.");
  const Colour bronze = opened.crate->body.front()->colour;
  opened.PopulateWithRewards(2, {{{CrateRewardTypes::Coin, -1, {}}, 2500}});
  EXPECT_EQ(opened.modText->Words(), "");
  EXPECT_EQ(opened.rewardNameText->Words() + " " + opened.rewardView->rewardAmount->Words(), "Coins 2,500");
  EXPECT_FALSE(bronze == Colour(opened.crate->body.front()->colour)) << "the gold crate has its own colour";
}

}  // namespace
