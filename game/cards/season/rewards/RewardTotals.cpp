#include "game/cards/season/rewards/RewardTotals.h"

#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"

void RewardTotals::AddCards(const std::string& rarity, int amount) {
  if (rarity == "Rare")
    rares += amount;
  else if (rarity == "Epic")
    epics += amount;
  else if (rarity == "Legendary")
    legendaries += amount;
  else
    commons += amount;
}

void RewardTotals::AddChest(ChestType kind, int arena) {
  const ChestInfo* chest = Chests::Available() ? Chests::Instance()->GetChestInfo(kind, arena) : nullptr;
  if (!chest) return;
  coins += chest->goldMin;
  gems += chest->gemMin;
  commons += chest->guaranteedCardsCommon;
  rares += chest->guaranteedCardsRare;
  epics += chest->guaranteedCardsEpic;
  legendaries += chest->guaranteedCardsLegendary;
}
