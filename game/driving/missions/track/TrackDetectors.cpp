#include "game/driving/missions/track/TrackDetectors.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(CarFallingDetector)
REGISTER(CarOffJumpDetector)
REGISTER(CameraAdjustDetector)

namespace {

constexpr float usualPitch = VKX_Camera::usualPitch;  // degrees
constexpr float liftedHeight = 3, liftedPitch = 15;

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
  looking.Kill();
  if (!playerCam) return;
  playerCam->TPSPitchAngle = usualPitch;
  playerCam->TPSHeight = UsualHeight(*playerCam);
  playerCam->isHeld = false;
}

void CameraAdjustDetector::OnTriggerEnter(Collider&) { Look(true); }
void CameraAdjustDetector::OnTriggerExit(Collider&) { Look(false); }

void CameraAdjustDetector::Look(bool lifted) {
  if (!playerCam) return;
  playerCam->isHeld = lifted;
  const float height = lifted ? liftedHeight : UsualHeight(*playerCam), pitch = lifted ? liftedPitch : usualPitch;
  const float fromHeight = playerCam->TPSHeight, fromPitch = playerCam->TPSPitchAngle;
  looking.Kill();
  looking = Tween::Of(this).Append(1, Ease::Linear, [=, this](float t) {
    if (!playerCam) return;
    playerCam->TPSHeight = Lerp(fromHeight, height, t);
    playerCam->TPSPitchAngle = Lerp(fromPitch, pitch, t);
  });
}
