#include "game/driving/progression/crates/CrateData.h"

static_assert(CountUpTo<CrateRewardTypes::RacePassXP>() == 17, "what does the new type give?");

std::optional<ResourceType> CurrencyOf(CrateRewardTypes type) {
  static const std::map<CrateRewardTypes, std::optional<ResourceType>> currencies = {
      {CrateRewardTypes::Coin, ResourceType::Coin},
      {CrateRewardTypes::Diamond, ResourceType::Diamond},
      {CrateRewardTypes::Energy, ResourceType::Gas},
      {CrateRewardTypes::EventAttempt, ResourceType::EventAttempt},
      {CrateRewardTypes::BronzeKeys, ResourceType::BronzeKey},
      {CrateRewardTypes::SilverKeys, ResourceType::SilverKey},
      {CrateRewardTypes::GoldKeys, ResourceType::GoldKey}};
  return LookupOr(currencies, type, std::nullopt);
}

std::optional<CarBonusPartRarity> ModRarityOf(CrateRewardTypes type) {
  static const std::map<CrateRewardTypes, std::optional<CarBonusPartRarity>> rarities = {
      {CrateRewardTypes::RareCarBonusPart, CarBonusPartRarity::Rare},
      {CrateRewardTypes::EpicCarBonusPart, CarBonusPartRarity::Epic},
      {CrateRewardTypes::LegendaryCarBonusPart, CarBonusPartRarity::Legendary}};
  return LookupOr(rarities, type, std::nullopt);
}

std::optional<int> CarTierOf(CrateRewardTypes type) {
  if (type < CrateRewardTypes::Tier1Car || type > CrateRewardTypes::Tier6Car) return {};
  return int(type) - int(CrateRewardTypes::Tier1Car);
}
