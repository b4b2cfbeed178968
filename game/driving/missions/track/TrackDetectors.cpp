#include "game/driving/missions/track/TrackDetectors.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(CarFallingDetector)
REGISTER(CarOffJumpDetector)
REGISTER(CameraAdjustDetector)

namespace {

constexpr float usualHeight = 1.580287f, usualPitch = VKX_Camera::usualPitch;  // metres, degrees
constexpr float liftedHeight = 3, liftedPitch = 15;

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
  playerCam->TPSHeight = usualHeight;
  playerCam->isHeld = false;
}

void CameraAdjustDetector::OnTriggerEnter(Collider&) { Look(liftedHeight, liftedPitch); }
void CameraAdjustDetector::OnTriggerExit(Collider&) { Look(usualHeight, usualPitch); }

void CameraAdjustDetector::Look(float height, float pitch) {
  if (!playerCam) return;
  playerCam->isHeld = height > usualHeight;
  const float fromHeight = playerCam->TPSHeight, fromPitch = playerCam->TPSPitchAngle;
  looking.Kill();
  looking = Tween::Of(this).Append(1, Ease::Linear, [=, this](float t) {
    if (!playerCam) return;
    playerCam->TPSHeight = Lerp(fromHeight, height, t);
    playerCam->TPSPitchAngle = Lerp(fromPitch, pitch, t);
  });
}
