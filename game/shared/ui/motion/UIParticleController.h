#pragma once
#include "engine/interface/CanvasParticles.h"
#include "game/Game.h"

// Deactivates its object and raises `onRewardShown` once all particles in it have disappeared.
class UIParticleController : public Component {
 public:
  float particleDuration = 0;  // seconds until the last particle disappears
  Event<UIParticleController*> onRewardShown;

  void OnCreate() override;
  void OnEnable() override { Run(DeactivateWhenDone()); }
  // If the screen is closed before the end, the effect must not start again when the screen is next opened.
  void OnDisable() override { object->SetActive(false); }
  MEMBERS(UIParticleController, Component)

 private:
  Routine DeactivateWhenDone();
};
