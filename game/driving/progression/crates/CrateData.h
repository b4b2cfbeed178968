#pragma once
#include "game/driving/player/ResourceItem.h"

// What a crate can contain.
enum class CrateRewardTypes {
  Coin,
  Diamond,
  Energy,
  EventAttempt,
  RareCarBonusPart,
  EpicCarBonusPart,
  LegendaryCarBonusPart,
  BronzeKeys,
  SilverKeys,
  GoldKeys,
  Tier1Car,
  Tier2Car,
  Tier3Car,
  Tier4Car,
  Tier5Car,
  Tier6Car,
  RacePassXP  // gives nothing
};

// What a type of reward gives. At most one of these functions returns a value.
std::optional<ResourceType> CurrencyOf(CrateRewardTypes type);  // the currency to add
std::optional<CarBonusPartRarity> ModRarityOf(CrateRewardTypes type);
std::optional<int> CarTierOf(CrateRewardTypes type);  // 0 to 5

// A possible reward of a crate.
struct CrateReward {
  CrateRewardTypes Type = CrateRewardTypes::Coin;
  float Probability = 0;           // weight, compared with the other rewards
  float DuplicateProbability = 0;  // chance that a car is one that the player owns
  int Quantity = 0;                // of a currency
};
FIELDS(CrateReward, Type, Probability, DuplicateProbability, Quantity)

// A type of crate: what it can contain, and what it costs.
struct CrateData {
  int CrateID = 0;  // 0 bronze, 1 silver, 2 gold
  std::string CrateName, CrateDescription;
  std::vector<int> ExcludedCarIds;  // neither these cars nor mods for them can be in the crate
  // For mods, by tier of the car that they fit
  std::vector<float> CarPartTierProbabilities;      // weight of the tier
  std::vector<float> CarPartOfOwnedCarProbability;  // chance that the player owns the car
  std::vector<CrateReward> CrateRewards;
  std::vector<ResourceItem> CrateCosts;  // empty = free; all are paid, but CratesListItem only shows the first
};
FIELDS(CrateData, CrateID, CrateName, CrateDescription, ExcludedCarIds, CarPartTierProbabilities,
       CarPartOfOwnedCarProbability, CrateRewards, CrateCosts)
