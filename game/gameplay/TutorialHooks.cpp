// What the first steps ask of the game flow.
#include "game/gameplay/GameplayManager.h"

void GameplayManager::InitTutorialPrefab() { NotBuilt("GameplayManager::InitTutorialPrefab"); }
void GameplayManager::SetupCameraForFirstTutorial() { NotBuilt("GameplayManager::SetupCameraForFirstTutorial"); }
void GameplayManager::PrepareTutorialMode() { NotBuilt("GameplayManager::PrepareTutorialMode"); }
void GameplayManager::PrepareRaceForTutorial() { NotBuilt("GameplayManager::PrepareRaceForTutorial"); }
void GameplayManager::PreparePassengerForTutorial() { NotBuilt("GameplayManager::PreparePassengerForTutorial"); }
void GameplayManager::OnTutorialMissionFail(GameEndReason, float, int, int) {
  NotBuilt("GameplayManager::OnTutorialMissionFail");
}
void GameplayManager::CarHitsPassengerPickupPoint() { NotBuilt("GameplayManager::CarHitsPassengerPickupPoint"); }
void GameplayManager::ReactivateInGameObjectsForTutorial() {
  NotBuilt("GameplayManager::ReactivateInGameObjectsForTutorial");
}
void GameplayManager::OnMissionStartTutorialFix(MissionMarkerType) {
  NotBuilt("GameplayManager::OnMissionStartTutorialFix");
}
bool GameplayManager::IsShowRateUsDialog() const {
  NotBuilt("GameplayManager::IsShowRateUsDialog");
  return {};
}
void GameplayManager::TutorialMissionComplete() { NotBuilt("GameplayManager::TutorialMissionComplete"); }
void GameplayManager::OnTutorialRaceFinished(GameEndReason) { NotBuilt("GameplayManager::OnTutorialRaceFinished"); }
