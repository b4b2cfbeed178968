#pragma once
#include <climits>

#include "game/Game.h"

// Creates objects that survive scene changes in the card game. Every scene that needs them lists them here; the first
// such scene creates them, before anything else in it.
class KeptParts : public Component {
 public:
  static constexpr int order = INT_MIN;
  std::vector<Ref<SceneObject>> parts;  // templates
  void OnCreate() override;
  MEMBERS(KeptParts, Component, parts)
};
