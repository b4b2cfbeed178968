// What guides have queued for the next match, chest and menu.
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/record/Inventory.h"

void MenuTutorialController::SetGameForced(bool value, MatchType type) {
  gameForced = value;
  forcedMatchType = type;
}

// Cards

void MenuTutorialController::SetBoostedCard(int id, int chance, int decay, int backupID) {
  boostedCard = id;
  boostedCardChance = chance;
  boostDecay = decay;
  if (backupID >= 0 && Inventory::FinishedLoading() && !Inventory::Instance()->IsPlayerInActiveRoster(id))
    boostedCard = backupID;
}

void MenuTutorialController::ClearBoostedCard() {
  boostedCard = -1;
  boostedCardChance = boostDecay = 0;
}

void MenuTutorialController::ApplyBoostDecay() {
  boostedCardChance -= boostDecay;
  if (boostedCardChance <= 0) ClearBoostedCard();
}

void MenuTutorialController::QueueCard(int id, int quantity) {
  queues.cardIDs.push_back(id);
  queues.cardQuantities.push_back(quantity);
}

void MenuTutorialController::QueueCard(int id, int quantity, bool replace) {
  QueueCard(id, quantity);
  isCardReplacement = replace;
}

bool MenuTutorialController::AddBonusCardsToChest() {
  if (!queues.cardIDs.empty()) return true;
  isCardReplacement = false;
  return false;
}

// Pages

void MenuTutorialController::SetOverrideMenuCanvasContent(std::vector<bool> pages, int startingPage) {
  availablePages = std::move(pages);
  menuCanvasStartingPage = startingPage;
}

// Clears what is queued for the next match and chest. Changed rewards and prices stay.
void MenuTutorialController::ClearQueues() {
  nextMatch = {};
  queues = {};
}
