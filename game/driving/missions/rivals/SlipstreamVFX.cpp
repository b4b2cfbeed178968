#include "game/driving/missions/rivals/SlipstreamVFX.h"

REGISTER(SlipstreamVFX)

void SlipstreamVFX::SetStrength(float strength) {
  currentStrength = strength;
  if (!speedLinesParticle) return;
  ParticleSystem& lines = *speedLinesParticle;
  isPlaying = lines.emitting = strength >= minStrengthToShow;
  if (!isPlaying) return;  // existing lines fade out
  const float t = Clamp01(strength), width = 0.05f + 0.05f * t;
  lines.rate = Lerp(minEmissionRate, maxEmissionRate, t);
  lines.size = vec2(0.6f, 0.3f) * width;  // thinner towards the end of their life
  lines.stretch = width * Lerp(minLengthScale, maxLengthScale, t) / std::max(lines.speed.y, 0.1f);
}

void SlipstreamVFX::SetParticleSystem(ParticleSystem* effect) {
  if (isPlaying) ForceStop();
  speedLinesParticle = effect;
  if (effect) effect->emitting = false;
}

void SlipstreamVFX::ForceStop() {
  isPlaying = false;
  if (!speedLinesParticle) return;
  speedLinesParticle->emitting = false;
  speedLinesParticle->Clear();
}

void SlipstreamVFX::CreatePlaceholderParticleSystem() {
  if (speedLinesParticle)
    return LogWarning("[SlipstreamVFX] Particle system already assigned. Remove it first to create placeholder.");
  const SceneObject* lines = Template::Load("vehicles/slipstream_lines");
  if (!lines) return;  // Load() has logged the error
  SetParticleSystem(CopyObject(lines, object)->Get<ParticleSystem>());
  Log("[SlipstreamVFX] Created FastEffect-style speed line particle system for slipstream.");
}
