#include "game/driving/tutorial/TutorialManager.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/TutorialMissionTwo.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TutorialManager)
REGISTER(TutorialMilestone)

namespace {

int Level() { return PlayerInfo::Instance()->PlayerTutorialLevel(); }

}  // namespace

void TutorialManager::StartTutorial() {
  if (Level() > lastLevel) return LogError("[TutorialManager] there is no tutorial level {}", Level());
  UpdateMissionObject();
  // The player bought the better engine, but quit before continuing.
  if (EngineRace() && PlayerInfo::Instance()->GetCurrentCarLevel() > 0) {
    ChangeState(TutorialMissionThree::TutorialStages::Upgraded);
    Advance();
    UpdateMissionObject();
  }
  if (currentMissionObject) currentMissionObject->StartTutorial();
}

void TutorialManager::SetCallBacks(TutorialCallbacks* listener) {
  for (const auto& mission : tutorialMissions)
    if (mission) mission->SetCallBacks(listener);
}

void TutorialManager::UpdateMissionObject() {
  const size_t level = size_t(Level());
  if (level < tutorialMissions.size()) currentMissionObject = tutorialMissions[level];
}

void TutorialManager::StartInGameTutorial(VKX_CarControllerV3* car) {
  Run([this, car = Ref<VKX_CarControllerV3>(car)]() -> Routine {
    co_await NextFrame();
    if (currentMissionObject && car) currentMissionObject->StartInGameTutorial(car.Get());
  });
}

void TutorialManager::OnMissionComplete() {
  Advance();
  // A player who buys the star for the engine is in the garage, and continues immediately. After a race, the next
  // mission has to wait until the player has read the result.
  if (Level() == FirstSteps::Revenge && !GameplayManager::IsIn(GameState::MISSION_SUCCESS)) StartTutorial();
}

// Raises the player's level before notifying the mission, so EngineRace() already returns null then.
void TutorialManager::Advance() {
  PlayerInfo& player = *PlayerInfo::Instance();
  player.userData->playerTutorialLevel = Level() + 1;
  if (currentMissionObject) currentMissionObject->OnMissionComplete();
  if (Level() == FirstSteps::FirstFare) player.SetCurrentCarId(-1);  // none: that of the first drive was borrowed
}

void TutorialManager::OnMissionFailed() {
  if (currentMissionObject) currentMissionObject->OnMissionFailed();
}
void TutorialManager::Reset() {
  if (currentMissionObject) currentMissionObject->Reset();
}
void TutorialManager::OnTutorialMilestone(int milestone) {
  if (currentMissionObject) currentMissionObject->OnTutorialMilestone(milestone);
}
void TutorialManager::SetActiveOnScreenText(bool active) {
  if (currentMissionObject) currentMissionObject->SetActiveOnScreenText(active);
}

void TutorialManager::CarHitsPassengerPickupPoint() {
  if (auto* ride = dynamic_cast<TutorialMissionTwo*>(currentMissionObject.Get())) ride->isCarHitPickupPoint = true;
}

TutorialMissionThree* TutorialManager::EngineRace() const {
  if (!PlayerInfo::Available() || Level() != FirstSteps::FirstStar) return nullptr;
  return dynamic_cast<TutorialMissionThree*>(currentMissionObject.Get());
}

void TutorialManager::ChangeState(TutorialMissionThree::TutorialStages stage) {
  if (TutorialMissionThree* race = EngineRace()) race->tutorialStages = stage;
}

bool TutorialManager::AsksForFirstStar() {
  if (GameplayManager::IsTutorialShown() || !PlayerInfo::Available()) return false;
  return IsOneOf(Level(), {FirstSteps::FirstStar, FirstSteps::Revenge}) &&
         PlayerInfo::Instance()->GetCurrentCarLevel() <= 0;
}

// Hides the guide and its light while the city map is open, because they would be drawn above it.
void TutorialManager::OnUpdate() {
  const bool mapIsOpen = MapController::Available() && MapController::Instance()->IsOpen();
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  for (const SceneObject* part : {object, canvas ? canvas->screenOverlay.Get() : nullptr})
    if (Group* group = part ? part->Get<Group>() : nullptr) group->alpha = mapIsOpen ? 0 : 1;
}

void TutorialManager::OnResize() {
  if (currentMissionObject) currentMissionObject->OnResize();
}

// A player who buys the engine and then quits has still completed the level.
void TutorialManager::OnQuit() {
  const TutorialMissionThree* race = EngineRace();
  if (race && race->tutorialStages == TutorialMissionThree::TutorialStages::Upgraded) Advance();
}

void TutorialMilestone::OnTriggerEnter(Collider& other) {
  if (!IsPlayersCar(other) || !GameplayManager::Available()) return;
  if (const auto& manager = GameplayManager::Instance()->tutorialManager) manager->OnTutorialMilestone(milestone);
}
