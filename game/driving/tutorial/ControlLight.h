#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Highlights a control of the HUD with a hole in the dimmed screen, and names the key or gamepad button for it.
class ControlLight : public Component {
 public:
  Ref<Text> key;
  Ref<SceneObject> badge;  // holds the key; hidden if there is none
  void PointAt(SceneObject& control);
  void OnUpdate() override;
  MEMBERS(ControlLight, Component, key, badge)

 private:
  Ref<SceneObject> highlightedControl;
};
