#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

constexpr float beat = 60 / 92.f;

float Pitch(int note) { return 440 * std::pow(2.f, float(note - 69) / 12); }  // 69 is the a of 440 hertz

// An evening drive: four chords, a soft bass, brushed drums and a line of plucked notes that never quite repeats.
struct Song {
  Track track{beat * 64, true};
  Noise noise;

  void Pad(float at, std::initializer_list<int> chord) {
    for (const int note : chord) {
      const float f = Pitch(note);
      track.Add(at, beat * 4.6f, [&](float t) {
        const float swell = Clamp01(t / 0.7f) * Clamp01((beat * 4.6f - t) / 0.9f);
        return 0.055f * swell *
               (Tone(f, t) + Tone(f * 1.004f, t) + 0.4f * Tone(f * 2.002f, t) + 0.15f * Tone(f * 3, t));
      });
    }
  }
  void Pluck(float at, int note, float volume) {
    const float f = Pitch(note);
    track.Add(at, 1.6f, [&](float t) {
      const float ring = 1.6f * Fade(t, 0.25f);  // one tone bends the other
      return volume * Clamp01(t * 300) * Fade(t, 0.42f) * std::sin(turn * f * t + ring * Tone(f * 2, t));
    });
  }
  void Bass(float at, int note, float length) {
    const float f = Pitch(note);
    track.Add(at, length, [&](float t) {
      return 0.26f * Clamp01(t * 90) * Clamp01((length - t) * 30) * (Tone(f, t) + 0.25f * Tone(2 * f, t)) *
             Fade(t, 1.1f);
    });
  }
  void Kick(float at) {
    track.Add(at, 0.3f,
              [](float t) { return 0.42f * std::sin(turn * (46 * t + 3.2f * (1 - Fade(t, 0.03f)))) * Fade(t, 0.10f); });
  }
  void Brush(float at, float volume, float life) {
    float before = 0;
    track.Add(at, 0.2f, [&](float t) {
      const float now = noise(), bright = now - before;
      before = now;
      return volume * bright * Fade(t, life);
    });
  }
};

}  // namespace

void MakeMusic(const Save& save) {
  Song song;
  struct Bar {
    std::initializer_list<int> chord;
    int bass;
  };
  const Bar bars[] = {
      {{57, 60, 64, 67, 71}, 45}, {{53, 57, 60, 64, 67}, 41}, {{55, 60, 64, 67, 74}, 48}, {{55, 59, 62, 66, 69}, 43}};
  const int scale[] = {69, 71, 72, 74, 76, 79, 81, 83};
  Noise luck;
  luck.state = 5;
  for (int bar = 0; bar < 16; ++bar) {
    const Bar& b = bars[bar % 4];
    const float at = float(bar) * 4 * beat;
    song.Pad(at, b.chord);
    song.Bass(at, b.bass, beat * 1.4f);
    song.Bass(at + beat * 2.5f, b.bass + (bar % 2 ? 12 : 7), beat * 1.2f);
    if (bar >= 4)
      for (const float k : {0.f, 2.5f}) song.Kick(at + k * beat);
    for (int eighth = 0; eighth < 8; ++eighth) {
      const float place = at + (float(eighth) + (eighth % 2 ? 0.12f : 0)) * beat / 2;
      if (bar >= 2) song.Brush(place, eighth % 2 ? 0.05f : 0.028f, 0.02f);
      if (bar >= 4 && eighth % 4 == 2) song.Brush(place, 0.12f, 0.06f);
      if (luck() > (bar % 4 == 3 ? -0.1f : 0.25f))
        song.Pluck(place, scale[size_t((luck() + 1) * 3.99f)], 0.07f + 0.04f * std::abs(luck()));
    }
  }
  song.track.Low(9000);
  song.track.Loud(0.6f);
  save("music/evening", song.track.Take());
}
