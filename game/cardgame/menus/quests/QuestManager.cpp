#include "game/cardgame/menus/quests/QuestManager.h"

void QuestManager::NewSeason() { NotBuilt("QuestManager::NewSeason"); }

std::vector<QuestCategory> QuestManager::CompletedCategories() {
  NotBuilt("QuestManager::CompletedCategories");
  return {};
}
