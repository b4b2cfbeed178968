#pragma once
#include "engine/draw/Sprites.h"
#include "game/Game.h"

// The lines of air around a car in another one's slipstream: the stronger, the more and the longer.
class SlipstreamVFX : public Component {
 public:
  Ref<ParticleSystem> speedLinesParticle;
  float minStrengthToShow = 0.3f;
  float minEmissionRate = 5, maxEmissionRate = 30;  // lines in a second
  float minLengthScale = 40, maxLengthScale = 100;  // length of a line, in widths
  float currentStrength = 0;                        // 0 to 1
  bool isPlaying = false;

  void SetStrength(float strength);
  void SetParticleSystem(ParticleSystem* effect);
  void ForceStop();
  void CreatePlaceholderParticleSystem();  // the usual lines, where content brings none

  void OnCreate() override { SetParticleSystem(speedLinesParticle.Get()); }
  void OnDisable() override { ForceStop(); }
  MEMBERS(SlipstreamVFX, Component, speedLinesParticle, minStrengthToShow, minEmissionRate, maxEmissionRate,
          minLengthScale, maxLengthScale)
};
