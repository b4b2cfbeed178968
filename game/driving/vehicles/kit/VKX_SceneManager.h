#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/TimeHold.h"

class VKX_Camera;

// Knows the car that the player drives and the camera that follows it. One for each scene, on "_VKXSceneManager".
class VKX_SceneManager : public Component {
 public:
  Ref<VKX_CarControllerV3> activePlayerVehicle;
  Ref<VKX_Camera> activePlayerCamera;
  bool registerFirstVehicleAsPlayer = false;  // not only the first: each car of OnVKXPlayerSpawned takes its place
  Ref<SceneObject> activePlayerCanvas;        // the on-screen controls
  bool disableUIWhenNoPlayerVehicle = false;
  std::vector<Ref<VKX_CarControllerV3>> allVehicles;

  static VKX_SceneManager& Instance();  // made when there is none
  void RegisterPlayer(VKX_CarControllerV3* car);
  void DeRegisterPlayer();

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(VKX_SceneManager, Component, registerFirstVehicleAsPlayer, activePlayerCanvas, disableUIWhenNoPlayerVehicle)

 private:
  void Know(VKX_CarControllerV3* car);
  void Forget(const VKX_CarControllerV3* car);
  TimeHold slowMotion;
};

// What the rest of the game calls.
struct VKX {
  static VKX_CarControllerV3* SpawnVKX(const SceneObject* model, vec3 position, quat rotation, bool registerAsPlayer,
                                       bool controllable, bool engineRunning, bool garageCar, int carId);
  static void RegisterPlayerVehicle(VKX_CarControllerV3* car) { VKX_SceneManager::Instance().RegisterPlayer(car); }
  static void DeRegisterPlayerVehicle() { VKX_SceneManager::Instance().DeRegisterPlayer(); }
  static void SetControl(VKX_CarControllerV3* car, bool can) { car->SetCanControl(can); }
  static void SetMobileController(MobileController controller) {
    VKX_Settings::Instance().mobileController = controller;
  }
};
