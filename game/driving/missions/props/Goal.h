#pragma once
#include "engine/physics/RigidBody.h"
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// A goal for the ball in free roaming. Scoring sets off fireworks and a moment of slow motion.
class Goal : public Component {
 public:
  float explosionForceCar = 1000, explosionForceBall = 10;  // newton seconds
  float minTimeScale = 0.5f;                                // the time scale in slow motion
  float timeScaleSpeed = 0.5f;                              // change per frame, for each second since the last change
  float targetCamDistance = 12;                             // metres
  Ref<SceneObject> goalFireworksCenter, goalFireworksLeft, goalFireworksRight;

  void OnStart() override { lastTime = Time::RealNow(); }
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  void OnDisable() override { EndSlowMotion(); }
  MEMBERS(Goal, Component, explosionForceCar, explosionForceBall, minTimeScale, timeScaleSpeed, targetCamDistance,
          goalFireworksCenter, goalFireworksLeft, goalFireworksRight)

 private:
  void ShowFireworks(bool shown);
  Routine Score(Ref<RigidBody> ball);
  Routine ChangeTimeScale(float target, float cameraDistance);
  void EndSlowMotion();
  TimeHold hold;
  float timeScale = 1;
  std::optional<float> usualDistance;  // the camera's normal distance, while it is changed
  double lastTime = 0;                 // real time of the last change
};
