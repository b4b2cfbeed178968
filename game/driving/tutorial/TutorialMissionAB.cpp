#include "game/driving/tutorial/TutorialMissionAB.h"

#include "game/driving/missions/map/MapController.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TutorialMissionAB)

namespace {

void ShowMap(bool shown) {
  if (MapController::Available()) MapController::Instance()->ShowMinimap(shown);
}

}  // namespace

GuidedMission::Briefing TutorialMissionAB::Lines() const {
  return {.begin = {selectMission, false}, .map = {selectMission}, .garage = {selectMission, false}};
}

void TutorialMissionAB::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  miniMapFlash = 0;
  miniMapShowing = true;
  ShowMap(true);
  UpdateText(getToTheGoal, true);
  tutorialStages = TutorialStages::TakeGasInput;
}

void TutorialMissionAB::OnUpdate() {
  if (!isInGameTutorialStarted || tutorialStages != TutorialStages::TakeGasInput) return;
  if (!StartOnGas()) return;
  tutorialStages = TutorialStages::ShowMiniMap;
  UpdateText(ToSay(">>>> Follow the <b>map</b> to the <color=#ecb701><b>Garage!</b></color> >>>>"), true);
  miniMapFlashRoutine.Stop();
  miniMapFlashRoutine = Run(FlashMap());
}

Routine TutorialMissionAB::FlashMap() {
  constexpr int changes = 6;
  for (; miniMapFlash < changes; ++miniMapFlash) {
    miniMapShowing = !miniMapShowing;
    ShowMap(miniMapShowing);
    co_await RealSeconds(0.5f);
  }
  miniMapShowing = true;
  ShowMap(true);
}
