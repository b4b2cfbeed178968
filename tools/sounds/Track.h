#pragma once
#include <cmath>
#include <functional>

#include "engine/assets/Recording.h"
#include "engine/base/Math.h"

// A sound that is being synthesised, as samples from −1 to 1. In a loop (`isLoop`), whatever is added beyond the end
// continues at the start, so that there is no seam.
struct Track {
  static constexpr int rate = 44100;
  std::vector<float> samples;
  bool isLoop = false;

  explicit Track(float seconds, bool isLoop = false) : samples(size_t(seconds * rate)), isLoop(isLoop) {}
  float Seconds() const { return float(samples.size()) / rate; }

  // Adds f(t) for a while, where t is the time in seconds since `from`.
  void Add(float from, float seconds, const std::function<float(float)>& f);
  // Band-pass filter around a frequency. The lower the `sharpness`, the wider the band.
  void BandPass(float frequency, float sharpness);
  void LowPass(float frequency);
  void HighPass(float frequency);
  void Drive(float gain);         // amplifies, with soft clipping
  void Normalise(float peak);     // scales to this peak
  void SetLoudness(float power);  // scales to this loudness, with soft clipping
  engine::Recording Take() const;
};

// Pseudo-random numbers from −1 to 1, the same in every build.
struct Noise {
  uint32_t state = 22222;
  float operator()() {
    state = state * 1664525u + 1013904223u;
    return float(int32_t(state)) / 2147483648.f;
  }
};

constexpr float twoPi = 6.2831853f;
inline float Tone(float frequency, float t) { return std::sin(twoPi * frequency * t); }
// Falls from 1 to about a third in `life` seconds, and on towards 0.
inline float Fade(float t, float life) { return std::exp(-t / life); }
