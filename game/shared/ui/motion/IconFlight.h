#pragma once
#include "engine/motion/Animator.h"
#include "game/Game.h"

// How an icon flies across the screen, and which animation it plays after landing.
struct IconFlight {
  Ref<Transform> startLocation, finishLocation;
  float lerpDuration = 1;  // seconds
  Curve lerpCurve{{{0, 0, {}, {}}, {1, 1, {}, {}}}};
  float spawnToLerpDelay = 0;  // seconds before it starts flying
  bool useAnimator = true;
  float animatorDelay = 0.5f;  // seconds after landing
  std::shared_ptr<Clips> animatorController;
};
FIELDS(IconFlight, startLocation, finishLocation, lerpDuration, lerpCurve, spawnToLerpDelay, useAnimator, animatorDelay,
       animatorController)

// Makes its object, an icon, fly as soon as it has been created.
class LerpAndAnimateInstance : public Component {
 public:
  IconFlight flight;
  bool isLerping = false;

  void Setup(const IconFlight& how) { flight = how; }
  void AssignAnimator(SceneObject& obj) const;
  void OnStart() override { Run(Fly()); }
  MEMBERS(LerpAndAnimateInstance, Component, flight)

 private:
  Routine Fly();
};

// An optional component of the icon, which replaces the start and finish positions of the spawner.
class LerpAndAnimateHelper : public Component {
 public:
  bool overrideStartLocation = false, overrideFinishLocation = false;
  Ref<Transform> startLocation, finishLocation;
  MEMBERS(LerpAndAnimateHelper, Component, overrideStartLocation, overrideFinishLocation, startLocation, finishLocation)
};

// Makes copies of an icon fly from one position on the screen to another.
class LerpAndAnimateSpawner : public Component {
 public:
  Ref<SceneObject> iconTemplate;
  Ref<SceneObject> parentForInstance;  // null: the spawner itself
  IconFlight flight;
  void SpawnLerpingObject();
  MEMBERS(LerpAndAnimateSpawner, Component, iconTemplate, parentForInstance, flight, SpawnLerpingObject)
};
