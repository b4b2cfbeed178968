#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// Remembers the last safe position of a car, and respawns the car there after a fall.
class CheckpointSystem : public Component {
 public:
  static constexpr float LIVE_RACE_RESPAWN_TIME = 0.5f;  // seconds
  float updateInterval = 0.5f;                           // seconds between checks
  float minDistanceChange = 2;  // metres that the car must have moved since the last saved position
  float minStableTime = 1;      // seconds that the car must have been upright, with all wheels on the ground

  void InitCheckpointSystemCoordinates();  // saves the car's current position
  bool IsCarStable() const;
  void RespawnAtLastCheckpoint();  // after LIVE_RACE_RESPAWN_TIME
  void DoRespawn();                // at once

  void OnStart() override;
  MEMBERS(CheckpointSystem, Component, updateInterval, minDistanceChange, minStableTime)

 private:
  Routine SaveSafePositions();
  vec3 lastValidPosition{0};
  quat lastValidRotation{1, 0, 0, 0};
  Ref<VKX_CarControllerV3> car;
};
