#include "game/cards/record/Inventory.h"

#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Inventory)

// For card tiles with a `typeText`; there are none so far. The first five are the card types in KINDS
// (tools/cards/data/tables.py).
const std::map<std::string, std::string> Inventory::PlayerTypeFormat = {
    {"Striker", "ST"}, {"Forward", "F"},     {"RightWing", "RW"}, {"LeftWing", "LW"},
    {"Midfield", "M"}, {"Goalkeeper", "GK"}, {"Defense", "D"}};

bool Inventory::FinishedLoading() {
  const Inventory* inventory = IfAvailable();
  return inventory && inventory->finishedLoading;
}

const InventoryInfo* Inventory::FirstInventory() {
  const Inventory* inventory = IfAvailable();
  return inventory && !inventory->inventories.empty() ? &inventory->inventories.front() : nullptr;
}

float Inventory::RarityOrder(const std::string& rarity, bool isGrant) {
  return float(std::max(RarityRank(rarity), 0)) + (isGrant ? 0.5f : 0);
}

int Inventory::selectedRoster() const {
  if (!UserData::FinishedLoading()) return 0;
  int chosen = UserData::Instance->userDataInfo.selectedRoster;
  if (chosen < 0) chosen = QvPrefs::GetInt("selectedRoster");  // where older versions stored it
  const bool isAvailable = !NeedsPass(chosen) || UserData::Instance->IsBattlePassUnlocked();
  return isAvailable && chosen < numRosters ? chosen : 0;  // another version may have more line-ups
}

void Inventory::SetSelectedRoster(int index) {
  if (UserData::FinishedLoading()) UserData::Instance->SetSelectedRoster(index);
}

Roster& Inventory::roster() {
  static Roster none;
  const int selected = selectedRoster();
  return selected >= 0 && size_t(selected) < rosters.size() ? rosters[selected] : none;
}

void Inventory::CheckAndAddToNewCards(const PlayerInfoStatic* card) {
  if (Contains(newCards, card)) return;
  CheckAndAddToNewCardsLight(card);
  TriggerNumNewCardChange();
}

// For several cards at once: the caller raises the event after the last one.
void Inventory::CheckAndAddToNewCardsLight(const PlayerInfoStatic* card) {
  if (Contains(newCards, card)) return;
  card->SetIsNew(true);
  newCards.push_back(card);
  GameStatTracker::PlayerUnlocked(card->rarity);
}

void Inventory::TriggerNumNewCardChange() {
  OnNewCards();
  OnNumNewCardChange(int(newCards.size()));
}

void Inventory::ViewedNewCard(const PlayerInfoStatic* card) {
  if (std::erase(newCards, card) == 0) return;
  card->SetIsNew(false);
  OnNumNewCardChange(int(newCards.size()));
}
