#pragma once
#include "engine/interface/Rect.h"

namespace engine {

// Another place for a part of the interface while the picture is upright:
//
//   { "name": "Speed", "at": [0, 40], "with": { "Rect": {}, "Upright": { "at": [0, 360] } } }
//
// What is left out stays as it is, and everything returns once the picture lies on its side again.
class Upright : public Component {
 public:
  static constexpr bool flat = true;
  std::optional<vec2> anchor, anchorMin, anchorMax, at, size;  // as in a template
  float scale = 1;

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(Upright, Component, anchor, anchorMin, anchorMax, at, size, scale)

 private:
  void Follow();

  struct Place {
    vec2 anchorMin, anchorMax, pivot, at, size;
    vec3 scale;
  } beside;  // while it is not upright
  bool upright = false;
};

}  // namespace engine
