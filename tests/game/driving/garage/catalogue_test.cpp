#include <gtest/gtest.h>

#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/cars/CarDataManager.h"

namespace {

struct Catalogue : testing::Test {
  TestApp app;
  CarDataManager* manager = CarDataManager::Instance();
  const CarStaticData& data = *manager->staticData;
};

constexpr bool standard = false, premium = true;

}  // namespace

TEST_F(Catalogue, PricesAStarByPartTierAndCurrency) {
  struct Case {
    ResourceType boughtWith;
    int tier, level;
    const char* part;
    bool premium;
    int price;
  };
  const Case cases[] = {{ResourceType::Coin, 0, 0, "Body", standard, 1100},
                        {ResourceType::FCMGrant, 0, 1, "Engine", standard, 2400},
                        {ResourceType::Diamond, 0, 0, "Body", standard, 950},
                        {ResourceType::Coin, 0, 0, "Body", premium, 990},
                        {ResourceType::Coin, 0, 5, "Body", standard, -1},  // the highest level
                        {ResourceType::Coin, 9, 0, "Body", standard, -1},  // not in the catalogue
                        {ResourceType::Gas, 0, 0, "Body", standard, -1},
                        {ResourceType::Gas, -1, 9, "Body", standard, 1000},  // the starter car
                        {ResourceType::Coin, -1, 0, "Body", premium, 900}};
  for (const Case& c : cases)
    EXPECT_EQ(data.GetUpgradeCost(c.boughtWith, c.tier, c.level, c.part, c.premium), c.price)
        << NameOf(c.boughtWith) << " tier " << c.tier << " level " << c.level << " " << c.part;
}

// Nitro without a price would be free, and a star without one could never be bought.
TEST_F(Catalogue, HasAPriceForEverythingThatIsSold) {
  for (const CarDataInfo& car : data.CarsData) EXPECT_LT(car.Tier, int(data.NosCost.size())) << car.DisplayName;
  for (const auto* costs : {&data.UpgradeCost.CoinCar, &data.UpgradeCost.DiamondCar}) {
    EXPECT_EQ(costs->size(), data.NosCost.size());
    for (const CostInfo& tier : *costs) EXPECT_EQ(int(tier.Cost.size()), data.MaxTier);
  }
  for (const CarPartInfo& part : data.CarUpgrade) EXPECT_EQ(part.MaxLevel, data.MaxTier) << part.PartName;
}

// The tutorial can't be completed without a car, and only the free diamonds pay for it.
TEST_F(Catalogue, TheFirstDiamondsPayForAnyCarOfTheFirstTier) {
  for (const CarDataInfo& car : data.CarsData)
    if (!car.Npc && car.Tier == 0) EXPECT_LE(car.Diamond, CarShopController::firstDiamonds) << car.DisplayName;
}

// Otherwise the last improvements of a car wouldn't move its bar.
TEST_F(Catalogue, NoStatIsLargerThanItsBar) {
  for (const CarDataInfo& car : data.CarsData)
    for (const CarStat& stats : car.StatInfo)
      for (const CarInfoPanel::StatDisplay& shown : CarInfoPanel::statDisplays)
        if (!car.Npc) EXPECT_LE(stats.*shown.stat, shown.full) << car.DisplayName << ": " << shown.name;
}

TEST_F(Catalogue, EveryTwoModStarsRaiseTheCarsLevel) {
  const int cases[][3] = {{17, 4, 5}, {17, 1, 3}, {25, 6, 8}, {99, 0, 5}, {4, 0, 0}};  // levels, stars, result
  for (const auto& [levels, stars, result] : cases) EXPECT_EQ(data.GetOriginalUpgradeLevel(levels, stars), result);
}

TEST_F(Catalogue, DownloadedCarsComeFirstAndLoadOnDemand) {
  int loaded = 0;
  manager->OnRemoteCarsLoaded.Add([&] { ++loaded; });
  const CarDataInfo* held = manager->GetCarData(1);
  const int playable = manager->TotalPlayableCars();
  manager->MergeCarData(
      R"({"MaxTier": 99, "CarsData": [{"Id": 900, "PrefabName": "Newcomer", "StatInfo": [{}]}, {"Id": 901},
          {"Id": 1, "DisplayName": "Renamed", "DeliveryMethod": 2, "StatInfo": [{}]}]})");
  EXPECT_EQ(data.CarsData[0].Id, 900);
  EXPECT_EQ(data.CarsData[0].DeliveryMethod, DeliveryType::BundleOnDemand);
  EXPECT_EQ(data.CarsData[0].StatInfo[0].Grip, 0) << "without a mass, the grip is 0";
  EXPECT_EQ(data.CarsData[1].DisplayName, "Renamed");
  EXPECT_EQ(data.CarsData[1].DeliveryMethod, held->DeliveryMethod);
  EXPECT_EQ(data.CarsData[2].Id, 0);
  EXPECT_EQ(manager->GetCarData(901), nullptr) << "a car without stats is left out";
  EXPECT_EQ(data.MaxTier, 5);
  EXPECT_EQ(manager->TotalPlayableCars(), playable + 1);
  EXPECT_EQ(held->DisplayName, "Skitter");  // callers that still hold the old record can go on reading it
  for (const char* nothing : {"", "{}", "no catalogue", R"({"CarsData": []})"}) manager->MergeCarData(nothing);
  EXPECT_EQ(loaded, 1);
}
