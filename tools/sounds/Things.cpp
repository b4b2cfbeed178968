// Sounds of things that cars hit, and of the speed camera.
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A knock: the ring of the object, and the noise of the impact.
Track Knock(float tone, float ring, float noiseLife, uint32_t seed) {
  Track knock(0.7f);
  Noise noise;
  noise.state += seed;
  knock.Add(0, 0.6f, [&](float t) { return Tone(tone * (1 + 0.4f * Fade(t, 0.015f)), t) * Fade(t, ring); });
  knock.Add(0, 0.3f, [&](float t) { return 0.8f * noise() * Fade(t, noiseLife); });
  knock.Add(0.02f, 0.5f, [&](float t) { return 0.3f * Tone(tone * 2.7f, t) * Fade(t, ring * 0.5f); });
  return knock;
}

}  // namespace

void MakeThings(const Save& save) {
  const auto loud = [&](const char* name, Track track) {
    track.Normalise(0.6f);
    save(name, track.Take());
  };
  loud("things/hollow", Knock(210, 0.05f, 0.012f, 1));  // cones, barrels
  loud("things/wood", Knock(330, 0.035f, 0.03f, 2));    // crates, boards
  loud("things/metal", Knock(620, 0.16f, 0.02f, 3));    // fences, pipes
  loud("things/soft", Knock(95, 0.06f, 0.05f, 4));      // sacks

  Track shutter(0.5f);  // clicks twice, then winds the film
  Noise noise;
  for (const float click : {0.f, 0.07f})
    shutter.Add(click, 0.1f,
                [&](float t) { return noise() * Fade(t, 0.004f) + 0.5f * Tone(1900, t) * Fade(t, 0.008f); });
  shutter.Add(0.12f, 0.3f, [&](float t) {
    return 0.25f * (Tone(900 + 900 * t, t) + 0.6f * noise()) * Clamp01(t * 40) * Clamp01((0.3f - t) * 12);
  });
  loud("shutter", shutter);
}
