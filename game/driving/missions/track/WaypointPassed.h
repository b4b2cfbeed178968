#pragma once
#include "engine/draw/MeshRenderer.h"
#include "engine/motion/Animator.h"
#include "game/shared/core/EventManager.h"

class VKX_CarControllerV3;

// The marker of a waypoint that fades away when the player drives through it. Not used so far: no course has such
// markers.
class WaypointPassed : public Component, public Tandrel::IEventNotifiable {
 public:
  Colour gizmoColor;
  Ref<Animator> waypointAnim, waypointAnimMaterial;
  Ref<MeshRenderer> waypointRenderer;

  void resetWaypoint();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(WaypointPassed, Component, gizmoColor, waypointAnim, waypointAnimMaterial, waypointRenderer)

 private:
  void FindCar();
  Ref<VKX_CarControllerV3> currentCar;
};

// Hides the marker at the end of its fade-out animation, which calls finishedFadeAnimation().
class WaypointMeshRendererControl : public Component {
 public:
  void finishedFadeAnimation();
  MEMBERS(WaypointMeshRendererControl, Component, finishedFadeAnimation)
};
