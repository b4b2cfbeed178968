#pragma once
#include "game/shared/core/EventManager.h"

// Not used so far.

// Small parts of the scenery. None of them knows the mission that is played.

// Where the player steers without help, as on a ramp.
class SteeringHelperToggle : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(SteeringHelperToggle, Component)
};

// A wall that breaks apart when the player's car meets it.
class TargetHit : public Component {
 public:
  std::vector<Ref<SceneObject>> Wallbreakthrough;  // its pieces

  void ResetTargets();  // puts the wall up again, each piece unturned
  void OnStart() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TargetHit, Component, Wallbreakthrough, ResetTargets)

 private:
  std::vector<vec3> WallbreakthroughOriginalLocations;
};

// Hides the shapes below it, which only mark where something is.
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

// A loose object that is put back in its place whenever the state of the game changes.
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

// Turns about its own upright axis.
class Rotate : public Component {
 public:
  void OnUpdate() override;
  MEMBERS(Rotate, Component)
};
