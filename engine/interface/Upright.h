#pragma once
#include "engine/interface/Rect.h"

namespace engine {

// Moves, resizes or scales a part of the UI while the screen is in portrait:
//
//   { "name": "Speed", "at": [0, 40], "with": { "Rect": {}, "Upright": { "at": [0, 360] } } }
//
// What is left out stays as it is in landscape.
class Upright : public Component {
 public:
  static constexpr bool isUI = true;
  std::optional<vec2> anchor, anchorMin, anchorMax, at, size;  // as in Rect
  float scale = 1;

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(Upright, Component, anchor, anchorMin, anchorMax, at, size, scale)

 private:
  void AdaptToScreen();

  struct Place {
    vec2 anchorMin, anchorMax, pivot, at, size;
    vec3 scale;
  } landscape;
  bool upright = false;
};

}  // namespace engine
