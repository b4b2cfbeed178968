#pragma once
#include "game/Game.h"

// How much land the city has. Its object stands at the south-western corner.
class Terrain : public Component {
 public:
  vec3 size{0};  // metres
  MEMBERS(Terrain, Component, size)
};
