#include "game/cardgame/store/chests/Chests.h"

#include "engine/interface/Image.h"
#include "game/cardgame/store/ChestInfo.h"

REGISTER(Chests)

std::string GoalChestInfo::ChestName() const {
  NotBuilt("GoalChestInfo::ChestName");
  return {};
}
int GoalChestInfo::EffectiveTarget() const {
  NotBuilt("GoalChestInfo::EffectiveTarget");
  return {};
}
int GoalChestInfo::EffectiveCooldown() const {
  NotBuilt("GoalChestInfo::EffectiveCooldown");
  return {};
}
void Chests::LoadChestsData() { NotBuilt("Chests::LoadChestsData"); }
ChestInfo* Chests::GetChestInfo(ChestType, int) const {
  NotBuilt("Chests::GetChestInfo");
  return {};
}
ChestInfo* Chests::GetChestInfo(ChestType) const {
  NotBuilt("Chests::GetChestInfo");
  return {};
}
ChestType Chests::ParseChestType(const std::string&) {
  NotBuilt("Chests::ParseChestType");
  return {};
}
std::string Chests::GetChestNameFromType(ChestType) {
  NotBuilt("Chests::GetChestNameFromType");
  return {};
}
std::string Chests::ChestName(const ChestInfo&) {
  NotBuilt("Chests::ChestName");
  return {};
}
std::string Chests::GetChestSprite(ChestType, bool) {
  NotBuilt("Chests::GetChestSprite");
  return {};
}
Image* Chests::SetChestSprite(ChestType, Image*) {
  NotBuilt("Chests::SetChestSprite");
  return {};
}
void Chests::ResetBonusCosmetics(ChestInfo&) { NotBuilt("Chests::ResetBonusCosmetics"); }
void Chests::RemoveChestCost(ChestOrigin, int) { NotBuilt("Chests::RemoveChestCost"); }
int Chests::GetMaxChests(ChestOrigin) {
  NotBuilt("Chests::GetMaxChests");
  return {};
}

struct Chests::Catalogue {};
Chests::Chests() = default;
Chests::~Chests() = default;
