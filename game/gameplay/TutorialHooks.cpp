// What the first steps ask of the game flow.
#include "game/gameplay/GameplayManager.h"
#include "game/vehicles/CarManager.h"

void GameplayManager::InitTutorialPrefab() { NotBuilt("GameplayManager::InitTutorialPrefab"); }
void GameplayManager::SetupCameraForFirstTutorial() { NotBuilt("GameplayManager::SetupCameraForFirstTutorial"); }
void GameplayManager::PrepareTutorialMode() { NotBuilt("GameplayManager::PrepareTutorialMode"); }
void GameplayManager::PrepareRaceForTutorial() { NotBuilt("GameplayManager::PrepareRaceForTutorial"); }
void GameplayManager::PreparePassengerForTutorial() { NotBuilt("GameplayManager::PreparePassengerForTutorial"); }
void GameplayManager::OnTutorialMissionFail(GameEndReason, float, int, int) {
  NotBuilt("GameplayManager::OnTutorialMissionFail");
}
// The ring has stopped the car: it stands there on its brakes, and can be driven once somebody gives it back.
void GameplayManager::CarHitsPassengerPickupPoint() {
  // The tutorial manager hears of the stop only while IsTutorialShown() is false, and only if
  // there is one. This comes before the car is enabled below, so whatever the manager does in this
  // call is done while the car is still as the ring left it.
  if (!IsTutorialShown() && tutorialManager) tutorialManager->CarHitsPassengerPickupPoint();
  // Not tied to the condition above: the car is given back whether or not the tutorial manager was
  // told, or else it would stay standing at the pickup point. With no car manager, or no current
  // car, there is nothing to give back and the call ends quietly.
  if (CarManager::Available() && CarManager::Instance()->currentCar)
    CarManager::Instance()->currentCar->SetEnabled(true);
}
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
