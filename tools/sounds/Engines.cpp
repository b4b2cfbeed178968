#include <filesystem>

#include "engine/base/File.h"
#include "engine/sound/EngineSound.h"
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// Cars choose one of these by name: content/resources/Databases/EngineDatabase.json lists their templates.
struct Kind {
  const char* name;
  int cylinders;
  float uneven;  // how much the cylinders differ from each other
  float pitch;   // of the exhaust, 1 = normal
  float rough;   // amount of noise in the exhaust
};
constexpr Kind kinds[] = {{"four", 4, 0.10f, 1.15f, 0.35f},    {"flat", 4, 0.45f, 0.95f, 0.45f},
                          {"six", 6, 0.12f, 1.05f, 0.30f},     {"eight", 8, 0.50f, 0.72f, 0.40f},
                          {"twelve", 12, 0.08f, 1.25f, 0.22f}, {"diesel", 6, 0.25f, 0.60f, 0.80f}};

// Each firing sends a pulse through the exhaust: a few tones that fade quickly, and some noise. `load` is true for the
// sound with the throttle open.
Track Loop(const Kind& kind, int rpm, bool load) {
  const float cycle = 120.f / float(rpm);  // two revolutions
  const int cycles = std::max(1, int(std::round(0.9f / cycle)));
  Track track(cycle * float(cycles), true);
  Noise noise;
  noise.state += uint32_t(rpm) * 31u + uint32_t(kind.cylinders);
  std::vector<float> strength(size_t(kind.cylinders));
  for (float& s : strength) s = 1 + kind.uneven * noise();
  const float pipe = (load ? 1.f : 0.8f) * kind.pitch;
  for (int c = 0; c < cycles; ++c)
    for (int i = 0; i < kind.cylinders; ++i) {
      const float at =
          (float(c) + (float(i) + 0.06f * kind.uneven * (strength[i] - 1)) / float(kind.cylinders)) * cycle;
      const float pulse = strength[i] * (1 + 0.08f * noise());
      const float noiseLevel = kind.rough * (load ? 1.f : 0.4f), bright = load ? 1.f : 0.3f;
      track.Add(at, 0.06f, [&](float t) {
        return pulse * (0.8f * Tone(92 * pipe, t) * Fade(t, 0.018f) + 0.7f * Tone(188 * pipe, t) * Fade(t, 0.012f) +
                        0.6f * Tone(410 * pipe, t) * Fade(t, 0.007f) + 0.45f * Tone(930 * pipe, t) * Fade(t, 0.004f) +
                        bright * (0.4f * Tone(1620 * pipe, t) * Fade(t, 0.003f) +
                                  0.3f * Tone(2750 * pipe, t) * Fade(t, 0.002f)) +
                        noiseLevel * noise() * Fade(t, 0.004f));
      });
    }
  track.HighPass(35);
  track.Drive(load ? 1.5f : 0.8f);
  track.LowPass(load ? 2200 + float(rpm) * 0.6f : 1000 + float(rpm) * 0.2f);
  track.SetLoudness(0.12f + 0.11f * float(rpm) / 6500);  // louder at higher revs
  return track;
}

}  // namespace

void MakeEngines(const Save& save, const std::filesystem::path& templates) {
  for (const Kind& kind : kinds) {
    const auto object = [&](const char* ending, const char* sounds) {
      engine::WriteFile(templates / fmt::format("{}{}.json", kind.name, ending),
                        fmt::format(R"x({{"with": {{"EngineSound": {{"engine": "{}", {}}}}}}})x", kind.name, sounds));
    };
    object("", R"("masterVolume": 0.5)");
    object("_other", R"("masterVolume": 0.4, "far": 70, "detailed": false)");
    for (const int rpm : EngineSound::speeds)
      for (const bool load : {true, false})
        save(fmt::format("engines/{}_{}_{}", kind.name, load ? "on" : "off", rpm), Loop(kind, rpm, load).Take());
  }
}
