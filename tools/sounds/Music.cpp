#include <utility>

#include "engine/base/Parallel.h"
#include "tools/Table.h"
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A note by its name, such as "C5", "F#4" or "Bb4". Note 60 is C4, the middle C, and 61 the semitone above it.
struct Pitch {
  int number = 0;  // 0 = none
  operator int() const { return number; }

  void ReadJson(const Json& json, ReadContext&) {
    static const std::map<std::string, int> steps{{"C", 0},  {"C#", 1}, {"Db", 1},  {"D", 2},   {"D#", 3}, {"Eb", 3},
                                                  {"E", 4},  {"F", 5},  {"F#", 6},  {"Gb", 6},  {"G", 7},  {"G#", 8},
                                                  {"Ab", 8}, {"A", 9},  {"A#", 10}, {"Bb", 10}, {"B", 11}};
    const std::string name = json.get<std::string>();
    const auto step = steps.find(name.substr(0, name.size() - 1));
    if (step == steps.end() || !std::isdigit(name.back())) throw std::runtime_error("no such note: " + name);
    number = 12 * (name.back() - '0' + 1) + step->second;
  }
  Json WriteJson() const { return number ? Json(number) : Json(); }
};

// The harmony of a bar.
struct Bar {
  Pitch bass;
  std::vector<Pitch> chord;
};
FIELDS(Bar, bass, chord)

// The chords of a piece repeat.
const Bar& BarAt(const std::vector<Bar>& bars, int bar) {
  if (bars.empty()) throw std::runtime_error("there are no chords");
  const Bar& found = bars[size_t(bar) % bars.size()];
  if (found.chord.size() < 3) throw std::runtime_error("a chord needs three notes");
  return found;
}

// A note of a tune: ["C5", 1.5]. "rest" is none.
struct TuneNote {
  Pitch pitch;
  float beats = 0;

  void ReadJson(const Json& json, ReadContext& context) {
    if (json.size() != 2) throw std::runtime_error("expected a note and its length");
    if (json[0] != "rest") ReadValue(json[0], pitch, context);
    ReadValue(json[1], beats, context);
  }
  Json WriteJson() const { return {pitch.number, beats}; }
};
using Tune = std::vector<std::vector<TuneNote>>;  // by bar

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

  void Pad(float at, const std::vector<Pitch>& chord, float volume) {
    float side = -0.7f;
    for (const int note : chord) {
      const float f = Frequency(note);
      SineWave ground(f), beating(f * 1.004f), octave(f * 2.002f), twelfth(f * 3);
      Play(at, beat * 4.6f, side, [&](float t) {
        const float swell = Clamp01(t / 0.5f) * Clamp01((beat * 4.6f - t) / 0.9f);
        return volume * swell * (ground() + beating() + 0.4f * octave() + 0.15f * twelfth());
      });
      side += 1.4f / float(chord.size() - 1);
    }
  }
  void Pluck(float at, int note, float volume, float side) {
    const float f = Frequency(note);
    Play(at, 1.6f, side, [&](float t) {
      const float modulation = 1.6f * Fade(t, 0.25f);  // depth of the frequency modulation
      return volume * Clamp01(t * 300) * Fade(t, 0.42f) * std::sin(twoPi * f * t + modulation * Tone(f * 2, t));
    });
  }
  void SoftBass(float at, int note, float length) {
    const float f = Frequency(note);
    Play(at, length, 0, [&](float t) {
      return 0.26f * Clamp01(t * 90) * Clamp01((length - t) * 30) * (Tone(f, t) + 0.25f * Tone(2 * f, t)) *
             Fade(t, 1.1f);
    });
  }
  // A synth string with many overtones, which gets duller while it sounds.
  void Saw(float at, int note, float length, float volume, float brightness, float side = 0) {
    const float f = Frequency(note);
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
    const float f = Frequency(note);
    // The note, and its echoes from the right and from the left: the beats after which each begins, and its side.
    for (const auto& [echo, side] : {std::pair(0.f, 0.f), std::pair(0.75f, 0.8f), std::pair(1.5f, -0.8f)}) {
      const float loud = volume * (echo > 0 ? 0.30f / (echo * 1.2f) : 1);
      Play(at + echo * beat, length + 0.12f, side, [&](float t) {
        const float phase = f * t + 0.0035f * f * Clamp01((t - 0.2f) * 4) * Tone(5.2f, t) / 5.2f;
        const float hold = Clamp01(t * 60) * Clamp01((length + 0.12f - t) / 0.12f) * (0.7f + 0.3f * Fade(t, 0.3f));
        return loud * hold *
               (std::sin(twoPi * phase) + 0.45f * std::sin(2 * twoPi * phase) +
                0.25f * std::sin(3 * twoPi * phase + 0.4f));
      });
    }
  }
  // A tune of four bars. A bar may end early. `hold` shortens the notes, but not the time from one to the next.
  void Sing(float at, const Tune& tune, float hold = 1) {
    if (tune.size() > 4) throw std::runtime_error("the tune is longer than four bars");
    for (size_t bar = 0; bar < tune.size(); ++bar) {
      float beats = 0;  // since the beginning of the bar
      for (const TuneNote& note : tune[bar]) {
        if (note.pitch) Lead(at + (float(bar) * 4 + beats) * beat, note.pitch, note.beats * beat * hold, 0.12f);
        beats += note.beats;
      }
      if (beats > 4.1f)  // the notes of triplets have rounded lengths
        throw std::runtime_error(fmt::format("bar {} of the tune is longer than four beats", bar + 1));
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
  float Frequency(int note) const { return 440 * std::pow(2.f, float(note + shift - 69) / 12); }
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

// Relaxed music for the menus: chords, a soft bass, brushed drums and plucked notes that never quite repeat.
struct Evening {
  float tempo = 92;
  int bars = 48;
  int transpose = 0;  // semitones
};
FIELDS(Evening, tempo, bars, transpose)

struct MenuMusic {  // menu_music.json
  std::vector<Bar> chords;
  std::vector<Pitch> scale;  // of the plucked notes
  OrderedMap<std::string, Evening> pieces;
};
FIELDS(MenuMusic, chords, scale, pieces)

Recording Arrange(const MenuMusic& music, const Evening& piece) {
  Song song(piece.tempo, piece.bars);
  song.shift = piece.transpose;
  const float beat = song.beat;
  if (music.scale.empty()) throw std::runtime_error("the scale has no notes");
  Noise random;
  random.state = uint32_t(5 + piece.transpose);
  for (int bar = 0; bar < piece.bars; ++bar) {
    const Bar& b = BarAt(music.chords, bar);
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
      const int note = music.scale[size_t((random() + 1) * nearlyHalf * float(music.scale.size()))];
      const float volume = 0.07f + 0.04f * std::abs(random()), side = 0.6f * random();
      song.Pluck(onset, note, volume, side);
    }
  }
  return song.Take(0.6f);
}

// A piece of content/audio/driving_music.json, which explains the fields.
struct Road {
  float tempo = 118;
  int bars = 64;
  std::string verse, chorus;
  Tune tune;
  float bass = 0.17f, brightness = 5, strings = 0.08f, pads = 0.055f;
  int kickEvery = 1;
  bool offBeats = false;
};
FIELDS(Road, tempo, bars, verse, chorus, tune, bass, brightness, strings, pads, kickEvery, offBeats)

struct DrivingMusic {
  std::map<std::string, std::vector<Bar>> chords;
  OrderedMap<std::string, Road> pieces;
};
FIELDS(DrivingMusic, chords, pieces)

Recording Arrange(const DrivingMusic& music, const Road& piece) {
  for (const std::string& name : {piece.verse, piece.chorus})
    if (!music.chords.contains(name)) throw std::runtime_error("there are no chords \"" + name + "\"");
  Song song(piece.tempo, piece.bars);
  const float beat = song.beat;
  const auto chorus = [](int bar) { return bar / 8 % 2 == 1; };
  for (int bar = 0; bar < piece.bars; ++bar) {
    const Bar& b = BarAt(music.chords.at(chorus(bar) ? piece.chorus : piece.verse), bar);
    const float at = float(bar) * 4 * beat;
    const bool isIntro = bar < 8;
    song.Pad(at, b.chord, isIntro ? piece.pads * 0.8f : piece.pads);
    for (int eighth = 0; eighth < 8; ++eighth)
      if (!piece.offBeats || eighth % 2)
        song.Saw(at + float(eighth) * beat / 2, b.bass + (eighth % 4 == 3 ? 12 : 0), beat * 0.44f, piece.bass,
                 isIntro ? piece.brightness / 2 : piece.brightness);
    const std::vector<Pitch>& chord = b.chord;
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
      if (!breakdown && piece.kickEvery > 0 && quarter % piece.kickEvery == 0) song.Kick(onset, 0.55f);
      if (!breakdown && quarter % 2) song.Clap(onset, 0.34f);
      song.Brush(onset + beat / 2, 0.2f, 0.035f, 0.35f);
      if (!breakdown)
        for (const float offset : {0.25f, 0.75f}) song.Brush(onset + beat * offset, 0.09f, 0.012f, -0.35f);
    }
    if (bar % 8 == 7)
      for (int i = 0; i < 4; ++i) song.Clap(at + (3 + float(i) / 4) * beat, 0.16f + 0.06f * float(i));
    if (bar % 4 == 0 && chorus(bar)) song.Sing(at, piece.tune);
  }
  return song.Take(0.7f, true);
}

// Volume of each part of the match music. content/templates/ui/cards/match.json has a SoundSource for each.
constexpr float feastVolumes[] = {0.6f, 0.22f, 0.3f, 0.34f, 0.3f};

struct MatchMusic {  // match_music.json
  float tempo = 118;
  std::vector<Bar> chords;
  Tune tune;
};
FIELDS(MatchMusic, tempo, chords, tune)

// Music for card matches: eight bars, in parts that play at the same time. Each street adds another part.
Recording Arrange(const MatchMusic& music, int part) {
  constexpr int barCount = 8;
  Song song(music.tempo, barCount);
  const float beat = song.beat;
  for (int bar = 0; bar < barCount; ++bar) {
    const Bar& b = BarAt(music.chords, bar);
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
        if (bar % 4 == 0) song.Sing(at, music.tune, 0.8f);
        break;
      default:
        throw std::logic_error("nobody plays this part of the feast");
    }
  }
  return song.Take(feastVolumes[part], part != 0);
}

}  // namespace

void MakeMusic(const Save& save, const std::filesystem::path& tables) {
  const auto match = ReadTable<MatchMusic>(tables / "match_music.json");
  const auto menus = ReadTable<MenuMusic>(tables / "menu_music.json");
  const auto driving = ReadTable<DrivingMusic>(tables / "driving_music.json");
  std::vector<std::tuple<const char*, std::string, std::function<Recording()>>> pieces;  // file, name, music
  for (int part = 0; part < int(std::size(feastVolumes)); ++part)
    pieces.emplace_back("match_music.json", fmt::format("feast{}", part + 1),
                        [&, part] { return Arrange(match, part); });
  for (const auto& [name, piece] : menus.pieces)
    pieces.emplace_back("menu_music.json", name, [&] { return Arrange(menus, piece); });
  for (const auto& [name, piece] : driving.pieces)
    pieces.emplace_back("driving_music.json", name, [&] { return Arrange(driving, piece); });
  ParallelFor(int(pieces.size()), [&](int i) {
    const auto& [file, name, play] = pieces[size_t(i)];
    WithContext(fmt::format("{}: \"{}\"", (tables / file).string(), name), [&] { save("music/" + name, play()); });
  });
}
