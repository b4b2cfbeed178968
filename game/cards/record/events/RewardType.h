#pragma once
#include <string>

// The type of a reward, and what its tile shows. Content gives it as a word ("Coins", "Card", …) with an id. The
// numbers rank the types by value: sales are sorted by them, and show types up to Gem smaller if there are many
// (SaleContents.cpp). A new type also needs a picture in BaseRewardPrefab::ShowPictures(), in MiniArenaRoadReward and
// in LargeSaleContentItemPrefab::Display(). Otherwise its tile stays empty.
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

// The type that a word in the content stands for. "Card" is a CardGrant, whatever its rarity. None if there is no such
// reward.
RewardType RewardTypeOf(const std::string& word);
// The type whose tile shows cards of a rarity. An unknown rarity looks common.
RewardType CardsOfRarity(const std::string& rarity);
