#pragma once
#include "game/Game.h"

// Rotates continuously around its own axes.
class AutoRotate : public Component {
 public:
  float rotateX = 0, rotateY = 0, rotateZ = 0;  // degrees per second, multiplied by `speed`
  float speed = 100;
  void OnUpdate() override;
  MEMBERS(AutoRotate, Component, rotateX, rotateY, rotateZ, speed)
};
