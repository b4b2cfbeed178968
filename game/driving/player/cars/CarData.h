#pragma once
#include "game/Game.h"

// All currencies and rewards. Save data contains these numbers, so add new ones at the end, and don't remove any.
enum class ResourceType {
  Coin,
  Diamond,
  Gas,
  Car,
  FCMGrant,  // not a currency, but marks a car that was given by a push message
  SilverKey,
  GoldKey,
  EventAttempt,
  BronzeKey,
  CarBonusPart,
  RacePassXP,
  Skin
};
// The quality of a skin. A new one needs its colour in `qualityMaterial` of ui/skin_item.json and
// ui/skin_obtained.json.
enum class Quality { Common, Rare, Epic, Legendary };
// Where a car's model is stored. The catalogue contains these numbers, so add new ones at the end.
enum class DeliveryType { Included, Bundle, BundleOnDemand };
// Save data contains these numbers, so add new ones at the end.
enum class CarBonusPartRarity { Rare, Epic, Legendary };
constexpr int StarsOf(CarBonusPartRarity rarity) { return int(rarity) + 1; }
constexpr int maxModStars = int(CountUpTo<CarBonusPartRarity::Legendary>());

// The stats of a car at one upgrade level. For a player's car, CarNumbers() combines those of several levels, since
// each part has its own.
struct CarStat {
  float EngineTorque = 0, BrakeTorque = 0, MaxSpeed = 0;
  float ExtremumSlip = 0;                         // has no effect so far
  float ExtremumValue = 0;                        // grip: the peak of the tyres' friction curve
  float Acceleration = 0, Braking = 0, Grip = 0;  // torques and grip per mass, computed when loaded
  // Make up for differences in gears, weight and driven wheels, so that a car is as good on the road as its stats say.
  // Computed by `bench/run cars calibrate`.
  float Pull = 1;  // factor for EngineTorque
  float Hold = 1;  // factor for BrakeTorque
};
FIELDS(CarStat, EngineTorque, BrakeTorque, MaxSpeed, ExtremumSlip, ExtremumValue, Pull, Hold)

// One model of car in the catalogue, for players or for rivals.
struct CarDataInfo {
  int Id = 0;
  bool Npc = false;  // only for rivals
  // From 0. The rules also support a starter car with tier −1 and only an engine to upgrade, but there is none.
  int Tier = 0;
  int UnlocksAt = 0;    // total stars that the player needs on all cars
  bool UseNos = false;  // has unlimited nitro
  std::string PrefabName, DisplayName, EngineName;
  int Coin = 0, Diamond = 0, Sell = 0;  // prices; Sell has no effect so far
  // A car on sale costs half as much. The game's texts say so, too: search them for "50%".
  static constexpr int offerDivisor = 2;
  std::string Description;
  int CoinSkinCostCommon = -1, GemSkinCostCommon = -1, CoinSkinCostRare = -1, GemSkinCostRare = -1,
      CoinSkinCostEpic = -1, GemSkinCostEpic = -1, CoinSkinCostLegendary = -1, GemSkinCostLegendary = -1;
  float Mass = 0;
  // By level. A player's car needs rows for 0 to MaxTier stars, and as many more as a legendary mod has stars; a
  // rival's car only needs one.
  std::vector<CarStat> StatInfo;
  DeliveryType DeliveryMethod = DeliveryType::Included;
  std::string SkinMaterialPath;  // paint of a rival's car

  int GetSkinPrice(Quality quality, ResourceType currency) const;  // −1 if not sold for it
};
FIELDS(CarDataInfo, Id, Npc, Tier, UnlocksAt, UseNos, PrefabName, DisplayName, EngineName, Coin, Diamond, Sell,
       Description, CoinSkinCostCommon, GemSkinCostCommon, CoinSkinCostRare, GemSkinCostRare, CoinSkinCostEpic,
       GemSkinCostEpic, CoinSkinCostLegendary, GemSkinCostLegendary, Mass, StatInfo, DeliveryMethod, SkinMaterialPath)

struct CarPartInfo {
  std::string PartName;  // must not change, since save data contains it
  int MaxLevel = 0;
  float UpgradeRatio = 0;  // factor for the prices of its stars
  bool SubscriptionOnly = false;
};
FIELDS(CarPartInfo, PartName, MaxLevel, UpgradeRatio, SubscriptionOnly)

struct CostInfo {
  std::vector<int> Cost;  // by the part's current level
};
FIELDS(CostInfo, Cost)
struct UpgradeCostInfo {
  std::vector<CostInfo> CoinCar, DiamondCar;  // by tier; for cars bought with coins or diamonds
};
FIELDS(UpgradeCostInfo, CoinCar, DiamondCar)

// A part that improves a car while it is fitted. The game's texts call it a mod.
struct CarBonusPart {
  std::string PartName;
  int NumStars = 0;
  int ValidForAllCarsOfTier = -1;  // CarDataInfo::Tier + 1; −1 = only for the cars in ValidCarIds
  std::vector<int> ValidCarIds;
  int Rarity = 0;  // a CarBonusPartRarity
  bool operator==(const CarBonusPart& other) const = default;
  bool Equals(const CarBonusPart& other) const;  // equal mods are shown as a stack
};
FIELDS(CarBonusPart, PartName, NumStars, ValidForAllCarsOfTier, ValidCarIds, Rarity)

// The catalogue of cars, with the rules for prices.
struct CarStaticData {
  int MaxTier = 0;  // stars that can be bought for each part
  UpgradeCostInfo UpgradeCost;
  std::vector<CarPartInfo> CarUpgrade;
  std::vector<CarDataInfo> CarsData;
  std::vector<int> NosCost;  // by tier

  int MaxLevel() const;                                  // of all parts together
  int MaxLevelForPart(std::string_view partName) const;  // −1 if there is no such part
  int MaxUpgradeLevel(std::string_view partName) const;  // the same, but 0 for "Nos"; throws if there is no such part
  bool IsSubscriptionPart(std::string_view partName) const;  // throws, too
  // The price of a part's next star, in coins; −1 if there is none. Subscribers pay 10% less.
  int GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName) const;
  int GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName, bool premium) const;
  int GetOriginalUpgradeLevel(int totalLevel, int numBonusPartStars) const;  // the row of StatInfo for the whole car
  std::string ToString() const;

 private:
  const CarPartInfo& Part(std::string_view partName) const;
};
FIELDS(CarStaticData, MaxTier, UpgradeCost, CarUpgrade, CarsData, NosCost)
