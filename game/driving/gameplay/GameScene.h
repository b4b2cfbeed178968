#pragma once
#include "game/shared/core/EventManager.h"

class DistanceJumpMode;
class FloorJumpMode;
class FreeRoamMode;
class ObstacleMode;
class RacingMode;
class SpeedCameraMode;

// The city's part of the game flow: hides the city's objects while the player is in the garage, shows the wall around
// locked land, and hands the mission modes to GameplayManager.
class GameScene : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<SceneObject> inGameObjects, directionalLight, greatWallClosedObjects;
  Ref<RacingMode> racingMode;
  Ref<SpeedCameraMode> speedMode;
  Ref<ObstacleMode> obstacleMode;
  Ref<FreeRoamMode> freeMode;
  Ref<FloorJumpMode> floorJumpMode;
  Ref<DistanceJumpMode> distanceJumpMode;

  static bool GraphicsAllowTraffic();  // not on the lowest setting
  void UpdateWall();
  void OnEventHappend(Tandrel::EventType eventType) override;

  void OnStart() override;
  MEMBERS(GameScene, Component, inGameObjects, directionalLight, greatWallClosedObjects, racingMode, speedMode,
          obstacleMode, freeMode, floorJumpMode, distanceJumpMode)
};
