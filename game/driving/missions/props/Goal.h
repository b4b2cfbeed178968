#pragma once
#include "engine/physics/RigidBody.h"
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// A goal for the ball of free roaming: fireworks, and for a moment time goes slowly.
class Goal : public Component {
 public:
  float explosionForceCar = 1000, explosionForceBall = 10;  // newton seconds
  float minTimeScale = 0.5f, timeScaleSpeed = 0.5f;         // of the game's clock; per second since the last goal
  float targetCamDistance = 12;                             // metres
  Ref<SceneObject> goalFireworksCenter, goalFireworksLeft, goalFireworksRight;

  void OnStart() override { lastTime = Time::RealNow(); }
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  void OnDisable() override { EndSlowMotion(); }
  MEMBERS(Goal, Component, explosionForceCar, explosionForceBall, minTimeScale, timeScaleSpeed, targetCamDistance,
          goalFireworksCenter, goalFireworksLeft, goalFireworksRight)

 private:
  void ShowFireworks(bool shown);
  Routine Score(Ref<RigidBody> ball);
  Routine ChangePace(float to, float distance);
  void EndSlowMotion();
  TimeHold hold;
  float pace = 1;
  std::optional<float> usualDistance;  // of the camera, while it is farther away
  double lastTime = 0;                 // of the real clock
};
