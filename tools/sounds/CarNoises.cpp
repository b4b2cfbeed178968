#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

Track Hiss(float seconds, bool round, uint32_t seed) {
  Track track(seconds, round);
  Noise noise;
  noise.state += seed;
  for (float& x : track.samples) x = noise();
  return track;
}

void Mix(Track& into, const Track& other, float volume) {
  for (size_t i = 0; i < std::min(into.samples.size(), other.samples.size()); ++i)
    into.samples[i] += volume * other.samples[i];
}

// Rubber that sticks and slips: a few close tones, each as wide as noise makes it.
Track Squeal() {
  Track squeal(1.6f, true);
  const float tones[] = {640, 905, 1210, 1480}, loud[] = {1, 0.8f, 0.4f, 0.2f};
  for (int i = 0; i < 4; ++i) {
    Track band = Hiss(1.6f, true, uint32_t(i) * 77);
    band.Band(tones[i], 22);
    band.Loud(1);
    Mix(squeal, band, loud[i]);
  }
  Track scrub = Hiss(1.6f, true, 9);
  scrub.Low(1800);
  Mix(squeal, scrub, 0.5f);
  return squeal;
}

Track Crash(int number) {
  Track crash(1.1f);
  Noise noise;
  noise.state += uint32_t(number) * 991;
  const float body = 70 + 14 * float(number);
  crash.Add(0, 0.5f, [&](float t) { return 1.4f * Tone(body * (1 + 0.6f * Fade(t, 0.02f)), t) * Fade(t, 0.09f); });
  crash.Add(0, 0.4f, [&](float t) { return noise() * Fade(t, 0.045f); });
  for (int i = 0; i < 9; ++i) {  // metal
    const float tone = 380 + 2600 * std::abs(noise()), from = 0.05f * std::abs(noise());
    crash.Add(from, 0.6f, [&](float t) { return 0.16f * Tone(tone, t) * Fade(t, 0.05f + 0.09f * float(i % 3)); });
  }
  for (int i = 0; i < 14; ++i) {  // pieces that fall
    const float from = 0.12f + 0.7f * std::abs(noise()), tone = 2200 + 3000 * std::abs(noise());
    crash.Add(from, 0.06f, [&](float t) { return 0.10f * (Tone(tone, t) + noise()) * Fade(t, 0.010f); });
  }
  crash.Drive(1.3f);
  return crash;
}

}  // namespace

void MakeCarNoises(const Save& save) {
  const auto loud = [&](const char* name, Track track, float peak) {
    track.Loud(peak);
    save(name, track.Take());
  };
  loud("tyre_squeal", Squeal(), 0.7f);

  Track grass = Hiss(1.5f, true, 3);
  grass.Low(700);
  Noise bumps;
  for (int i = 0; i < 24; ++i) {
    const float strength = 0.05f * std::abs(bumps());
    grass.Add(1.5f * std::abs(bumps()), 0.09f, [&](float t) { return strength * Tone(60, t) * Fade(t, 0.03f); });
  }
  loud("tyre_grass", grass, 0.7f);

  Track wind = Hiss(3, true, 5);
  wind.Low(420);
  wind.High(90);
  loud("wind", wind, 0.7f);

  for (int i = 1; i <= 3; ++i) loud(fmt::format("crash_{}", i).c_str(), Crash(i), 0.65f);

  for (int i = 1; i <= 2; ++i) {
    Track gear(0.22f);
    Noise noise;
    noise.state += uint32_t(i);
    gear.Add(0, 0.1f,
             [&](float t) { return noise() * Fade(t, 0.006f) + Tone(150 + 30.f * float(i), t) * Fade(t, 0.02f); });
    gear.Add(0.07f, 0.12f, [&](float t) { return 0.7f * (noise() * Fade(t, 0.008f) + Tone(95, t) * Fade(t, 0.03f)); });
    loud(fmt::format("gear_{}", i).c_str(), gear, 0.7f);

    Track blow = Hiss(0.6f, false, uint32_t(i) * 13);
    for (size_t k = 0; k < blow.samples.size(); ++k) {
      const float t = float(k) / Track::rate;
      blow.samples[k] *= Clamp01(t * 60) * Fade(t, 0.13f) * (1 + 0.5f * Tone(24.f + 6.f * float(i), t));
    }
    blow.High(900);
    loud(fmt::format("blow_off_{}", i).c_str(), blow, 0.6f);
  }

  Track nitro = Hiss(1.2f, true, 21);
  nitro.Band(620, 0.7f);
  for (size_t k = 0; k < nitro.samples.size(); ++k) nitro.samples[k] += 0.12f * Tone(85, float(k) / Track::rate);
  nitro.Drive(2);
  loud("nitro", nitro, 0.7f);

  Track turbo(1, true);
  turbo.Add(0, 1, [](float t) { return Tone(2600, t) + 0.4f * Tone(3900, t) + 0.2f * Tone(5200, t); });
  loud("turbo", turbo, 0.5f);

  Track reverse(1, true);
  reverse.Add(0, 1, [](float t) { return Tone(540, t) + 0.5f * Tone(1080, t) + 0.3f * Tone(1620, t); });
  loud("reverse", reverse, 0.5f);

  Track brake = Hiss(1, true, 31);
  brake.Band(2300, 12);
  loud("brake", brake, 0.5f);

  Track start(1);
  Noise noise;
  for (int i = 0; i < 7; ++i)
    start.Add(float(i) * 0.085f, 0.08f, [&](float t) {
      return 0.6f * Tone(110 + 6.f * float(i), t) * Fade(t, 0.03f) + 0.25f * noise() * Fade(t, 0.015f);
    });
  start.Add(0.6f, 0.4f, [&](float t) {
    return (Tone(88, t) + 0.6f * Tone(176, t) + 0.4f * noise()) * Clamp01(t * 30) * Fade(t, 0.16f);
  });
  loud("engine_start", start, 0.8f);
}
