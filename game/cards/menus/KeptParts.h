#pragma once
#include <climits>

#include "game/Game.h"

// What outlives the scenes of the card game: made once, before anything else of the scene, from then on kept. Every
// scene that needs these objects names them, and whichever comes first makes them.
class KeptParts : public Component {
 public:
  static constexpr int order = INT_MIN;
  std::vector<Ref<SceneObject>> parts;  // templates
  void OnCreate() override;
  MEMBERS(KeptParts, Component, parts)
};
