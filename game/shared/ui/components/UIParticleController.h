#pragma once
#include "engine/interface/CanvasParticles.h"
#include "game/Game.h"

// Deactivates its object when the last particle has disappeared, and notifies the listeners.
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
