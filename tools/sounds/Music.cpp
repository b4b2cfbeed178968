#include <utility>

#include "engine/base/Parallel.h"
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A steady sine wave. Each sample is computed from the two before it.
class SineWave {
 public:
  explicit SineWave(float frequency)
      : twice(2 * std::cos(double(twoPi * frequency) / Track::rate)),
        next(0),
        before(-std::sin(double(twoPi * frequency) / Track::rate)) {}
  float operator()() {
    const double now = next;
    next = twice * now - std::exchange(before, now);
    return float(now);
  }

 private:
  double twice, next, before;
};

// A piece of music that loops without a seam. Most functions add notes of one instrument. Times and lengths are in
// seconds. `side` is −1 for the left speaker and 1 for the right one.
class Song {
 public:
  const float beat;  // seconds
  int shift = 0;     // semitones by which everything is transposed up

  Song(float tempo, int bars)
      : beat(60 / tempo), left(beat * 4 * float(bars), true), right(beat * 4 * float(bars), true) {}

  void Pad(float at, const std::vector<int>& chord, float volume) {
    float side = -0.7f;
    for (const int note : chord) {
      const float f = Pitch(note);
      SineWave ground(f), beating(f * 1.004f), octave(f * 2.002f), twelfth(f * 3);
      Play(at, beat * 4.6f, side, [&](float t) {
        const float swell = Clamp01(t / 0.5f) * Clamp01((beat * 4.6f - t) / 0.9f);
        return volume * swell * (ground() + beating() + 0.4f * octave() + 0.15f * twelfth());
      });
      side += 1.4f / float(chord.size() - 1);
    }
  }
  void Pluck(float at, int note, float volume, float side) {
    const float f = Pitch(note);
    Play(at, 1.6f, side, [&](float t) {
      const float modulation = 1.6f * Fade(t, 0.25f);  // depth of the frequency modulation
      return volume * Clamp01(t * 300) * Fade(t, 0.42f) * std::sin(twoPi * f * t + modulation * Tone(f * 2, t));
    });
  }
  void SoftBass(float at, int note, float length) {
    const float f = Pitch(note);
    Play(at, length, 0, [&](float t) {
      return 0.26f * Clamp01(t * 90) * Clamp01((length - t) * 30) * (Tone(f, t) + 0.25f * Tone(2 * f, t)) *
             Fade(t, 1.1f);
    });
  }
  // A synth string with many overtones, which gets duller while it sounds.
  void Saw(float at, int note, float length, float volume, float brightness, float side = 0) {
    const float f = Pitch(note);
    Play(at, length, side, [&](float t) {
      const float dull = 0.25f + 2.2f / (1 + brightness * Fade(t, 0.16f)), rolloff = std::exp(-0.13f * dull);
      const float angle = twoPi * f * t, twice = 2 * std::cos(angle);
      float sum = 0, level = 1, before = 0, tone = std::sin(angle);
      for (int n = 1; n <= 14 && f * float(n) < 9000; ++n) {
        sum += tone / float(n) * level;
        level *= rolloff;
        before = std::exchange(tone, twice * tone - before);  // now sin((n + 1) * angle)
      }
      return volume * sum * Clamp01(t * 250) * Clamp01((length - t) * 60);
    });
  }
  void Lead(float at, int note, float length, float volume) {
    const float f = Pitch(note);
    for (const float echo : {0.f, 0.75f, 1.5f}) {  // in beats; the echoes come from the right, then from the left
      const float loud = volume * (echo > 0 ? 0.30f / (echo * 1.2f) : 1);
      Play(at + echo * beat, length + 0.12f,
           echo > 1   ? -0.8f
           : echo > 0 ? 0.8f
                      : 0,
           [&](float t) {
             const float phase = f * t + 0.0035f * f * Clamp01((t - 0.2f) * 4) * Tone(5.2f, t) / 5.2f;
             const float hold = Clamp01(t * 60) * Clamp01((length + 0.12f - t) / 0.12f) * (0.7f + 0.3f * Fade(t, 0.3f));
             return loud * hold *
                    (std::sin(twoPi * phase) + 0.45f * std::sin(2 * twoPi * phase) +
                     0.25f * std::sin(3 * twoPi * phase + 0.4f));
           });
    }
  }
  void Kick(float at, float volume) {
    Play(at, 0.3f, 0,
         [&](float t) { return volume * std::sin(twoPi * (46 * t + 3.2f * (1 - Fade(t, 0.03f)))) * Fade(t, 0.10f); });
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
    for (const float offset : {0.f, 0.011f, 0.023f})
      Brush(at + offset, volume * (offset > 0.02f ? 1 : 0.5f), offset > 0.02f ? 0.07f : 0.006f, -0.1f);
  }
  // Lowers everything added so far on each beat, to make room for drums that are added later.
  void Pump(float depth) {
    for (Track* track : {&left, &right})
      for (size_t i = 0; i < track->samples.size(); ++i)
        track->samples[i] *= 1 - depth * Fade(std::fmod(float(i) / Track::rate, beat), 0.11f);
  }

  // `halfRate` leaves out the highest tones and halves the memory. Nobody misses them over running engines.
  Recording Take(float peak, bool halfRate = false) {
    float most = 1e-6f;
    for (Track* track : {&left, &right}) {
      for (int i = 0; i < (halfRate ? 4 : 1); ++i) track->LowPass(halfRate ? 10000 : 16000);
      track->Drive(1);
      for (const float x : track->samples) most = std::max(most, std::abs(x));
    }
    const size_t step = halfRate ? 2 : 1;
    Recording both{2, Track::rate / int(step), {}};
    for (size_t i = 0; i < left.samples.size(); i += step)
      for (const Track* track : {&left, &right})
        both.samples.push_back(int16_t(std::lround(track->samples[i] * peak / most * 32767)));
    return both;
  }

 private:
  // Note 69 is the A at 440 Hz.
  float Pitch(int note) const { return 440 * std::pow(2.f, float(note + shift - 69) / 12); }
  void Play(float at, float seconds, float side, const std::function<float(float)>& f) {
    std::vector<float> mono;
    mono.reserve(size_t(seconds * Track::rate));
    left.Add(at, seconds, [&](float t) { return std::sqrt(0.5f - side * 0.5f) * mono.emplace_back(f(t)); });
    size_t i = 0;
    right.Add(at, seconds, [&](float) { return std::sqrt(0.5f + side * 0.5f) * mono[i++]; });
  }
  Noise noise;
  Track left, right;
};

// Notes are numbered in semitones, and 60 is middle C. A chord has at least two notes.
struct Bar {
  std::vector<int> chord;
  int bass;
};

// Relaxed music for the menus: four chords, a soft bass, brushed drums and plucked notes that never quite repeat.
// `shift` transposes it up, in semitones.
Recording Evening(int barCount, float tempo, int shift) {
  Song song(tempo, barCount);
  song.shift = shift;
  const float beat = song.beat;
  const Bar bars[] = {
      {{57, 60, 64, 67, 71}, 45}, {{53, 57, 60, 64, 67}, 41}, {{55, 60, 64, 67, 74}, 48}, {{55, 59, 62, 66, 69}, 43}};
  const int scale[] = {69, 71, 72, 74, 76, 79, 81, 83};
  Noise random;
  random.state = uint32_t(5 + shift);
  for (int bar = 0; bar < barCount; ++bar) {
    const Bar& b = bars[bar % 4];
    const float at = float(bar) * 4 * beat;
    song.Pad(at, b.chord, 0.055f);
    song.SoftBass(at, b.bass, beat * 1.4f);
    song.SoftBass(at + beat * 2.5f, b.bass + (bar % 2 ? 12 : 7), beat * 1.2f);
    if (bar >= 4)
      for (const float k : {0.f, 2.5f}) song.Kick(at + k * beat, 0.42f);
    for (int eighth = 0; eighth < 8; ++eighth) {
      const float onset = at + (float(eighth) + (eighth % 2 ? 0.12f : 0)) * beat / 2;
      if (bar >= 2) song.Brush(onset, eighth % 2 ? 0.10f : 0.055f, 0.02f);
      if (bar >= 4 && eighth % 4 == 2) song.Brush(onset, 0.2f, 0.06f);
      if (random() <= (bar % 4 == 3 ? -0.1f : 0.25f)) continue;
      constexpr float nearlyHalf = 0.49875f;  // random() returns −1 to 1, and 1 must give the last note
      const int note = scale[size_t((random() + 1) * nearlyHalf * float(std::size(scale)))];
      const float volume = 0.07f + 0.04f * std::abs(random()), side = 0.6f * random();
      song.Pluck(onset, note, volume, side);
    }
  }
  return song.Take(0.6f);
}

struct TuneNote {
  float at, length;  // beats
  int pitch;
};

// Driving music: a bass in eighth notes, a steady beat, and a tune that comes and goes.
struct Road {
  float tempo;
  int bars;
  std::vector<Bar> verse, chorus;  // four bars each; they alternate every eight bars
  std::vector<TuneNote> tune;      // over the chorus, repeated every four bars
  float bass = 0.17f;              // volume
  float brightness = 5;            // of the bass: how strong its overtones are
  float strings = 0.08f;           // volume
  float pads = 0.055f;             // volume
  int kickEvery = 1;               // quarter notes from one kick to the next
  bool offBeats = false;           // the bass only plays between the quarter notes
};

Recording Drive(const Road& piece) {
  Song song(piece.tempo, piece.bars);
  const float beat = song.beat;
  const auto chorus = [](int bar) { return bar / 8 % 2 == 1; };
  for (int bar = 0; bar < piece.bars; ++bar) {
    const Bar& b = (chorus(bar) ? piece.chorus : piece.verse)[bar % 4];
    const float at = float(bar) * 4 * beat;
    const bool isIntro = bar < 8;
    song.Pad(at, b.chord, isIntro ? piece.pads * 0.8f : piece.pads);
    for (int eighth = 0; eighth < 8; ++eighth)
      if (!piece.offBeats || eighth % 2)
        song.Saw(at + float(eighth) * beat / 2, b.bass + (eighth % 4 == 3 ? 12 : 0), beat * 0.44f, piece.bass,
                 isIntro ? piece.brightness / 2 : piece.brightness);
    const std::vector<int>& chord = b.chord;
    for (int sixteenth = 0; sixteenth < 16; ++sixteenth) {
      const int step = (sixteenth * 3) % 8;
      const float loud = (chorus(bar) ? 1 : 1.2f) * piece.strings * (sixteenth % 4 ? 0.75f : 1);
      song.Saw(at + float(sixteenth) * beat / 4, chord[size_t(step) % chord.size()] + (step > 3 ? 24 : 12), beat * 0.2f,
               loud, 7, sixteenth % 2 ? 0.6f : -0.6f);
    }
  }
  song.Pump(0.5f);
  for (int bar = 0; bar < piece.bars; ++bar) {
    const float at = float(bar) * 4 * beat;
    const bool breakdown = bar < 4 || (bar % 32 >= 16 && bar % 32 < 20);  // four bars without kick and claps
    for (int quarter = 0; quarter < 4; ++quarter) {
      const float onset = at + float(quarter) * beat;
      if (!breakdown && quarter % piece.kickEvery == 0) song.Kick(onset, 0.55f);
      if (!breakdown && quarter % 2) song.Clap(onset, 0.34f);
      song.Brush(onset + beat / 2, 0.2f, 0.035f, 0.35f);
      if (!breakdown)
        for (const float offset : {0.25f, 0.75f}) song.Brush(onset + beat * offset, 0.09f, 0.012f, -0.35f);
    }
    if (bar % 8 == 7)
      for (int i = 0; i < 4; ++i) song.Clap(at + (3 + float(i) / 4) * beat, 0.16f + 0.06f * float(i));
    if (bar % 4 == 0 && chorus(bar))
      for (const TuneNote& note : piece.tune) song.Lead(at + note.at * beat, note.pitch, note.length * beat, 0.12f);
  }
  return song.Take(0.7f, true);
}

// Chords and bass notes of four bars, which the pieces combine.
const std::vector<Bar> aMinor{
    {{57, 60, 64, 69}, 33}, {{53, 57, 60, 65}, 29}, {{55, 60, 64, 67}, 36}, {{55, 59, 62, 67}, 31}};
const std::vector<Bar> dMinor{
    {{57, 62, 65, 69}, 38}, {{58, 62, 65, 70}, 34}, {{57, 60, 65, 69}, 29}, {{55, 60, 64, 67}, 36}};
const std::vector<Bar> gMajor{
    {{55, 59, 62, 67}, 31}, {{54, 57, 62, 66}, 38}, {{55, 59, 64, 67}, 28}, {{55, 60, 64, 67}, 36}};
const std::vector<Bar> eMinor{
    {{55, 59, 64, 67}, 28}, {{55, 59, 64, 67}, 28}, {{55, 60, 64, 67}, 36}, {{54, 57, 62, 66}, 38}};
const std::vector<Bar> dark{
    {{56, 59, 64, 68}, 28}, {{57, 60, 64, 69}, 33}, {{56, 59, 64, 68}, 28}, {{53, 57, 60, 65}, 29}};

// Volume of each part of the match music. content/templates/ui/cards/match.json has a SoundSource for each.
constexpr float feastVolumes[] = {0.6f, 0.22f, 0.3f, 0.34f, 0.3f};

// Music for card matches: eight bars, in parts that play at the same time. Each street adds another part.
Recording Feast(int part) {
  const Bar bars[] = {{{60, 64, 67}, 36}, {{60, 64, 69}, 33}, {{60, 65, 69}, 41}, {{59, 62, 67}, 43}};
  const TuneNote tune[] = {{0, 0.5f, 79},  {0.5f, 0.5f, 76},  {1, 1, 79},    {2.5f, 0.5f, 81}, {3, 1, 79},
                           {4, 0.5f, 76},  {4.5f, 0.5f, 72},  {5, 1.5f, 76}, {8, 0.5f, 77},    {8.5f, 0.5f, 81},
                           {9, 1, 84},     {10.5f, 0.5f, 81}, {11, 1, 77},   {12, 0.5f, 79},   {12.5f, 0.5f, 83},
                           {13, 0.5f, 86}, {13.5f, 1.5f, 83}};
  constexpr int barCount = 8;
  Song song(118, barCount);
  const float beat = song.beat;
  for (int bar = 0; bar < barCount; ++bar) {
    const Bar& b = bars[bar % 4];
    const float at = float(bar) * 4 * beat;
    const auto onset = [&](float quarter) { return at + quarter * beat; };
    switch (part) {
      case 0:  // a bouncing bass, shaker and kick
        for (const float quarter : {0.f, 1.5f, 2.f, 3.5f})
          song.SoftBass(onset(quarter), b.bass + (quarter == 2 ? 7 : 12), beat * 0.42f);
        for (int quarter = 0; quarter < 4; ++quarter) {
          song.Kick(onset(float(quarter)), quarter % 2 ? 0.25f : 0.5f);
          song.Brush(onset(float(quarter) + 0.5f), 0.16f, 0.03f);
          song.Brush(onset(float(quarter) + 0.75f), 0.08f, 0.015f);
        }
        break;
      case 1:  // off-beat strings
        for (int quarter = 0; quarter < 4; ++quarter)
          for (const int note : b.chord)
            song.Saw(onset(float(quarter) + 0.5f), note + 12, beat * 0.16f, 0.07f, 6, 0.35f);
        break;
      case 2: {  // a marimba
        const int steps[] = {0, 2, 1, 2, 0, 1, 2, 1};
        for (int eighth = 0; eighth < 8; ++eighth)
          song.Pluck(onset(float(eighth) / 2), b.chord[steps[eighth]] + 24, 0.13f, eighth % 2 ? -0.5f : 0.2f);
        break;
      }
      case 3:  // brass and claps
        for (const float quarter : {0.f, 0.75f, 2.5f})
          for (const int note : b.chord) song.Saw(onset(quarter), note, beat * 0.3f, 0.09f, 9, -0.3f);
        for (const float quarter : {1.f, 3.f}) song.Clap(onset(quarter), 0.34f);
        break;
      case 4:  // a tune
        if (bar % 4 == 0)
          for (const TuneNote& note : tune) song.Lead(onset(note.at), note.pitch, note.length * beat * 0.8f, 0.12f);
        break;
      default:
        throw std::logic_error("nobody plays this part of the feast");
    }
  }
  return song.Take(feastVolumes[part], part != 0);
}

}  // namespace

// All pieces except the feast last at least two minutes before they repeat. To play a new one, name it in a template,
// as RaceMusic does in content/templates/ui/driving.json.
void MakeMusic(const Save& save) {
  const std::function<void()> pieces[] = {
      [&] {
        for (int part = 0; part < int(std::size(feastVolumes)); ++part)
          save(fmt::format("music/feast{}", part + 1), Feast(part));
      },
      [&] { save("music/evening", Evening(48, 92, 0)); },
      [&] { save("music/harbour", Evening(44, 84, -3)); },
      [&] {
        save("music/highway", Drive({.tempo = 118,
                                     .bars = 64,
                                     .verse = aMinor,
                                     .chorus = aMinor,
                                     .tune = {{0, 1.5f, 76},
                                              {1.5f, 0.5f, 74},
                                              {2, 1, 72},
                                              {3, 1, 69},
                                              {4, 2.5f, 72},
                                              {7, 0.5f, 74},
                                              {7.5f, 0.5f, 76},
                                              {8, 1.5f, 79},
                                              {9.5f, 0.5f, 76},
                                              {10, 2, 74},
                                              {12, 1, 74},
                                              {13, 0.5f, 71},
                                              {13.5f, 2, 67}}}));
      },
      [&] {
        save("music/boulevard", Drive({.tempo = 126,
                                       .bars = 64,
                                       .verse = eMinor,
                                       .chorus = gMajor,
                                       .tune = {{0, 1, 74},
                                                {1, 1, 71},
                                                {2, 1.5f, 67},
                                                {4, 1, 74},
                                                {5, 1, 78},
                                                {6, 1.5f, 74},
                                                {8, 1, 76},
                                                {9, 1, 79},
                                                {10, 1.5f, 76},
                                                {12, 0.5f, 76},
                                                {12.5f, 0.5f, 74},
                                                {13, 2.5f, 72}},
                                       .brightness = 6}));
      },
      [&] {
        save("music/seafront", Drive({.tempo = 112,
                                      .bars = 60,
                                      .verse = gMajor,
                                      .chorus = aMinor,
                                      .tune = {{0, 0.5f, 69},
                                               {0.5f, 0.5f, 72},
                                               {1, 2, 76},
                                               {4, 0.5f, 69},
                                               {4.5f, 0.5f, 72},
                                               {5, 2, 77},
                                               {8, 0.5f, 72},
                                               {8.5f, 0.5f, 76},
                                               {9, 2, 79},
                                               {12, 1, 78},
                                               {13, 1, 74},
                                               {14, 1.5f, 71}},
                                      .bass = 0.15f,
                                      .offBeats = true}));
      },
      [&] {
        save("music/neon", Drive({.tempo = 104,
                                  .bars = 56,
                                  .verse = dMinor,
                                  .chorus = dMinor,
                                  .tune = {{0, 3, 81}, {3, 1, 77}, {4, 3, 74}, {8, 3, 77}, {11, 1, 81}, {12, 3, 79}},
                                  .bass = 0.2f,
                                  .brightness = 3,
                                  .strings = 0.06f,
                                  .pads = 0.075f}));
      },
      [&] {
        save("music/tunnel", Drive({.tempo = 122,
                                    .bars = 64,
                                    .verse = eMinor,
                                    .chorus = dMinor,
                                    .tune = {{0, 0.5f, 74},
                                             {1, 0.5f, 74},
                                             {2, 1, 77},
                                             {4, 0.5f, 74},
                                             {5, 0.5f, 74},
                                             {6, 1, 70},
                                             {8, 0.5f, 72},
                                             {9, 0.5f, 72},
                                             {10, 1, 77},
                                             {12, 3, 76}},
                                    .bass = 0.2f,
                                    .brightness = 3.5f,
                                    .strings = 0.06f}));
      },
      [&] {
        save("music/duel", Drive({.tempo = 138,
                                  .bars = 72,
                                  .verse = dark,
                                  .chorus = aMinor,
                                  .tune = {{0, 0.5f, 81},
                                           {0.5f, 0.5f, 80},
                                           {1, 1, 81},
                                           {2, 1.5f, 76},
                                           {4, 0.5f, 77},
                                           {4.5f, 0.5f, 76},
                                           {5, 1, 77},
                                           {6, 1.5f, 72},
                                           {8, 1, 79},
                                           {9, 1, 76},
                                           {10, 1.5f, 72},
                                           {12, 3, 74}},
                                  .bass = 0.22f,
                                  .brightness = 8}));
      },
      [&] {
        save("music/errand", Drive({.tempo = 100,
                                    .bars = 52,
                                    .verse = gMajor,
                                    .chorus = gMajor,
                                    .tune = {{0.5f, 0.5f, 71},
                                             {1, 1, 74},
                                             {2.5f, 1, 71},
                                             {4.5f, 0.5f, 69},
                                             {5, 1, 74},
                                             {8.5f, 0.5f, 71},
                                             {9, 1, 76},
                                             {10.5f, 1, 71},
                                             {12, 2, 72}},
                                    .bass = 0.13f,
                                    .brightness = 3,
                                    .strings = 0.05f,
                                    .kickEvery = 2}));
      },
  };
  ParallelFor(int(std::size(pieces)), [&](int i) { pieces[i](); });
}
