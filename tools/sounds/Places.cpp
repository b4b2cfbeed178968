// Background sounds: seamless loops that play underneath the engines.
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

constexpr float loopSeconds = 14;

// Adds noise around a frequency. `level` returns its volume at a time in seconds.
void AddNoise(Track& bed, uint32_t seed, float frequency, float sharpness, const std::function<float(float)>& level) {
  Track noise(bed.Seconds(), true);
  Noise random;
  random.state += seed * 7919;
  for (float& x : noise.samples) x = random();
  noise.BandPass(frequency, sharpness);
  noise.Normalise(1);
  for (size_t i = 0; i < bed.samples.size(); ++i) bed.samples[i] += noise.samples[i] * level(float(i) / Track::rate);
}

// Rises and falls `times` times in each loop.
float Swell(float t, int times, float shift) {
  return 0.5f + 0.5f * std::sin(twoPi * (float(times) * t / loopSeconds + shift));
}

// A car that passes a few streets away.
void AddPassing(Track& bed, uint32_t seed, float at, float volume) {
  AddNoise(bed, seed, 320 + 60 * float(seed % 4), 0.9f, [=](float t) {
    float secondsAway = std::abs(t - at);
    secondsAway = std::min(secondsAway, loopSeconds - secondsAway);  // it may cross the seam of the loop
    return volume * std::exp(-secondsAway * secondsAway / 1.1f);
  });
}

void AddHorn(Track& bed, float at, float tone, float seconds, float volume) {
  bed.Add(at, seconds, [=](float t) {
    return volume * Clamp01(t * 30) * Clamp01((seconds - t) * 18) *
           (Tone(tone, t) + 0.8f * Tone(tone * 1.26f, t) + 0.25f * Tone(tone * 2, t));
  });
}

// Three short falling chirps, like those of a sparrow.
void AddBird(Track& bed, float at, float tone, float volume) {
  for (int i = 0; i < 3; ++i)
    bed.Add(at + 0.13f * float(i), 0.09f, [=](float t) {
      return volume * Clamp01(t * 120) * Clamp01((0.09f - t) * 60) * std::sin(twoPi * (tone * t - 9000 * t * t));
    });
}

Track StreetByDay() {
  Track bed(loopSeconds, true);
  AddNoise(bed, 1, 95, 0.6f, [](float t) { return 0.55f + 0.12f * Swell(t, 2, 0); });
  AddNoise(bed, 2, 520, 0.5f, [](float t) { return 0.13f + 0.05f * Swell(t, 3, 0.3f); });
  const float passing[] = {1.5f, 4.4f, 6.1f, 9.3f, 12.2f};
  for (uint32_t i = 0; i < std::size(passing); ++i) AddPassing(bed, 10 + i, passing[i], i % 2 ? 0.22f : 0.34f);
  AddHorn(bed, 3.2f, 392, 0.16f, 0.022f);
  AddHorn(bed, 3.45f, 392, 0.3f, 0.022f);
  AddHorn(bed, 10.6f, 466, 0.4f, 0.016f);
  for (const float at : {0.6f, 5.2f, 5.9f, 8.1f, 11.4f}) AddBird(bed, at, 4300 + 170 * at, 0.035f);
  return bed;
}

// Less traffic, crickets in the parks, and a club a few blocks away.
Track StreetByNight() {
  Track bed(loopSeconds, true);
  AddNoise(bed, 3, 75, 0.6f, [](float t) { return 0.42f + 0.1f * Swell(t, 1, 0.2f); });
  AddPassing(bed, 21, 3.5f, 0.24f);
  AddPassing(bed, 22, 10.2f, 0.3f);
  constexpr int beats = int(2 * loopSeconds);  // two per second
  for (int i = 0; i < beats; ++i)
    bed.Add(loopSeconds * float(i) / beats, 0.3f,
            [](float t) { return 0.34f * Tone(54 + 26 * Fade(t, 0.03f), t) * Clamp01(t * 200) * Fade(t, 0.07f); });
  for (int i = 0; i < 20; ++i)  // a chirp is four pulses
    for (int pulse = 0; pulse < 4; ++pulse)
      bed.Add(loopSeconds * float(i) / 20 + 0.045f * float(pulse), 0.03f, [=](float t) {
        return 0.030f * (i % 5 == 4 ? 0.3f : 1) * std::sin(twoPi * 0.5f * t / 0.03f) * Tone(i % 2 ? 4150 : 4380, t);
      });
  return bed;
}

// Each wave rises, breaks and runs out.
Track Surf() {
  Track bed(loopSeconds, true);
  const auto wave = [](float t, float at) {
    float since = t - at;
    while (since < 0) since += loopSeconds;  // the wave began in the previous repetition
    return since < 1.6f ? since / 1.6f : std::exp(-(since - 1.6f) / 1.5f);
  };
  const float waves[] = {0, 4.2f, 9.4f};
  const auto allWaves = [=](float t, float delay) {
    float sum = 0;
    for (const float at : waves) sum += wave(t, at + delay);
    return sum;
  };
  AddNoise(bed, 5, 140, 0.5f, [=](float t) { return 0.2f + 0.5f * allWaves(t, 0); });
  AddNoise(bed, 6, 900, 0.4f, [=](float t) { return 0.06f + 0.5f * allWaves(t, 0.3f); });
  AddNoise(bed, 7, 3800, 0.5f, [=](float t) { return 0.03f + 0.16f * allWaves(t, 1.1f); });
  return bed;
}

// Many voices, clapping, and somebody who whistles.
Track Crowd() {
  Track bed(loopSeconds, true);
  Noise random;
  for (uint32_t i = 0; i < 18; ++i) {
    const float pitch = 360 + 900 * std::abs(random()), shift = std::abs(random());
    const int syllables = 22 + int(20 * std::abs(random()));
    AddNoise(bed, 40 + i, pitch, 5, [=](float t) {
      const float mouth = Swell(t, syllables, shift);
      return 0.12f * mouth * mouth * (0.4f + 0.6f * Swell(t, 2 + int(i % 3), shift));
    });
  }
  for (int i = 0; i < 420; ++i) {
    const float at = loopSeconds * std::abs(random()), loud = 0.12f * std::abs(random());
    bed.Add(at, 0.02f, [&](float t) { return loud * random() * Fade(t, 0.004f); });
  }
  for (const float at : {2.3f, 7.8f, 8.6f})
    bed.Add(at, 0.5f, [](float t) {
      return 0.05f * Clamp01(t * 20) * Clamp01((0.5f - t) * 12) * std::sin(twoPi * (1900 * t + 900 * t * t));
    });
  return bed;
}

}  // namespace

void MakePlaces(const Save& save) {
  const auto bed = [&](const char* name, Track track) {
    track.SetLoudness(0.12f);
    save(name, track.Take());
  };
  bed("places/street_day", StreetByDay());
  bed("places/street_night", StreetByNight());
  bed("places/surf", Surf());
  bed("places/crowd", Crowd());
}
