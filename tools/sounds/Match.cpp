#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A short tone whose pitch glides from one frequency to another.
void AddGlide(Track& track, float at, float seconds, float from, float to, float volume, float overtones = 0.2f) {
  float phase = 0;
  track.Add(at, seconds, [&](float t) {
    phase += (from + (to - from) * t / seconds) / Track::rate;
    const float hold = Clamp01(t * 200) * Clamp01((seconds - t) * 40);
    return volume * hold * (std::sin(twoPi * phase) + overtones * std::sin(3 * twoPi * phase));
  });
}

// A sad muted horn: the mute opens and closes with each note, the pitch falls, and the vibrato grows towards the end.
void AddSadHorn(Track& track, float at, float seconds, float from, float to) {
  float phase = 0;
  track.Add(at, seconds, [&](float t) {
    const float progress = t / seconds;
    const float vibrato = 1 + 0.012f * progress * Tone(5.5f, t);
    phase += (from + (to - from) * progress * progress) * vibrato / Track::rate;
    const float open = 0.25f + 0.5f * std::sin(twoPi / 2 * std::min(1.f, progress * 1.3f));
    float sum = 0, strength = 1;
    for (int n = 1; n < 9; ++n, strength *= open) sum += strength * std::sin(twoPi * phase * float(n));
    return sum * Clamp01(t * 45) * Clamp01((seconds - t) * 14) * (1 - 0.45f * progress);
  });
}

// Two brass notes at once, as from a toy horn.
void AddBeep(Track& track, float at, float seconds, float tone) {
  for (const float f : {tone, tone * 1.26f})
    track.Add(at, seconds, [=](float t) {
      float sum = 0;
      for (int n = 1; n < 8; ++n) sum += Tone(f * float(n), t) / float(n + 1);
      return 0.5f * sum * Clamp01(t * 120) * Clamp01((seconds - t) * 60) * (1 - 0.4f * t / seconds);
    });
}

Track TruckHorn() {
  Track track(0.34f);
  AddBeep(track, 0, 0.11f, 523);
  AddBeep(track, 0.15f, 0.17f, 523);
  track.LowPass(4200);
  return track;
}

// For the showdown on the last street.
Track DrumRoll() {
  constexpr float seconds = 1.6f, beatsPerSecond = 23;
  Track track(seconds + 0.2f);
  Noise noise;
  track.Add(0, seconds, [&](float t) {
    const float beat = std::fmod(t * beatsPerSecond, 1.f) / beatsPerSecond;
    return (0.25f + 0.75f * t / seconds) * (0.6f * noise() + Tone(170, t)) * Fade(beat, 0.02f) *
           Clamp01((seconds - t) * 30);
  });
  track.LowPass(3000);
  return track;
}

// A small engine that accelerates and brakes.
Track RollIn() {
  Track track(0.55f);
  Noise noise;
  track.Add(0, 0.42f, [&](float t) {
    const float beat = std::fmod(t * (26 + 40 * t), 1.f);
    return (0.5f * noise() + Tone(92 + 60 * t, t)) * Fade(beat, 0.25f) * Clamp01(t * 30) * Clamp01((0.42f - t) * 12);
  });
  track.LowPass(1600);
  AddGlide(track, 0.34f, 0.14f, 1250, 980, 0.18f);
  return track;
}

// A thud, as if two heavy signs landed at once.
Track Stamp() {
  Track track(0.3f);
  Noise noise;
  track.Add(0, 0.28f, [&](float t) {
    return (Tone(196 - 220 * t, t) + 0.5f * Tone(392, t)) * Fade(t, 0.05f) * Clamp01(t * 900) +
           noise() * Fade(t, 0.008f);
  });
  track.LowPass(3200);
  return track;
}

Track Applause(float seconds, int claps, uint32_t seed) {
  Track track(seconds);
  Noise noise, random;
  random.state = seed;
  for (int i = 0; i < claps; ++i) {
    const float at = (random() * 0.5f + 0.5f) * (seconds - 0.1f) * (0.35f + 0.65f * float(i) / float(claps));
    const float loud = 0.4f + 0.3f * random();
    track.Add(at, 0.05f, [&, loud](float t) { return loud * noise() * Fade(t, 0.009f); });
  }
  track.BandPass(1500, 0.8f);
  return track;
}

Track Wood() {
  Track track(0.12f);
  track.Add(0, 0.12f,
            [](float t) { return (Tone(880, t) + 0.5f * Tone(1420, t)) * Fade(t, 0.018f) * Clamp01(t * 900); });
  return track;
}

Track Heart() {
  Track track(0.18f);
  track.Add(0, 0.16f, [](float t) { return Tone(78 - 130 * t, t) * Fade(t, 0.05f) * Clamp01(t * 400); });
  return track;
}

// One truck runs into another: a thump, and the clank of tin.
Track Hit() {
  Track track(0.5f);
  Noise noise;
  track.Add(0, 0.4f, [&](float t) { return 1.2f * Tone(130 - 160 * t, t) * Fade(t, 0.09f) * Clamp01(t * 900); });
  track.Add(0, 0.3f, [&](float t) {
    return (0.7f * noise() + 0.3f * Tone(610, t) + 0.2f * Tone(947, t)) * Fade(t, 0.035f) * Clamp01(t * 900);
  });
  track.LowPass(3600);
  return track;
}

struct BandNote {
  float at;      // seconds
  float length;  // seconds
  float tone;    // Hz
};

// A small brass band, with applause behind it.
Track Band(float seconds, std::initializer_list<BandNote> notes, int claps) {
  Track track = Applause(seconds, claps, 9);
  track.Normalise(0.35f);
  for (const BandNote& note : notes) AddBeep(track, note.at, note.length, note.tone);
  track.LowPass(5200);
  return track;
}

}  // namespace

void MakeMatch(const Save& save) {
  const auto keep = [&](const char* name, Track track, float peak) {
    track.Normalise(peak);
    save(std::string("match/") + name, track.Take());
  };
  keep("horn", TruckHorn(), 0.5f);
  keep("roll_in", RollIn(), 0.5f);
  keep("stamp", Stamp(), 0.5f);
  keep("applause", Applause(0.7f, 46, 3), 0.55f);
  keep("tick", Wood(), 0.5f);
  keep("drums", DrumRoll(), 0.45f);
  keep("heart", Heart(), 0.6f);
  keep("hit", Hit(), 0.6f);

  Track hop(0.2f);
  AddGlide(hop, 0, 0.17f, 420, 940, 1);
  for (size_t i = 0; i < hop.samples.size(); ++i) hop.samples[i] *= Fade(float(i) / Track::rate, 0.07f);
  keep("hop", hop, 0.35f);
  Track ready(0.16f);
  AddGlide(ready, 0, 0.06f, 520, 700, 1);
  AddGlide(ready, 0.07f, 0.07f, 700, 880, 1);
  keep("ready", ready, 0.3f);
  Track taste(0.9f);
  // Each tone is three semitones higher than the last.
  for (int i = 0; i < 5; ++i)
    AddGlide(taste, 0.08f * float(i), 0.4f, 784 * std::pow(1.1892f, float(i)), 790 * std::pow(1.1892f, float(i)), 0.6f,
             0.05f);
  keep("taste", taste, 0.35f);

  keep("street_won", Band(0.7f, {{0, 0.1f, 523}, {0.11f, 0.1f, 659}, {0.22f, 0.34f, 784}}, 20), 0.5f);
  Track sigh(0.7f);
  AddSadHorn(sigh, 0, 0.25f, 392, 380);
  AddSadHorn(sigh, 0.27f, 0.42f, 330, 277);
  keep("street_lost", sigh, 0.4f);
  keep("won",
       Band(2.2f,
            {{0, 0.12f, 523},
             {0.16f, 0.12f, 523},
             {0.32f, 0.12f, 523},
             {0.48f, 0.3f, 659},
             {0.8f, 0.14f, 587},
             {0.98f, 0.14f, 659},
             {1.16f, 0.9f, 784}},
            160),
       0.6f);
  Track lost(1.5f);
  AddSadHorn(lost, 0, 0.3f, 440, 428);
  AddSadHorn(lost, 0.33f, 0.3f, 392, 381);
  AddSadHorn(lost, 0.66f, 0.82f, 349, 262);
  keep("lost", lost, 0.5f);
}
