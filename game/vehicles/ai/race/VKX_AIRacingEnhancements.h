#pragma once
#include "game/vehicles/ai/AIDifficultyConfig.h"

class VKX_CarControllerV3;
class WayPointTracker;

// Keeps a rival near the player: pulls him when he is behind, holds him back when he leads, and lets him race by his
// own temper.
class VKX_AIRacingEnhancements : public Component {
 public:
  bool isDragRace = false, isCircuitLoop = false;
  Ref<Transform> finishGoalTransform;
  int playerUpgradeDeficit = 0, playerUpgradeSurplus = 0;
  float upgradeDifficultySpeedScale = 1, upgradeDifficultyAccelScale = 1;

  void Initialize(Transform* player, WayPointTracker* playerTracker, VKX_CarControllerV3* playerCar);
  void ApplyDifficultyConfig(const AIDifficultyConfig& config);
  void SetStartingLaneOffset(int gridPosition);
  void StartRacing();
  void StopRacing();
  void RestoreOriginalCarStats();
  int GetCurrentRacePosition() const;
  bool IsRacing() const;
  float GetDistanceToPlayer() const;
  MEMBERS(VKX_AIRacingEnhancements, Component)
};
