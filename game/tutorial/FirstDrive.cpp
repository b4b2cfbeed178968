#include "game/tutorial/FirstDrive.h"

#include "game/screens/CanvasManager.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/VKX_AICarController.h"

REGISTER(FirstDrive)

void FirstDrive::StartTutorial() {
  OnMissionMapOpened();
  PlayFirstMission();
}

void FirstDrive::OnMissionComplete() {
  CarManager::Instance()->StopCar(true);
  Reset();
}

void FirstDrive::Reset() {
  StopRoutines();
  GuidedMission::Reset();
}

void FirstDrive::HoldCar(VKX_CarControllerV3& car) {
  cops.clear();
  for (const auto& npc : CarManager::Instance()->npcCars)
    if (auto* driver = npc ? npc->Get<VKX_AICarController>() : nullptr) cops.push_back(driver);
  car.canControl = false;  // the triggers of a pad are never hidden
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowGasBrakeControls(false);
  canvas.ShowSteeringControls(false);
}

void FirstDrive::GiveCar(bool steering) {
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowGasBrakeControls(true);
  if (steering) canvas.ShowSteeringControls(true);
  CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
  if (currentCar) currentCar->canControl = true;
}
