#pragma once
#include "game/Game.h"

// The size of the city's terrain. The object is at its south-western corner.
class Terrain : public Component {
 public:
  vec3 size{0};  // metres
  MEMBERS(Terrain, Component, size)
};
