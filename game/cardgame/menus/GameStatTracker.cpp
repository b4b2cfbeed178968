#include "game/cardgame/menus/GameStatTracker.h"

#include "game/Game.h"

void GameStatTracker::DailyDealPurchased(const std::string&) { NotBuilt("ChurnManager::CheckChurnEndCases"); }
void GameStatTracker::ChestPurchased(const ChestInfo&, ChestOrigin) { NotBuilt("ChurnManager::CheckChurnEndCases"); }
void GameStatTracker::PlayerUnlocked(const std::string&) { NotBuilt("ChurnManager::CheckChurnEndCases"); }
