#pragma once
#include "game/Game.h"

// Restarts the glow of several objects at once.
class GlowVisualsHelper : public Component {
 public:
  std::vector<Ref<SceneObject>> GlowObjects;
  void ActivateGlow();  // also shows those that are hidden
  MEMBERS(GlowVisualsHelper, Component, GlowObjects)
};
