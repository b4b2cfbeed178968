#include "game/cardgame/record/Inventory.h"

REGISTER(Inventory)

bool Inventory::FinishedLoading() { return false; }
const InventoryInfo* Inventory::FirstInventory() {
  NotBuilt("Inventory::FirstInventory");
  return {};
}
float Inventory::RarityOrder(const std::string&, bool) {
  NotBuilt("Inventory::RarityOrder");
  return {};
}
int Inventory::selectedRoster() const {
  NotBuilt("Inventory::selectedRoster");
  return {};
}
void Inventory::SetSelectedRoster(int) { NotBuilt("Inventory::SetSelectedRoster"); }
Roster& Inventory::roster() {
  NotBuilt("Inventory::roster");
  static Roster none;
  return none;
}
void Inventory::CheckAndAddToNewCards(const PlayerInfoStatic*) { NotBuilt("Inventory::CheckAndAddToNewCards"); }
void Inventory::ViewedNewCard(const PlayerInfoStatic*) { NotBuilt("Inventory::ViewedNewCard"); }
void Inventory::ReloadInventory(bool) { NotBuilt("Inventory::ReloadInventory"); }
void Inventory::SetInventoryFromJson(const std::string&) { NotBuilt("Inventory::SetInventoryFromJson"); }
std::string Inventory::GetInventoryJson() {
  NotBuilt("Inventory::GetInventoryJson");
  return {};
}
void Inventory::SaveInventoryFromJson(const std::string&, bool) { NotBuilt("Inventory::SaveInventoryFromJson"); }
void Inventory::SaveInventoryFromCloud(const std::string&, bool) { NotBuilt("Inventory::SaveInventoryFromCloud"); }
void Inventory::DeleteInventory() { NotBuilt("Inventory::DeleteInventory"); }
void Inventory::SavePlayerInfoDynamicCatalog() { NotBuilt("Inventory::SavePlayerInfoDynamicCatalog"); }
void Inventory::GenerateNewPlayerInfoDynamicCatalog() { NotBuilt("Inventory::GenerateNewPlayerInfoDynamicCatalog"); }
int Inventory::GetDisplayLevel(const std::string&, int, int) const {
  NotBuilt("Inventory::GetDisplayLevel");
  return {};
}
void Inventory::CheckAndAddToUpgradeableCards(const PlayerInfoStatic*) {
  NotBuilt("Inventory::CheckAndAddToUpgradeableCards");
}
void Inventory::CountTotalUpgrades(bool) { NotBuilt("Inventory::CountTotalUpgrades"); }
void Inventory::UpgradePlayer(const PlayerInfoStatic*, bool) { NotBuilt("Inventory::UpgradePlayer"); }
void Inventory::AddCards(const PlayerInfoStatic*, int) { NotBuilt("Inventory::AddCards"); }
void Inventory::AddCards(const PlayerInfoStatic*, int, int) { NotBuilt("Inventory::AddCards"); }
void Inventory::RemoveCards(const PlayerInfoStatic*, int) { NotBuilt("Inventory::RemoveCards"); }
Inventory::ChestRoll Inventory::RollChestOpen(ChestInfo&, bool, ChestType, int, CardType, ChestOrigin) {
  NotBuilt("Inventory::RollChestOpen");
  return {};
}
void Inventory::AddCardsByType(ChestInfo&, CardQuantities&, int, CardType, ChestOrigin) {
  NotBuilt("Inventory::AddCardsByType");
}
void Inventory::AddCardsToChest(CardQuantities&, int, int, CardList&, ChestOrigin) {
  NotBuilt("Inventory::AddCardsToChest");
}
void Inventory::AddTutorialCards(const CardList&, CardQuantities&) { NotBuilt("Inventory::AddTutorialCards"); }
void Inventory::RemoveGuaranteedCards(ChestInfo&, ChestOrigin, int, int, int) {
  NotBuilt("Inventory::RemoveGuaranteedCards");
}
void Inventory::ResetGuaranteeReduction(ChestInfo&) { NotBuilt("Inventory::ResetGuaranteeReduction"); }
std::vector<int64_t> Inventory::ChestSeedParams(ChestOrigin) {
  NotBuilt("Inventory::ChestSeedParams");
  return {};
}
const PlayerInfoStatic* Inventory::GetPlayerInfoStatic(int) const {
  NotBuilt("Inventory::GetPlayerInfoStatic");
  return {};
}
bool Inventory::IsPlayerUnlocked(int) const {
  NotBuilt("Inventory::IsPlayerUnlocked");
  return {};
}
int Inventory::GetPlayerCopies(int) const {
  NotBuilt("Inventory::GetPlayerCopies");
  return {};
}
int Inventory::GetPlayerLevel(int) const {
  NotBuilt("Inventory::GetPlayerLevel");
  return {};
}
bool Inventory::IsPlayerUpgradeable(int) const {
  NotBuilt("Inventory::IsPlayerUpgradeable");
  return {};
}
bool Inventory::IsPlayerInActiveRoster(int, int) {
  NotBuilt("Inventory::IsPlayerInActiveRoster");
  return {};
}
CardList Inventory::GetValidPlayersForEvent(const CardList&, bool, const std::vector<int>&) const {
  NotBuilt("Inventory::GetValidPlayersForEvent");
  return {};
}
CardList Inventory::GetValidPlayersForInventory(const CardList&) const {
  NotBuilt("Inventory::GetValidPlayersForInventory");
  return {};
}
const PlayerInfoStatic* Inventory::GetNonSelectedPlayer() const {
  NotBuilt("Inventory::GetNonSelectedPlayer");
  return {};
}
std::string Inventory::GetBestRoster() const {
  NotBuilt("Inventory::GetBestRoster");
  return {};
}
CardList Inventory::GetPoolOfAvailableCards(const std::string&, int, ChestOrigin, const CardList*, const CardList*,
                                            bool, bool) {
  NotBuilt("Inventory::GetPoolOfAvailableCards");
  return {};
}
CardList Inventory::GetPoolOfCards(int) {
  NotBuilt("Inventory::GetPoolOfCards");
  return {};
}
CardList Inventory::GetAllPoolOfCards(int, bool) {
  NotBuilt("Inventory::GetAllPoolOfCards");
  return {};
}
CardList Inventory::GetPlayersUnlockedAtArena(int) const {
  NotBuilt("Inventory::GetPlayersUnlockedAtArena");
  return {};
}
std::pair<int, int> Inventory::GetCollectionProgress() const {
  NotBuilt("Inventory::GetCollectionProgress");
  return {};
}
std::string Inventory::GetEndStateCardString() {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::GetEndStateCardString(const std::string&, const std::string&) {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::GetEndStateCardString(int, int) {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::GetEndStateCardString(const std::string&, int) {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::GetEndStateCardString(int, const std::string&) {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::GetEndStateCardString(const std::deque<CardItem>&) {
  NotBuilt("Inventory::GetEndStateCardString");
  return {};
}
std::string Inventory::UpdateEndStateCardString(std::string, int) {
  NotBuilt("Inventory::UpdateEndStateCardString");
  return {};
}
void Inventory::OnLateUpdate() {}

const std::map<std::string, std::string> Inventory::PlayerTypeFormat = {
    {"Striker", "ST"}, {"Forward", "F"},     {"RightWing", "RW"}, {"LeftWing", "LW"},
    {"Midfield", "M"}, {"Goalkeeper", "GK"}, {"Defense", "D"}};
void Inventory::UpgradeAllPlayers(Upgrades) { NotBuilt("Inventory::UpgradeAllPlayers"); }
void Inventory::AddCardsAtRandom(ChestInfo&, bool, ChestType, int, CardType, ChestOrigin, const std::string&, int) {
  NotBuilt("Inventory::AddCardsAtRandom");
}
const PlayerInfoStatic* Inventory::GetRandomAvailableCard(const std::string&, int, ChestOrigin, int&,
                                                          const std::string&) {
  NotBuilt("Inventory::GetRandomAvailableCard");
  return nullptr;
}
bool Inventory::ParseCardRewardID(const std::string&, int&, const std::string&) {
  NotBuilt("Inventory::ParseCardRewardID");
  return false;
}
