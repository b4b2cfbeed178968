#include "game/driving/missions/track/CheckpointSystem.h"

#include "engine/physics/Physics.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

REGISTER(CheckpointSystem)

namespace {

constexpr float maxHeightAboveGround = 20;  // metres
constexpr float uprightCosine = 0.9f;       // cosine of the largest tilt
constexpr vec3 dropHeight(0, 0.5f, 0);

}  // namespace

void CheckpointSystem::OnStart() {
  car = Get<VKX_CarControllerV3>();
  InitCheckpointSystemCoordinates();
  Run(SaveSafePositions());  // ends when the car is deactivated, and doesn't restart
}

void CheckpointSystem::InitCheckpointSystemCoordinates() {
  lastValidPosition = transform->WorldPosition();
  lastValidRotation = transform->WorldRotation();
}

bool CheckpointSystem::IsCarStable() const {
  if (!car || transform->Up().y <= uprightCosine) return false;
  for (const auto& wheel : {car->FrontLeftWheelCollider, car->FrontRightWheelCollider, car->RearLeftWheelCollider,
                            car->RearRightWheelCollider})
    if (!wheel || !wheel->wheelCollider().Grounded()) return false;
  return true;
}

Routine CheckpointSystem::SaveSafePositions() {
  while (true) {
    if (Physics::Ray(transform->WorldPosition(), {0, -1, 0}, maxHeightAboveGround)) {
      float stableTime = 0;  // seconds
      while (stableTime < minStableTime) {
        stableTime = IsCarStable() ? stableTime + Time::delta : 0;
        co_await NextFrame();
      }
      if (glm::distance(transform->WorldPosition(), lastValidPosition) > minDistanceChange)
        InitCheckpointSystemCoordinates();
    }
    co_await Seconds(updateInterval);
  }
}

void CheckpointSystem::RespawnAtLastCheckpoint() {
  Run([this]() -> Routine {
    co_await Seconds(LIVE_RACE_RESPAWN_TIME);
    DoRespawn();
  });
}

void CheckpointSystem::DoRespawn() {
  if (!car) return;
  const bool hadControl = car->canControl;
  car->ResetCar(lastValidPosition + dropHeight, lastValidRotation);
  car->canControl = hadControl;  // ResetCar() may have changed it
}
