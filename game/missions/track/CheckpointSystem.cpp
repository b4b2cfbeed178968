/*
 * Registers CheckpointSystem and gives its setup, start and respawn methods bodies that only call
 * NotBuilt with their names. IsCarStable then answers false, whatever the car is doing.
 */
#include "game/missions/track/CheckpointSystem.h"

REGISTER(CheckpointSystem)
void CheckpointSystem::InitCheckpointSystemCoordinates() {
  NotBuilt("CheckpointSystem::InitCheckpointSystemCoordinates");
}
bool CheckpointSystem::IsCarStable() const {
  NotBuilt("CheckpointSystem::IsCarStable");
  return {};
}
void CheckpointSystem::RespawnAtLastCheckpoint() { NotBuilt("CheckpointSystem::RespawnAtLastCheckpoint"); }
void CheckpointSystem::DoRespawn() { NotBuilt("CheckpointSystem::DoRespawn"); }
void CheckpointSystem::OnStart() { NotBuilt("CheckpointSystem::OnStart"); }
