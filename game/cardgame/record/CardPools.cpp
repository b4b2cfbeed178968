#include "game/cardgame/record/CardPools.h"

const PlayerInfoStatic* CardPoolItem::GetInfoStatic() const {
  NotBuilt("CardPoolItem::GetInfoStatic");
  return nullptr;
}
void CardPool::Parse(bool) { NotBuilt("CardPool::Parse"); }
void CardPools::Init() { NotBuilt("CardPools::Init"); }
void CardPools::ProcessArenaUpdate(int) { ParsePools(); }
void CardPools::ProcessVIPUpdate(bool) { ParsePools(); }
void CardPools::ProcessNewCardUpdate(int) { ParsePools(); }
void CardPools::ParsePools() {
  for (CardPool& pool : pools) pool.Parse(false);
}
CardPool* CardPools::GetPool(const std::string&) {
  NotBuilt("CardPools::GetPool");
  return nullptr;
}
std::vector<const PlayerInfoStatic*> CardPools::GetCardsFromPoolByRarity(const CardPool*, const std::string&, int, bool,
                                                                         std::vector<int>*, ChestOrigin, bool) {
  NotBuilt("CardPools::GetCardsFromPoolByRarity");
  return {};
}
std::vector<float> WeightedTableUtils::RebalanceWeightList(const std::vector<float>&,
                                                           std::vector<float> unbalancedList) {
  NotBuilt("WeightedTableUtils::RebalanceWeightList");
  return unbalancedList;
}
