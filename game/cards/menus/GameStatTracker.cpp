#include "game/cards/menus/GameStatTracker.h"

#include "game/cards/store/ChestInfo.h"
#include "game/cards/store/ChurnManager.h"

void GameStatTracker::DailyDealPurchased(const std::string& rarity) {
  if (rarity == "Legendary") ChurnManager::CheckChurnEndCases(ChurnEndCase::LegendaryDailyDeal);
  ChurnManager::CheckChurnEndCases(ChurnEndCase::DailyDeal);
}

void GameStatTracker::ChestPurchased(const ChestInfo& info, ChestOrigin origin) {
  if (origin == ChestOrigin::DailyDeal) DailyDealPurchased(info.guaranteedCardsLegendary > 0 ? "Legendary" : "Common");
}

void GameStatTracker::PlayerUnlocked(const std::string& rarity) {
  if (rarity == "Legendary") ChurnManager::CheckChurnEndCases(ChurnEndCase::UnlockLegendary);
}
