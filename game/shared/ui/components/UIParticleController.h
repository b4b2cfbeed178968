#pragma once
#include "engine/interface/CanvasParticles.h"
#include "game/Game.h"

// Switches its particles off once the last of them has gone out, and tells its listeners.
class UIParticleController : public Component {
 public:
  float particleDuration = 0;  // seconds
  Event<UIParticleController*> onRewardShown;

  void OnCreate() override;
  void OnEnable() override { Run(SwitchOff()); }
  MEMBERS(UIParticleController, Component)

 private:
  Routine SwitchOff();
};
