#pragma once
#include "game/Game.h"

// Currencies and rewards; every price and every gift is one of these. Players' records hold them as numbers: a new one
// comes last, and none may go.
enum class ResourceType {
  Coin,
  Diamond,
  Gas,
  Car,
  FCMGrant = 4,
  SilverKey,
  GoldKey,
  EventAttempt,
  BronzeKey,
  CarBonusPart,
  RacePassXP,
  Skin
};
// Of paints. A further one needs its colour in `qualityMaterial` of ui/skin_item.json and ui/skin_obtained.json.
enum class Quality { Common, Rare, Epic, Legendary };
// Where its model is. The catalogue holds the numbers: a new one comes last.
enum class DeliveryType { Included, Bundle, BundleOnDemand };
// Players' records hold it as a number: a new one comes last.
enum class CarBonusPartRarity { Rare, Epic, Legendary };
constexpr int StarsOf(CarBonusPartRarity rarity) { return int(rarity) + 1; }
constexpr int mostStarsOfMod = int(CountUpTo<CarBonusPartRarity::Legendary>());

// Physics of a car at one upgrade level. For the player's own cars, CarNumbers() takes each value from the level of a
// part.
struct CarStat {
  float EngineTorque = 0, BrakeTorque = 0, MaxSpeed = 0, ExtremumSlip = 0, ExtremumValue = 0;
  float Acceleration = 0, Braking = 0, Grip = 0;  // per mass, worked out when loaded
  // Factors for its torques that make the car as good on the road as its numbers say, since gears, weight and driven
  // wheels differ. bench/cars works them out.
  float Pull = 1, Hold = 1;
};
FIELDS(CarStat, EngineTorque, BrakeTorque, MaxSpeed, ExtremumSlip, ExtremumValue, Pull, Hold)

struct CarDataInfo {
  int Id = 0;
  bool Npc = false;  // only for computer drivers
  // From 0. The rules also know a starter car, of tier −1, with only an engine to improve; there is none so far.
  int Tier = 0;
  int UnlocksAt = 0;  // stars that the player has on all his cars
  bool UseNos = false;
  std::string PrefabName, DisplayName, EngineName;
  int Coin = 0, Diamond = 0, Sell = 0;
  // A car on offer costs half of them. The game's texts say so, too: look for "50%".
  static constexpr int offerDivisor = 2;
  std::string Description;
  int CoinSkinCostCommon = -1, GemSkinCostCommon = -1, CoinSkinCostRare = -1, GemSkinCostRare = -1,
      CoinSkinCostEpic = -1, GemSkinCostEpic = -1, CoinSkinCostLegendary = -1, GemSkinCostLegendary = -1;
  float Mass = 0;
  // By level. A part reaches MaxTier by its own stars, and a legendary mod adds its stars to them: each car of the
  // player has a row for all of these. One row is enough for a computer driver's.
  std::vector<CarStat> StatInfo;
  DeliveryType DeliveryMethod = DeliveryType::Included;
  std::string SkinMaterialPath;

  int GetSkinPrice(Quality quality, ResourceType currency) const;  // −1: not sold for it
};
FIELDS(CarDataInfo, Id, Npc, Tier, UnlocksAt, UseNos, PrefabName, DisplayName, EngineName, Coin, Diamond, Sell,
       Description, CoinSkinCostCommon, GemSkinCostCommon, CoinSkinCostRare, GemSkinCostRare, CoinSkinCostEpic,
       GemSkinCostEpic, CoinSkinCostLegendary, GemSkinCostLegendary, Mass, StatInfo, DeliveryMethod, SkinMaterialPath)

struct CarPartInfo {
  std::string PartName;  // never to change: players' records hold the levels of parts by it
  int MaxLevel = 0;
  float UpgradeRatio = 0;  // factor for the prices of its stars
  bool SubscriptionOnly = false;
};
FIELDS(CarPartInfo, PartName, MaxLevel, UpgradeRatio, SubscriptionOnly)

struct CostInfo {
  std::vector<int> Cost;  // by the part's present level
};
FIELDS(CostInfo, Cost)
struct UpgradeCostInfo {
  std::vector<CostInfo> CoinCar, DiamondCar;  // by tier
};
FIELDS(UpgradeCostInfo, CoinCar, DiamondCar)

// A part that improves a car for as long as it is fitted; players know it as a mod.
struct CarBonusPart {
  std::string PartName;
  int NumStars = 0;
  int ValidForAllCarsOfTier = -1;  // one more than their CarDataInfo::Tier; −1: only for the cars in the list
  std::vector<int> ValidCarIds;
  int Rarity = 0;
  bool Equals(const CarBonusPart& other) const;  // such mods lie on one stack: a new field has to be compared, too
};
FIELDS(CarBonusPart, PartName, NumStars, ValidForAllCarsOfTier, ValidCarIds, Rarity)

// The catalogue with its cost rules.
struct CarStaticData {
  int MaxTier = 0;  // levels with a price
  UpgradeCostInfo UpgradeCost;
  std::vector<CarPartInfo> CarUpgrade;
  std::vector<CarDataInfo> CarsData;
  std::vector<int> NosCost;  // by tier

  int MaxLevel() const;
  int MaxLevelForPart(std::string_view partName) const;  // −1 when there is no such part
  // Both throw when there is no such part. "Nos" has no stars, and only the first knows it.
  int MaxUpgradeLevel(std::string_view partName) const;
  bool IsSubscriptionPart(std::string_view partName) const;
  // −1 when the part is finished. Premium players pay a tenth less.
  int GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName) const;
  int GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName, bool premium) const;
  int GetOriginalUpgradeLevel(int totalLevel, int numBonusPartStars) const;  // the row of StatInfo for the whole car
  std::string ToString() const;

 private:
  const CarPartInfo& Part(std::string_view partName) const;
};
FIELDS(CarStaticData, MaxTier, UpgradeCost, CarUpgrade, CarsData, NosCost)
