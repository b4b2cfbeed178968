#pragma once
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/TimeHold.h"

class VKX_Camera;

// Keeps track of the player's car and of the camera that follows it. If there is none, Instance() creates it in the
// active scene, on "_VKXSceneManager".
class VKX_SceneManager : public Component {
 public:
  Ref<VKX_CarControllerV3> activePlayerVehicle;
  Ref<VKX_Camera> activePlayerCamera;
  bool registerFirstVehicleAsPlayer = false;  // not only the first: each car that raises OnVKXPlayerSpawned takes over
  Ref<SceneObject> activePlayerCanvas;        // the on-screen controls
  bool disableUIWhenNoPlayerVehicle = false;
  std::vector<Ref<VKX_CarControllerV3>> allVehicles;

  static VKX_SceneManager& Instance();
  void RegisterPlayer(VKX_CarControllerV3* car);
  void DeRegisterPlayer();

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(VKX_SceneManager, Component, registerFirstVehicleAsPlayer, activePlayerCanvas, disableUIWhenNoPlayerVehicle)

 private:
  void AddVehicle(VKX_CarControllerV3* car);
  void RemoveVehicle(const VKX_CarControllerV3* car);
  TimeHold slowMotion;
};

// Shortcuts for the rest of the game.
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
