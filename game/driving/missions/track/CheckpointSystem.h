#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// Remembers the last safe position of a car, and respawns the car there after a fall.
class CheckpointSystem : public Component {
 public:
  static constexpr float LIVE_RACE_RESPAWN_TIME = 0.5f;  // seconds
  float updateInterval = 0.5f;                           // seconds between checks
  float minDistanceChange = 2;                           // metres from the last saved position to the next, at least
  float minStableTime = 1;  // seconds that the car must be upright first, with all wheels on the ground

  void InitCheckpointSystemCoordinates();
  bool IsCarStable() const;
  void RespawnAtLastCheckpoint();
  void DoRespawn();

  void OnStart() override;
  MEMBERS(CheckpointSystem, Component, updateInterval, minDistanceChange, minStableTime)

 private:
  Routine Watch();
  vec3 lastValidPosition{0};
  quat lastValidRotation{1, 0, 0, 0};
  Ref<VKX_CarControllerV3> car;
};
