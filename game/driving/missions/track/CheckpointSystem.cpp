#include "game/driving/missions/track/CheckpointSystem.h"

#include "engine/physics/Physics.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

REGISTER(CheckpointSystem)

namespace {

constexpr float groundWithin = 20;     // metres below the car
constexpr float uprightCosine = 0.9f;  // cosine of the largest tilt
constexpr vec3 dropHeight(0, 0.5f, 0);

}  // namespace

void CheckpointSystem::OnStart() {
  car = Get<VKX_CarControllerV3>();
  InitCheckpointSystemCoordinates();
  Run(Watch());  // ends when the car is deactivated, and doesn't restart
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

Routine CheckpointSystem::Watch() {
  for (;; co_await Seconds(updateInterval)) {
    if (!Physics::Ray(transform->WorldPosition(), {0, -1, 0}, groundWithin)) continue;
    for (float stable = 0; stable < minStableTime;) {
      stable = IsCarStable() ? stable + Time::delta : 0;
      co_await NextFrame();
    }
    if (glm::distance(transform->WorldPosition(), lastValidPosition) > minDistanceChange)
      InitCheckpointSystemCoordinates();
  }
}

void CheckpointSystem::RespawnAtLastCheckpoint() {
  Run([this]() -> Routine {
    co_await Seconds(LIVE_RACE_RESPAWN_TIME);
    DoRespawn();
  });
}

// Restores `canControl`, because ResetCar() only gives control to cars in a live race.
void CheckpointSystem::DoRespawn() {
  if (!car) return;
  const bool hadControl = car->canControl;
  car->ResetCar(lastValidPosition + dropHeight, lastValidRotation);
  car->canControl = hadControl;
}
