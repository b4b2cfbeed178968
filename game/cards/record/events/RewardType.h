#pragma once
#include <string>

// What a reward is, and what its tile shows. Data name a kind by a word ("Coins", "Card", …) and an id. The numbers
// tell how much a kind is worth: a sale lists what it holds by them, and writes those up to Gem small
// (SaleContents.cpp). A new kind also needs its picture in BaseRewardPrefab::ShowPictures(), in MiniArenaRoadReward and
// in LargeSaleContentItemPrefab::Display(), or its tile stays empty.
enum class RewardType : int {
  None = 0,
  EventTicket = 45,
  Gold = 50,
  Chest = 52,
  Gem = 55,
  CommonCard = 60,
  RareCard = 70,
  EpicCard = 80,
  Avatar = 83,
  Emote = 84,
  LegendaryCard = 90,
  CardGrant = 100
};

// What a word of the data means. "Card" is a CardGrant, whatever its rarity. None: there is no such reward.
RewardType RewardTypeOf(const std::string& word);
// How cards of a rarity are shown. Any other word looks common.
RewardType CardsOfRarity(const std::string& rarity);
