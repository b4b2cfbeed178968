#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The hole in the dark that shows one control of the driving display, with the key or pad button that does the same.
class ControlLight : public Component {
 public:
  Ref<Text> key;
  Ref<SceneObject> badge;  // holds the key; hidden if there is none
  void PointAt(SceneObject& control);
  void OnUpdate() override;
  MEMBERS(ControlLight, Component, key, badge)

 private:
  Ref<SceneObject> shown;
};
