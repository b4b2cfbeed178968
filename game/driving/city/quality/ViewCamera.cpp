#include "game/driving/city/quality/ViewCamera.h"

#include "engine/draw/Camera.h"
#include "game/driving/garage/scene/GarageCameraControl.h"  // up: the garage has its own camera
#include "game/driving/player/ThisDrive.h"

engine::Camera* Qv::City::ViewCamera() {
  if (ThisDrive().gameState == GameState::IN_GARAGE)
    if (const GarageCameraControl* garage = Find<GarageCameraControl>())
      if (Camera* camera = garage->MasterCamera()) return camera;
  return Camera::Main();
}
