#pragma once

// What a reward shows as. Data name a kind by a word ("Coins", "Card", …) and an id; see BaseRewardPrefab.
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
