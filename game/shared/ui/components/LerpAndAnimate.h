#pragma once
#include "engine/motion/Animator.h"
#include "game/Game.h"

// How an icon flies over the screen, and what it plays where it lands.
struct IconFlight {
  Ref<Transform> startLocation, finishLocation;
  float lerpDuration = 1;  // seconds
  Curve lerpCurve{{{0, 0, {}, {}}, {1, 1, {}, {}}}};
  float spawnToLerpDelay = 0;  // seconds before it takes off
  bool useAnimator = true;
  float animatorDelay = 0.5f;  // seconds after it has landed
  std::shared_ptr<Clips> animatorController;
};
FIELDS(IconFlight, startLocation, finishLocation, lerpDuration, lerpCurve, spawnToLerpDelay, useAnimator, animatorDelay,
       animatorController)

// On the icon: it flies as soon as it is there.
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

// On the icon, too: places of its own instead of the spawner's.
class LerpAndAnimateHelper : public Component {
 public:
  bool overrideStartLocation = false, overrideFinishLocation = false;
  Ref<Transform> startLocation, finishLocation;
  MEMBERS(LerpAndAnimateHelper, Component, overrideStartLocation, overrideFinishLocation, startLocation, finishLocation)
};

// Lets copies of an icon fly from one place of the screen to another.
class LerpAndAnimateSpawner : public Component {
 public:
  Ref<SceneObject> iconTemplate;
  Ref<SceneObject> parentForInstance;  // none: the spawner itself
  IconFlight flight;
  void SpawnLerpingObject();
  MEMBERS(LerpAndAnimateSpawner, Component, iconTemplate, parentForInstance, flight, SpawnLerpingObject)
};
