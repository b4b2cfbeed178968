#include "game/driving/player/cars/CarData.h"

#include "game/shared/core/ThisRun.h"

int CarDataInfo::GetSkinPrice(Quality quality, ResourceType currency) const {
  const bool coins = currency == ResourceType::Coin;
  switch (quality) {
    case Quality::Common:
      return coins ? CoinSkinCostCommon : GemSkinCostCommon;
    case Quality::Rare:
      return coins ? CoinSkinCostRare : GemSkinCostRare;
    case Quality::Epic:
      return coins ? CoinSkinCostEpic : GemSkinCostEpic;
    case Quality::Legendary:
      return coins ? CoinSkinCostLegendary : GemSkinCostLegendary;
  }
  return -1;
}

bool CarBonusPart::Equals(const CarBonusPart& other) const {
  CarBonusPart same = other;
  if (ValidForAllCarsOfTier != -1) same.ValidCarIds = ValidCarIds;  // has no effect then
  return *this == same;
}

const CarPartInfo& CarStaticData::Part(std::string_view partName) const {
  for (const CarPartInfo& part : CarUpgrade)
    if (part.PartName == partName) return part;
  throw std::runtime_error(fmt::format("no car part is called {}", partName));
}

int CarStaticData::MaxLevel() const {
  int sum = 0;
  for (const CarPartInfo& part : CarUpgrade) sum += part.MaxLevel;
  return sum;
}

int CarStaticData::MaxLevelForPart(std::string_view partName) const {
  for (const CarPartInfo& part : CarUpgrade)
    if (part.PartName == partName) return part.MaxLevel;
  LogError("Error in CarData.MaxLevelForPart: CarPartInfo for part name: {} not found in car data!", partName);
  return -1;
}

int CarStaticData::MaxUpgradeLevel(std::string_view partName) const {
  return partName == "Nos" ? 0 : Part(partName).MaxLevel;
}
bool CarStaticData::IsSubscriptionPart(std::string_view partName) const { return Part(partName).SubscriptionOnly; }

int CarStaticData::GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName) const {
  const bool premium = ThisRun().isPremium;
  return GetUpgradeCost(boughtWith, tier, curLevel, partName, premium);
}

int CarStaticData::GetUpgradeCost(ResourceType boughtWith, int tier, int curLevel, std::string_view partName,
                                  bool premium) const {
  constexpr float starterStarPrice = 1000;  // coins per star
  const float factor = premium ? 0.9f : 1.f;
  if (tier < 0) return int(factor * starterStarPrice);
  const CarPartInfo& part = Part(partName);
  if (curLevel >= MaxTier) return -1;
  const bool coinCar = boughtWith == ResourceType::Coin || boughtWith == ResourceType::FCMGrant;
  if (!coinCar && boughtWith != ResourceType::Diamond) return -1;
  const std::vector<CostInfo>& table = coinCar ? UpgradeCost.CoinCar : UpgradeCost.DiamondCar;
  if (size_t(tier) >= table.size() || size_t(curLevel) >= table[tier].Cost.size()) {
    LogError("[CarDataManager] The catalogue has no price for star {} of {} in tier {}", curLevel + 1, partName, tier);
    return -1;
  }
  return int(factor * (part.UpgradeRatio * float(table[tier].Cost[curLevel])));
}

std::string CarStaticData::ToString() const {
  return fmt::format("Level = {}, Tier = {}, Upgrade Cost = {}, Car Data = {}, CarUpgrade = {}", MaxLevel(), MaxTier,
                     ToJson(UpgradeCost).dump(), ToJson(CarsData).dump(), ToJson(CarUpgrade).dump());
}

// The level of the whole car: the average level of its parts, plus one for every two stars of its mods. Mods can't add
// more levels than a legendary mod has stars, since StatInfo has no more rows.
int CarStaticData::GetOriginalUpgradeLevel(int totalLevel, int numBonusPartStars) const {
  const long partCount =
      std::count_if(CarUpgrade.begin(), CarUpgrade.end(), [](const CarPartInfo& p) { return !p.SubscriptionOnly; });
  const int base = partCount ? std::min(MaxTier, totalLevel / int(partCount)) : 0;
  return base + std::clamp(numBonusPartStars / 2, 0, maxModStars);
}
