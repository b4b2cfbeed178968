#pragma once
#include "engine/draw/Sprites.h"
#include "game/Game.h"

// Shows speed lines around a car in a slipstream. The stronger the slipstream, the more and the longer the lines.
class SlipstreamVFX : public Component {
 public:
  Ref<ParticleSystem> speedLinesParticle;
  float minStrengthToShow = 0.3f;
  float minEmissionRate = 5, maxEmissionRate = 30;  // lines per second
  float minLengthScale = 40, maxLengthScale = 100;  // length of a line as a multiple of its width
  float currentStrength = 0;                        // 0 to 1
  bool isPlaying = false;

  void SetStrength(float strength);
  void SetParticleSystem(ParticleSystem* effect);
  void ForceStop();
  void CreatePlaceholderParticleSystem();  // the default lines, if content has none

  void OnCreate() override { SetParticleSystem(speedLinesParticle.Get()); }
  void OnDisable() override { ForceStop(); }
  MEMBERS(SlipstreamVFX, Component, speedLinesParticle, minStrengthToShow, minEmissionRate, maxEmissionRate,
          minLengthScale, maxLengthScale)
};
