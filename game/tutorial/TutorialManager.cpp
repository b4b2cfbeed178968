#include "game/tutorial/TutorialManager.h"

REGISTER(TutorialMission)

REGISTER(TutorialManager)
void TutorialManager::StartTutorial() { NotBuilt("TutorialManager::StartTutorial"); }
void TutorialManager::SetCallBacks(TutorialCallbacks*) { NotBuilt("TutorialManager::SetCallBacks"); }
void TutorialManager::UpdateMissionObject() { NotBuilt("TutorialManager::UpdateMissionObject"); }
void TutorialManager::StartInGameTutorial(VKX_CarControllerV3*) { NotBuilt("TutorialManager::StartInGameTutorial"); }
void TutorialManager::OnMissionComplete() { NotBuilt("TutorialManager::OnMissionComplete"); }
void TutorialManager::OnMissionFailed() { NotBuilt("TutorialManager::OnMissionFailed"); }
void TutorialManager::Reset() { NotBuilt("TutorialManager::Reset"); }
void TutorialManager::OnTutorialMilestone(int) { NotBuilt("TutorialManager::OnTutorialMilestone"); }
void TutorialManager::SetActiveOnScreenText(bool) { NotBuilt("TutorialManager::SetActiveOnScreenText"); }
void TutorialManager::CarHitsPassengerPickupPoint() { NotBuilt("TutorialManager::CarHitsPassengerPickupPoint"); }
