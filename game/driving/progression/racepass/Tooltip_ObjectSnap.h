#pragma once
#include "engine/interface/Canvas.h"
#include "game/Game.h"

// A tooltip that stays with its target until it is cleaned up.
class Tooltip_ObjectSnap : public Component {
 public:
  Ref<Transform> targetRect;
  bool EnableScrollSnap = true;  // cleaning up destroys it; else it is kept for another time

  void TrackObject(Transform* target);
  void CleanUp();
  void OnLateUpdate() override;
  MEMBERS(Tooltip_ObjectSnap, Component, targetRect, EnableScrollSnap, CleanUp)

 private:
  void Follow();
};

// What is needed to make a Tooltip_ObjectSnap.
class TooltipSpawner : public Component {
 public:
  Ref<Tooltip_ObjectSnap> tooltipPrefab, spawnedTooltip;
  Ref<Transform> targetRect;
  Ref<Canvas> tooltipCanvas;
  Ref<SceneObject> parentObject;
  MEMBERS(TooltipSpawner, Component, tooltipPrefab, targetRect, tooltipCanvas, parentObject)
};
