#pragma once
#include <cmath>
#include <functional>

#include "engine/assets/Recording.h"
#include "engine/base/Math.h"

// Sound being made: samples from −1 to 1 that may run over and come round again, so that a loop has no seam.
struct Track {
  static constexpr int rate = 44100;
  std::vector<float> samples;
  bool round = false;

  explicit Track(float seconds, bool round = false) : samples(size_t(seconds * rate)), round(round) {}
  float Seconds() const { return float(samples.size()) / rate; }

  // Adds f(seconds since `from`) for a while.
  void Add(float from, float seconds, const std::function<float(float)>& f);
  // Lets through what lies around a frequency; a wider band has a lower `sharpness`.
  void Band(float frequency, float sharpness);
  void Low(float frequency);
  void High(float frequency);
  void Drive(float gain);  // louder, and rounded where it is too loud
  void Loud(float peak);   // to this peak
  void Even(float power);  // to this mean power, with soft peaks
  engine::Recording Take() const;
};

// Random numbers that are the same in every build.
struct Noise {
  uint32_t state = 22222;
  float operator()() {
    state = state * 1664525u + 1013904223u;
    return float(int32_t(state)) / 2147483648.f;
  }
};

constexpr float turn = 6.2831853f;
inline float Tone(float frequency, float t) { return std::sin(turn * frequency * t); }
inline float Fade(float t, float life) { return std::exp(-t / life); }
