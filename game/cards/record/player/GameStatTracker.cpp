#include "game/cards/record/player/GameStatTracker.h"

#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/ChurnManager.h"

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
