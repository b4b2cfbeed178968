#include "game/cardgame/menus/quests/QuestManager.h"

void QuestManager::NewSeason() { NotBuilt("QuestManager::NewSeason"); }

std::vector<QuestCategory> QuestManager::CompletedCategories() {
  NotBuilt("QuestManager::CompletedCategories");
  return {};
}

bool QuestManager::CompletedTutorialQuest() {
  NotBuilt("QuestManager::CompletedTutorialQuest");
  return false;
}

bool QuestManager::CompletedQuestWithID(int) {
  NotBuilt("QuestManager::CompletedQuestWithID");
  return false;
}

bool QuestManager::CompletedQuestOfType(int) {
  NotBuilt("QuestManager::CompletedQuestOfType");
  return false;
}

void QuestManager::AddCustomQuest(int, int, const std::string&, const std::string&, int, int, const std::string&, int,
                                  int, const std::string&, const std::string&, bool, bool) {
  NotBuilt("QuestManager::AddCustomQuest");
}
