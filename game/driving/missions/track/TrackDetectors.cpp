#include "game/driving/missions/track/TrackDetectors.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(CarFallingDetector)
REGISTER(CarOffJumpDetector)
REGISTER(CameraAdjustDetector)

namespace {

constexpr float raisedHeight = 3;  // metres
constexpr float raisedPitch = 15;  // degrees

float UsualHeight(const VKX_Camera& camera) {
  const VKX_CameraConfig* config = camera.playerCar ? camera.playerCar->Get<VKX_CameraConfig>() : nullptr;
  return config ? config->height : camera.TPSHeight;
}

}  // namespace

void CarFallingDetector::OnTriggerEnter(Collider& other) {
  if (IsPlayersCar(other))
    GameplayManager::Instance()->OnFallenOffTrack(other.object->GetInParents<VKX_CarControllerV3>());
}

void CarOffJumpDetector::OnTriggerEnter(Collider& other) {
  if (IsPlayersCar(other)) GameplayManager::Instance()->OnRaceFinished(GameEndReason::TutorialFailOffJump);
}

void CameraAdjustDetector::OnEnable() { playerCam = Find<VKX_Camera>(); }

void CameraAdjustDetector::OnDisable() {
  cameraTween.Kill();
  if (!playerCam) return;
  playerCam->TPSPitchAngle = VKX_Camera::usualPitch;
  playerCam->TPSHeight = UsualHeight(*playerCam);
  playerCam->isHeld = false;
}

void CameraAdjustDetector::OnTriggerEnter(Collider&) { RaiseCamera(true); }
void CameraAdjustDetector::OnTriggerExit(Collider&) { RaiseCamera(false); }

void CameraAdjustDetector::RaiseCamera(bool raised) {
  if (!playerCam) return;
  playerCam->isHeld = raised;
  const float height = raised ? raisedHeight : UsualHeight(*playerCam);
  const float pitch = raised ? raisedPitch : VKX_Camera::usualPitch;
  const float fromHeight = playerCam->TPSHeight, fromPitch = playerCam->TPSPitchAngle;
  cameraTween.Kill();
  cameraTween = Tween::Of(this).Append(1, Ease::Linear, [=, this](float t) {
    if (!playerCam) return;
    playerCam->TPSHeight = Lerp(fromHeight, height, t);
    playerCam->TPSPitchAngle = Lerp(fromPitch, pitch, t);
  });
}
