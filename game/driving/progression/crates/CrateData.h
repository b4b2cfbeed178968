#pragma once
#include "game/driving/player/ResourceItem.h"

// CrateData.cpp says what is given for a kind, and CrateOpeningPopup.cpp what the player reads then: without a name
// there he gets the reward, but no window tells him so.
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

// What a kind of reward is; at most one of these has an answer.
std::optional<ResourceType> BalanceOf(CrateRewardTypes type);  // what can be counted, and where it goes
std::optional<CarBonusPartRarity> ModRarityOf(CrateRewardTypes type);
std::optional<int> CarTierOf(CrateRewardTypes type);  // 0 to 5

// One thing that may lie in a crate.
struct CrateReward {
  CrateRewardTypes Type = CrateRewardTypes::Coin;
  float Probability = 0;           // its weight among the others
  float DuplicateProbability = 0;  // that a car is one which the player owns
  int Quantity = 0;                // of what can be counted
};
FIELDS(CrateReward, Type, Probability, DuplicateProbability, Quantity)

struct CrateData {
  int CrateID = 0;  // 0 bronze, 1 silver, 2 gold
  std::string CrateName, CrateDescription;
  std::vector<int> ExcludedCarIds;  // cars that it never gives, nor parts for them
  // By tier of the car that a part is for: the tier's weight, and how likely it is a car that the player owns.
  std::vector<float> CarPartTierProbabilities, CarPartOfOwnedCarProbability;
  std::vector<CrateReward> CrateRewards;
  std::vector<ResourceItem> CrateCosts;  // none: free; all are paid, but its card names only the first
};
FIELDS(CrateData, CrateID, CrateName, CrateDescription, ExcludedCarIds, CarPartTierProbabilities,
       CarPartOfOwnedCarProbability, CrateRewards, CrateCosts)
