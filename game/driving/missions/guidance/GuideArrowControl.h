#pragma once
#include "engine/draw/MeshRenderer.h"
#include "game/Game.h"

// The arrow above the player's car. Other components point it at the next target. It turns red when the player drives
// the wrong way.
class GuideArrowControl : public Component {
 public:
  static constexpr int order = 71;  // after the camera, in front of which it floats
  Ref<MeshRenderer> rend;
  Ref<SceneObject> wrongWayText;
  Colour wrongWayColor, startColor;
  bool wrongWay = false;           // set by the waypoint tracker
  bool useWrongWayEffect = false;  // depends on the kind of mission

  void SetActive(bool active);
  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDisable() override;
  MEMBERS(GuideArrowControl, Component, rend, wrongWayText, wrongWayColor, startColor)
};
