#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

float Pitch(int note) { return 440 * std::pow(2.f, float(note - 69) / 12); }  // 69 is the a of 440 hertz

// A piece of music that begins again without a seam: its instruments, and what they play into.
class Song {
 public:
  const float beat;  // seconds

  Song(float tempo, int bars)
      : beat(60 / tempo), left(beat * 4 * float(bars), true), right(beat * 4 * float(bars), true) {}

  void Pad(float at, std::initializer_list<int> chord, float volume) {
    float side = -0.7f;
    for (const int note : chord) {
      const float f = Pitch(note);
      Play(at, beat * 4.6f, side, [&](float t) {
        const float swell = Clamp01(t / 0.5f) * Clamp01((beat * 4.6f - t) / 0.9f);
        return volume * swell *
               (Tone(f, t) + Tone(f * 1.004f, t) + 0.4f * Tone(f * 2.002f, t) + 0.15f * Tone(f * 3, t));
      });
      side += 1.4f / float(chord.size() - 1);
    }
  }
  void Pluck(float at, int note, float volume, float side) {
    const float f = Pitch(note);
    Play(at, 1.6f, side, [&](float t) {
      const float ring = 1.6f * Fade(t, 0.25f);  // one tone bends the other
      return volume * Clamp01(t * 300) * Fade(t, 0.42f) * std::sin(turn * f * t + ring * Tone(f * 2, t));
    });
  }
  void SoftBass(float at, int note, float length) {
    const float f = Pitch(note);
    Play(at, length, 0, [&](float t) {
      return 0.26f * Clamp01(t * 90) * Clamp01((length - t) * 30) * (Tone(f, t) + 0.25f * Tone(2 * f, t)) *
             Fade(t, 1.1f);
    });
  }
  // A string of many overtones that grows dull while it sounds.
  void Saw(float at, int note, float length, float volume, float brightness, float side = 0) {
    const float f = Pitch(note);
    Play(at, length, side, [&](float t) {
      const float dull = 0.25f + 2.2f / (1 + brightness * Fade(t, 0.16f));
      float sum = 0;
      for (int n = 1; n <= 14 && f * float(n) < 9000; ++n)
        sum += Tone(f * float(n), t) / float(n) * std::exp(-float(n - 1) * 0.13f * dull);
      return volume * sum * Clamp01(t * 250) * Clamp01((length - t) * 60);
    });
  }
  void Lead(float at, int note, float length, float volume) {
    const float f = Pitch(note);
    for (const float echo : {0.f, 0.75f, 1.5f}) {  // in beats, from side to side
      const float loud = volume * (echo > 0 ? 0.30f / (echo * 1.2f) : 1);
      Play(at + echo * beat, length + 0.12f,
           echo > 1   ? -0.8f
           : echo > 0 ? 0.8f
                      : 0,
           [&](float t) {
             const float sway = f * t + 0.0035f * f * Clamp01((t - 0.2f) * 4) * Tone(5.2f, t) / 5.2f;
             const float hold = Clamp01(t * 60) * Clamp01((length + 0.12f - t) / 0.12f) * (0.7f + 0.3f * Fade(t, 0.3f));
             return loud * hold *
                    (std::sin(turn * sway) + 0.45f * std::sin(2 * turn * sway) +
                     0.25f * std::sin(3 * turn * sway + 0.4f));
           });
    }
  }
  void Kick(float at, float volume) {
    Play(at, 0.3f, 0,
         [&](float t) { return volume * std::sin(turn * (46 * t + 3.2f * (1 - Fade(t, 0.03f)))) * Fade(t, 0.10f); });
  }
  void Brush(float at, float volume, float life, float side = 0.2f) {
    float before = 0;
    Play(at, 0.3f, side, [&](float t) {
      const float now = noise(), bright = now - before;
      before = now;
      return volume * bright * Fade(t, life);
    });
  }
  void Clap(float at, float volume) {
    for (const float late : {0.f, 0.011f, 0.023f})
      Brush(at + late, volume * (late > 0.02f ? 1 : 0.5f), late > 0.02f ? 0.07f : 0.006f, -0.1f);
  }
  // Everything so far makes room for a beat that is still to come.
  void Pump(float depth) {
    for (Track* track : {&left, &right})
      for (size_t i = 0; i < track->samples.size(); ++i)
        track->samples[i] *= 1 - depth * Fade(std::fmod(float(i) / Track::rate, beat), 0.11f);
  }

  Recording Take(float peak) {
    float most = 1e-6f;
    for (Track* track : {&left, &right}) {
      track->Low(16000);
      track->Drive(1);
      for (const float x : track->samples) most = std::max(most, std::abs(x));
    }
    Recording both{2, Track::rate, {}};
    for (size_t i = 0; i < left.samples.size(); ++i)
      for (const Track* track : {&left, &right})
        both.samples.push_back(int16_t(std::lround(track->samples[i] * peak / most * 32767)));
    return both;
  }

  Noise noise;

 private:
  // `side` from −1, left, to 1.
  void Play(float at, float seconds, float side, const std::function<float(float)>& f) {
    std::vector<float> heard;
    left.Add(at, seconds, [&](float t) { return std::sqrt(0.5f - side * 0.5f) * heard.emplace_back(f(t)); });
    size_t i = 0;
    right.Add(at, seconds, [&](float) { return std::sqrt(0.5f + side * 0.5f) * heard[i++]; });
  }
  Track left, right;
};

struct Bar {
  std::initializer_list<int> chord;
  int bass;
};

// For the garage, an evening: four chords, a soft bass, brushed drums and plucked notes that never quite repeat.
Recording Evening() {
  Song song(92, 16);
  const float beat = song.beat;
  const Bar bars[] = {
      {{57, 60, 64, 67, 71}, 45}, {{53, 57, 60, 64, 67}, 41}, {{55, 60, 64, 67, 74}, 48}, {{55, 59, 62, 66, 69}, 43}};
  const int scale[] = {69, 71, 72, 74, 76, 79, 81, 83};
  Noise luck;
  luck.state = 5;
  for (int bar = 0; bar < 16; ++bar) {
    const Bar& b = bars[bar % 4];
    const float at = float(bar) * 4 * beat;
    song.Pad(at, b.chord, 0.055f);
    song.SoftBass(at, b.bass, beat * 1.4f);
    song.SoftBass(at + beat * 2.5f, b.bass + (bar % 2 ? 12 : 7), beat * 1.2f);
    if (bar >= 4)
      for (const float k : {0.f, 2.5f}) song.Kick(at + k * beat, 0.42f);
    for (int eighth = 0; eighth < 8; ++eighth) {
      const float place = at + (float(eighth) + (eighth % 2 ? 0.12f : 0)) * beat / 2;
      if (bar >= 2) song.Brush(place, eighth % 2 ? 0.10f : 0.055f, 0.02f);
      if (bar >= 4 && eighth % 4 == 2) song.Brush(place, 0.2f, 0.06f);
      if (luck() > (bar % 4 == 3 ? -0.1f : 0.25f))
        song.Pluck(place, scale[size_t((luck() + 1) * 3.99f)], 0.07f + 0.04f * std::abs(luck()), 0.6f * luck());
    }
  }
  return song.Take(0.6f);
}

// For the road: a bass that runs in eighths, a beat on every quarter, and a tune over the second half.
Recording Highway() {
  Song song(118, 32);
  const float beat = song.beat;
  const Bar bars[] = {{{57, 60, 64, 69}, 33}, {{53, 57, 60, 65}, 29}, {{55, 60, 64, 67}, 36}, {{55, 59, 62, 67}, 31}};
  struct Note {
    float at, length;
    int pitch;
  };
  const Note tune[] = {{0, 1.5f, 76}, {1.5f, 0.5f, 74}, {2, 1, 72},    {3, 1, 69},       {4, 2.5f, 72},
                       {7, 0.5f, 74}, {7.5f, 0.5f, 76}, {8, 1.5f, 79}, {9.5f, 0.5f, 76}, {10, 2, 74},
                       {12, 1, 74},   {13, 0.5f, 71},   {13.5f, 2, 67}};
  for (int bar = 0; bar < 32; ++bar) {
    const Bar& b = bars[bar % 4];
    const float at = float(bar) * 4 * beat;
    song.Pad(at, b.chord, bar < 8 ? 0.045f : 0.055f);
    for (int eighth = 0; eighth < 8; ++eighth)
      song.Saw(at + float(eighth) * beat / 2, b.bass + (eighth % 4 == 3 ? 12 : 0), beat * 0.44f, 0.17f,
               bar < 8 ? 2.5f : 5);
    const std::vector<int> chord(b.chord);
    for (int sixteenth = 0; sixteenth < 16; ++sixteenth) {
      const int step = (sixteenth * 3) % 8;
      const float loud = (bar / 8 == 2 ? 0.10f : 0.08f) * (sixteenth % 4 ? 0.75f : 1);
      song.Saw(at + float(sixteenth) * beat / 4, chord[size_t(step % 4)] + (step > 3 ? 24 : 12), beat * 0.2f, loud, 7,
               sixteenth % 2 ? 0.6f : -0.6f);
    }
  }
  song.Pump(0.55f);
  for (int bar = 0; bar < 32; ++bar) {
    const float at = float(bar) * 4 * beat;
    const bool rests = bar < 4 || (bar >= 16 && bar < 20);
    for (int quarter = 0; quarter < 4; ++quarter) {
      const float place = at + float(quarter) * beat;
      if (!rests) song.Kick(place, 0.55f);
      if (!rests && quarter % 2) song.Clap(place, 0.34f);
      song.Brush(place + beat / 2, 0.2f, 0.035f, 0.35f);
      if (!rests) {
        song.Brush(place + beat / 4, 0.09f, 0.012f, -0.35f);
        song.Brush(place + beat * 0.75f, 0.09f, 0.012f, -0.35f);
      }
    }
    if (bar % 8 == 7)
      for (int i = 0; i < 4; ++i) song.Clap(at + (3 + float(i) / 4) * beat, 0.16f + 0.06f * float(i));
    if (bar % 4 == 0 && (bar / 8 == 1 || bar / 8 == 3))
      for (const Note& note : tune) song.Lead(at + note.at * beat, note.pitch, note.length * beat, 0.12f);
  }
  return song.Take(0.7f);
}

}  // namespace

void MakeMusic(const Save& save) {
  save("music/evening", Evening());
  save("music/highway", Highway());
}
