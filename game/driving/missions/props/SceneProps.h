#pragma once
#include "game/shared/core/EventManager.h"

// Small components for the scenery, which don't depend on the current mission. Not used so far.

// An area without steering assistance, such as a ramp.
class SteeringHelperToggle : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(SteeringHelperToggle, Component)
};

// A wall that breaks apart when the player's car hits it.
class TargetHit : public Component {
 public:
  std::vector<Ref<SceneObject>> Wallbreakthrough;  // its pieces

  void ResetTargets();  // restores the wall, with all pieces unrotated
  void OnStart() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TargetHit, Component, Wallbreakthrough, ResetTargets)

 private:
  std::vector<vec3> WallbreakthroughOriginalLocations;
};

// Hides all meshes below it, which only mark positions.
class DisableChildRenderers : public Component {
 public:
  void DisableAllRenderers();
  void EnableAllRenderers();
  void DestroyAllRenderingComponents();
  void OnStart() override { DisableAllRenderers(); }
  MEMBERS(DisableChildRenderers, Component, DisableAllRenderers, EnableAllRenderers, DestroyAllRenderingComponents)

 private:
  int SwitchRenderers(bool on);
};

// A loose object that returns to its original position whenever the game state changes.
class ResetObject : public Component, public Tandrel::IEventNotifiable {
 public:
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnQuit() override;
  MEMBERS(ResetObject, Component)

 private:
  vec3 resetObjectTransformPosition{0};
  quat resetObjectTransformRotation{1, 0, 0, 0};
};

// Rotates around its own vertical axis.
class Rotate : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(Rotate, Component)
};
