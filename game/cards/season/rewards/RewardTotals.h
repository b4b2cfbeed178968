#pragma once
#include <string>

enum class ChestType : int;

// Totals of several rewards.
struct RewardTotals {
  int coins = 0, gems = 0;
  int commons = 0, rares = 0, epics = 0, legendaries = 0;

  void AddCards(const std::string& rarity, int amount);
  void AddChest(ChestType kind, int arena);  // adds the chest's guaranteed contents
};
