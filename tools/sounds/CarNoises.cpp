#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

Track WhiteNoise(float seconds, bool isLoop, uint32_t seed) {
  Track track(seconds, isLoop);
  Noise noise;
  noise.state += seed;
  for (float& x : track.samples) x = noise();
  return track;
}

void Mix(Track& into, const Track& other, float volume) {
  for (size_t i = 0; i < std::min(into.samples.size(), other.samples.size()); ++i)
    into.samples[i] += volume * other.samples[i];
}

// Tyres that lose grip: noise in a few narrow bands, and a low scrubbing sound.
Track Squeal() {
  constexpr float seconds = 1.6f;
  Track squeal(seconds, true);
  const float tones[] = {640, 905, 1210, 1480}, loud[] = {1, 0.8f, 0.4f, 0.2f};
  for (int i = 0; i < 4; ++i) {
    Track band = WhiteNoise(seconds, true, uint32_t(i) * 77);
    band.BandPass(tones[i], 22);
    band.Normalise(1);
    Mix(squeal, band, loud[i]);
  }
  Track scrub = WhiteNoise(seconds, true, 9);
  scrub.LowPass(1800);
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
  for (int i = 0; i < 14; ++i) {  // falling debris
    const float from = 0.12f + 0.7f * std::abs(noise()), tone = 2200 + 3000 * std::abs(noise());
    crash.Add(from, 0.06f, [&](float t) { return 0.10f * (Tone(tone, t) + noise()) * Fade(t, 0.010f); });
  }
  crash.Drive(1.3f);
  return crash;
}

// A light bump: the dull thud of a bumper, with a rattle behind it.
Track Knock(int number) {
  Track knock(0.4f);
  Noise noise;
  noise.state += uint32_t(number) * 577;
  const float panel = 105 + 22 * float(number);
  knock.Add(0, 0.3f, [&](float t) {
    return 1.2f * Tone(panel * (1 + 0.35f * Fade(t, 0.015f)), t) * Fade(t, 0.045f) +
           0.5f * Tone(panel * 2.7f, t) * Fade(t, 0.022f) + 0.5f * noise() * Fade(t, 0.010f);
  });
  for (int i = 0; i < 4; ++i) {
    const float from = 0.035f + 0.035f * float(i) + 0.01f * std::abs(noise()), tone = 900 + 700 * std::abs(noise());
    knock.Add(from, 0.05f, [&](float t) { return 0.13f * (Tone(tone, t) + noise()) * Fade(t, 0.008f); });
  }
  knock.LowPass(3800);
  return knock;
}

// Two surfaces that rub along each other: filtered noise that comes in jerks. `jerkRate` is in Hz, `rumble` is the
// volume of the low part.
Track Scrape(float tone, float sharpness, float jerkRate, float rumble, uint32_t seed) {
  constexpr float seconds = 1.5f;
  Track scrape = WhiteNoise(seconds, true, seed);
  scrape.BandPass(tone, sharpness);
  scrape.Normalise(1);
  Track grit = WhiteNoise(seconds, true, seed + 5);
  grit.BandPass(tone * 2.3f, 1.5f);
  grit.Normalise(1);
  Mix(scrape, grit, 0.45f);
  Track jerk = WhiteNoise(seconds, true, seed + 11);
  jerk.LowPass(jerkRate);
  jerk.Normalise(1);
  for (size_t i = 0; i < scrape.samples.size(); ++i) scrape.samples[i] *= 0.45f + 0.9f * std::abs(jerk.samples[i]);
  Track body = WhiteNoise(seconds, true, seed + 17);
  body.LowPass(160);
  body.Normalise(1);
  Mix(scrape, body, rumble);
  scrape.Drive(1.4f);
  return scrape;
}

// Nitro that ignites in the exhaust: a deep thump, followed by a roar.
Track Ignition() {
  Track ignition(1);
  Noise noise;
  ignition.Add(0, 0.6f, [&](float t) { return 1.5f * Tone(48 + 60 * Fade(t, 0.035f), t) * Fade(t, 0.15f); });
  ignition.Add(0, 0.4f, [&](float t) {  // audible on small speakers
    return 1.1f * Tone(165 * (1 + 0.5f * Fade(t, 0.03f)), t) * Fade(t, 0.07f) + 0.8f * noise() * Fade(t, 0.012f);
  });
  Track roar = WhiteNoise(1, false, 71);
  roar.BandPass(420, 0.8f);
  roar.Normalise(1);
  for (size_t i = 0; i < roar.samples.size(); ++i) {
    const float t = float(i) / Track::rate;
    roar.samples[i] *= Clamp01(t * 25) * Fade(t, 0.22f);
  }
  Mix(ignition, roar, 1.4f);
  ignition.Drive(1.5f);
  return ignition;
}

// Two or three cracks from the exhaust.
Track Backfire(int number) {
  Track fire(0.5f);
  Noise noise;
  noise.state += uint32_t(number) * 313;
  for (int i = 0; i <= number; ++i) {
    const float from = 0.075f * float(i) + 0.02f * std::abs(noise()), loud = 1 - 0.25f * float(i);
    fire.Add(from, 0.2f, [&](float t) {
      return loud * (Tone(95 + 130 * Fade(t, 0.008f), t) * Fade(t, 0.035f) + 1.1f * noise() * Fade(t, 0.011f));
    });
  }
  fire.LowPass(5200);
  fire.Drive(1.6f);
  return fire;
}

// Two tones that are slightly out of tune, pressed twice.
Track Horn() {
  Track horn(0.85f);
  const auto blow = [&](float from, float seconds) {
    horn.Add(from, seconds, [=](float t) {
      const float loud = Clamp01(t * 60) * Clamp01((seconds - t) * 40);
      float reeds = 0;
      for (const float tone : {405.f, 512.f})
        for (int k = 1; k < 9; ++k) reeds += Tone(tone * float(k), t) / (1 + 0.35f * float(k * k));
      return loud * reeds;
    });
  };
  blow(0, 0.16f);
  blow(0.24f, 0.58f);
  horn.Drive(1.8f);
  horn.LowPass(3600);
  horn.Normalise(0.7f);
  return horn;
}

}  // namespace

void MakeCarNoises(const Save& save) {
  const auto loud = [&](const char* name, Track track, float peak) {
    track.Normalise(peak);
    save(name, track.Take());
  };
  loud("tyre_squeal", Squeal(), 0.7f);
  loud("horn", Horn(), 0.7f);

  Track grass = WhiteNoise(1.5f, true, 3);
  grass.LowPass(700);
  Noise bumps;
  for (int i = 0; i < 24; ++i) {
    const float strength = 0.05f * std::abs(bumps());
    grass.Add(1.5f * std::abs(bumps()), 0.09f, [&](float t) { return strength * Tone(60, t) * Fade(t, 0.03f); });
  }
  loud("tyre_grass", grass, 0.7f);

  Track wind = WhiteNoise(3, true, 5);
  wind.LowPass(420);
  wind.HighPass(90);
  loud("wind", wind, 0.7f);

  // These and the other numbered sounds are variants. The game uses those that VKX_Settings lists.
  for (int i = 1; i <= 3; ++i) {
    loud(fmt::format("crash_{}", i).c_str(), Crash(i), 0.65f);
    loud(fmt::format("knock_{}", i).c_str(), Knock(i), 0.65f);
  }
  loud("scrape_wall", Scrape(1500, 1.6f, 22, 0.35f, 41), 0.6f);
  loud("scrape_car", Scrape(620, 2.4f, 12, 0.6f, 61), 0.6f);

  for (int i = 1; i <= 2; ++i) {
    Track gear(0.22f);
    Noise noise;
    noise.state += uint32_t(i);
    gear.Add(0, 0.1f,
             [&](float t) { return noise() * Fade(t, 0.006f) + Tone(150 + 30.f * float(i), t) * Fade(t, 0.02f); });
    gear.Add(0.07f, 0.12f, [&](float t) { return 0.7f * (noise() * Fade(t, 0.008f) + Tone(95, t) * Fade(t, 0.03f)); });
    loud(fmt::format("gear_{}", i).c_str(), gear, 0.7f);

    Track blow = WhiteNoise(0.6f, false, uint32_t(i) * 13);
    for (size_t k = 0; k < blow.samples.size(); ++k) {
      const float t = float(k) / Track::rate;
      blow.samples[k] *= Clamp01(t * 60) * Fade(t, 0.18f) * (1 + 0.5f * Tone(24.f + 6.f * float(i), t));
    }
    blow.HighPass(700);
    loud(fmt::format("blow_off_{}", i).c_str(), blow, 0.8f);
  }

  loud("nitro_lit", Ignition(), 0.8f);
  for (int i = 1; i <= 2; ++i) loud(fmt::format("backfire_{}", i).c_str(), Backfire(i), 0.7f);

  // From here to "brake", all sounds are loops. For a steady tone, frequency × length must be a whole number, otherwise
  // it clicks at each repetition.
  Track nitro = WhiteNoise(1.2f, true, 21);
  nitro.BandPass(620, 0.7f);
  nitro.Add(0, 1.2f, [](float t) { return 0.12f * Tone(85, t); });
  nitro.Drive(2);
  loud("nitro", nitro, 0.7f);

  Track turbo(1, true);
  turbo.Add(0, 1, [](float t) { return Tone(2600, t) + 0.4f * Tone(3900, t) + 0.2f * Tone(5200, t); });
  loud("turbo", turbo, 0.5f);

  Track reverse(1, true);
  reverse.Add(0, 1, [](float t) { return Tone(540, t) + 0.5f * Tone(1080, t) + 0.3f * Tone(1620, t); });
  loud("reverse", reverse, 0.5f);

  Track brake = WhiteNoise(1, true, 31);
  brake.BandPass(2300, 12);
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
