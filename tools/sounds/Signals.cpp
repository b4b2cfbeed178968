#include "tools/Table.h"
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A row of content/audio/bells.json, which explains the numbers.
struct Melody {
  float length = 0.5f;
  std::vector<vec4> notes;
};
FIELDS(Melody, length, notes)

// A glockenspiel: each note has two overtones that fade sooner.
Track Bells(const Melody& melody) {
  const float seconds = melody.length;
  Track track(seconds);
  for (const vec4& note : melody.notes) {
    const float at = note.x, frequency = note.y, life = note.z, volume = note.w;
    track.Add(at, seconds - at, [&](float t) {
      return volume * Clamp01(t * 400) * Clamp01((seconds - at - t) * 40) *
             (Tone(frequency, t) * Fade(t, life) + 0.35f * Tone(frequency * 2.76f, t) * Fade(t, life * 0.3f) +
              0.15f * Tone(frequency * 5.4f, t) * Fade(t, life * 0.12f));
    });
  }
  track.Normalise(0.6f);
  return track;
}

// A lid that springs open: a thump and a puff of air.
Track Lid() {
  Track track(0.4f);
  Noise noise;
  track.Add(0.02f, 0.3f, [&](float t) { return noise() * Clamp01(t * 60) * Fade(t, 0.06f); });
  track.BandPass(1800, 0.8f);
  track.Add(0, 0.35f, [](float t) { return 1.6f * Tone(150 - 260 * t, t) * Clamp01(t * 600) * Fade(t, 0.07f); });
  track.Normalise(0.7f);
  return track;
}

// Ice cubes that knock against each other, slower and slower.
Track Ice() {
  constexpr int knocks = 14;
  Track track(0.8f);
  Noise noise;
  for (int i = 0; i < knocks; ++i) {
    const float at = 0.55f * float(i * i) / (knocks * knocks), pitch = 3300 + 1300 * noise();
    track.Add(at, 0.08f, [&](float t) {
      return (1 - at) * Clamp01(t * 2000) * Fade(t, 0.014f) * (Tone(pitch, t) + 0.5f * Tone(pitch * 1.71f, t));
    });
  }
  track.Normalise(0.45f);
  return track;
}

}  // namespace

void MakeSignals(const Save& save, const std::filesystem::path& tables) {
  save("chests/lid", Lid().Take());
  save("chests/ice", Ice().Take());
  for (const auto& [name, melody] : ReadTable<OrderedMap<std::string, Melody>>(tables / "bells.json"))
    save(name, Bells(melody).Take());
}
