#include "game/cards/menus/quests/QuestCounts.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"

REGISTER(QuestCounts)

void QuestCounts::OnEnable() {
  Subscribe(GameController::MatchEnded, &QuestCounts::MatchEnded);
  Subscribe(GameController::BoostedAfterwards, &QuestCounts::BoostedAfterwards);
  Subscribe(UserData::OnFreemiumDiff, &QuestCounts::CoinsChanged);
  Subscribe(UserData::OnTrophyRewardChange, &QuestCounts::RoadClaimed);
  Subscribe(Inventory::OnUpgraded, &QuestCounts::CardUpgraded);
  Subscribe(Chests::OnOpened, &QuestCounts::ChestsOpened);
}

void QuestCounts::MatchEnded(const MatchSummary& match) {
  if (match.result == MatchResult::None) return;
  // The current quests may be over, so check them first. A player without quests gets the first ones in the menu.
  if (QuestManager::questTracker.initialized) QuestManager::CheckQuests(false);
  QuestManager::ProgressQuests(QuestType::PlayAnyGame, 1);
  QuestManager::ProgressQuests(QuestType::GainTrophy, std::max(match.trophies, 0));
  QuestManager::ProgressQuests(QuestType::EarnGold, std::max(match.coins, 0));
}

// In a match (the scene Main), the coins may just be the returned stake, so MatchEnded() counts what was earned there.
void QuestCounts::CoinsChanged(int more) {
  if (more > 0 && !Scene::Named("Main")) QuestManager::ProgressQuests(QuestType::EarnGold, more);
}

// These rewards come after the match summary. In the menu, CoinsChanged() has already counted the coins.
void QuestCounts::BoostedAfterwards(int coins, int trophies) {
  if (Scene::Named("Main")) QuestManager::ProgressQuests(QuestType::EarnGold, coins);
  QuestManager::ProgressQuests(QuestType::GainTrophy, trophies);
}

void QuestCounts::RoadClaimed() { QuestManager::ProgressQuests(QuestType::EarnTrophyRoad, 1); }

void QuestCounts::CardUpgraded() { QuestManager::ProgressQuests(QuestType::UpgradeTower, 1); }

void QuestCounts::ChestsOpened(ChestOrigin origin, int count) {
  QuestManager::ProgressQuests(QuestType::UnlockChest, count);
  if (origin == ChestOrigin::GoalChest) QuestManager::ProgressQuests(QuestType::OpenGoalChest, count);
}
