#include "game/driving/vehicles/kit/VKX_SceneManager.h"

#include "engine/platform/Input.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"

REGISTER(VKX_SceneManager)

VKX_SceneManager& VKX_SceneManager::Instance() {
  if (VKX_SceneManager* found = Find<VKX_SceneManager>()) return *found;
  return *(new SceneObject("_VKXSceneManager"))->Add<VKX_SceneManager>();
}

void VKX_SceneManager::OnCreate() {
  activePlayerCamera = Find<VKX_Camera>();
  VKX_CarControllerV3::OnVKXPlayerSpawned.Add(this, [this](VKX_CarControllerV3* car) {
    AddVehicle(car);
    if (registerFirstVehicleAsPlayer) RegisterPlayer(car);
  });
  VKX_CarControllerV3::OnVKXPlayerDestroyed.Add(this, &VKX_SceneManager::RemoveVehicle);
  VKX_AICarController::OnVKXAISpawned.Add(
      this, [this](VKX_AICarController* driver) { AddVehicle(driver->carController.Get()); });
  VKX_AICarController::OnVKXAIDestroyed.Add(
      this, [this](VKX_AICarController* driver) { RemoveVehicle(driver->carController.Get()); });
}

void VKX_SceneManager::AddVehicle(VKX_CarControllerV3* car) {
  if (car && !Contains(allVehicles, car)) allVehicles.push_back(car);
}

void VKX_SceneManager::RemoveVehicle(const VKX_CarControllerV3* car) {
  std::erase_if(allVehicles, [&](const auto& known) { return !known || known == car; });
}

void VKX_SceneManager::OnUpdate() {
  if (disableUIWhenNoPlayerVehicle && activePlayerCanvas) activePlayerCanvas->SetActive(bool(activePlayerVehicle));
  const VKX_Settings& settings = VKX_Settings::Instance();
  if (!settings.ByKeyboard()) return;
  const bool slow = Input::Held(settings.slowMotionKey);
  constexpr float slowMotionSpeed = 0.2f;  // fraction of the normal speed
  if (!slow) slowMotion.Release();
  if (slow && !slowMotion.Holding()) slowMotion.Hold(slowMotionSpeed);
}

void VKX_SceneManager::RegisterPlayer(VKX_CarControllerV3* car) {
  activePlayerVehicle = car;
  if (!activePlayerCamera) activePlayerCamera = Find<VKX_Camera>();
  if (activePlayerCamera) activePlayerCamera->SetTarget(car);
}

void VKX_SceneManager::DeRegisterPlayer() {
  if (activePlayerVehicle) activePlayerVehicle->SetCanControl(false);
  activePlayerVehicle = nullptr;
  if (activePlayerCamera) activePlayerCamera->RemoveTarget();
}

VKX_CarControllerV3* VKX::SpawnVKX(const SceneObject* model, vec3 position, quat rotation, bool registerAsPlayer,
                                   bool controllable, bool engineRunning, bool garageCar, int carId) {
  VKX_CarControllerV3* car = CopyAt(model, position, rotation)->Get<VKX_CarControllerV3>();
  car->object->SetActive(true);
  car->SetCanControl(controllable);
  car->carId = carId;
  car->isGarageCar = garageCar;
  if (registerAsPlayer) RegisterPlayerVehicle(car);
  car->SetEngine(engineRunning);
  return car;
}
