#pragma once
#include "engine/interface/Canvas.h"
#include "game/Game.h"

// A tooltip that follows its target until CleanUp() is called or the target is scrolled out of view.
class Tooltip_ObjectSnap : public Component {
 public:
  Ref<Transform> targetRect;
  bool EnableScrollSnap = true;  // whether CleanUp() destroys the tooltip, instead of only hiding it

  void TrackObject(Transform* target);
  void CleanUp();
  void OnLateUpdate() override;
  MEMBERS(Tooltip_ObjectSnap, Component, targetRect, EnableScrollSnap, CleanUp)

 private:
  void Follow();
};

// The references needed to create a Tooltip_ObjectSnap. Not used so far.
class TooltipSpawner : public Component {
 public:
  Ref<Tooltip_ObjectSnap> tooltipPrefab, spawnedTooltip;
  Ref<Transform> targetRect;
  Ref<Canvas> tooltipCanvas;
  Ref<SceneObject> parentObject;
  MEMBERS(TooltipSpawner, Component, tooltipPrefab, targetRect, tooltipCanvas, parentObject)
};
