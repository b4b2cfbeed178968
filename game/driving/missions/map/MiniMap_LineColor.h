#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Fades a line on the map from one colour to the other and back. Not used so far.
class MiniMap_LineColor : public Component {
 public:
  Colour colorA{1, 1, 1, 1}, colorB{0, 0, 0, 1};
  float duration = 2;  // seconds in one direction
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(MiniMap_LineColor, Component, colorA, colorB, duration)

 private:
  Ref<Image> _image;
};
