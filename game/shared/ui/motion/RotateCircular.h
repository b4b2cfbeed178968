#pragma once
#include "game/Game.h"

// Moves clockwise in a circle around its initial position, starting at the top. Not used so far.
class RotateCircular : public Component {
 public:
  static constexpr bool isUI = true;
  float rotateSpeed = 5;  // radians per second
  float radius = 5;       // canvas units
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(RotateCircular, Component, rotateSpeed, radius)

 private:
  vec2 center{0};
  float angle = 0;
};
