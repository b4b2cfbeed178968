#include "game/driving/tutorial/DrivingLesson.h"

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

REGISTER(DrivingLesson)

void DrivingLesson::StartTutorial() {
  OnMissionMapOpened();  // only for the stage and the text: the map stays closed
  PlayFirstMission();
}

void DrivingLesson::OnMissionComplete() {
  CarManager::Instance()->StopCar(/*stopImmediately*/ true);
  Reset();
}

void DrivingLesson::Reset() {
  StopRoutines();
  GuidedMission::Reset();
}

void DrivingLesson::HoldCar(VKX_CarControllerV3& car) {
  cops.clear();
  for (const auto& npc : CarManager::Instance()->npcCars)
    if (auto* driver = npc ? npc->Get<VKX_AICarController>() : nullptr) cops.push_back(driver);
  car.canControl = false;  // hiding the controls doesn't disable the triggers of a gamepad
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowGasBrakeControls(false);
  canvas.ShowSteeringControls(false);
}

void DrivingLesson::ReleaseCar(bool showSteering) {
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowGasBrakeControls(true);
  if (showSteering) canvas.ShowSteeringControls(true);
  CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
  if (currentCar) currentCar->canControl = true;
}
