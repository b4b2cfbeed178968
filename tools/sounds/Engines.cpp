#include <filesystem>

#include "engine/base/File.h"
#include "engine/sound/EngineSound.h"
#include "tools/Table.h"
#include "tools/sounds/Sounds.h"

using namespace engine;

namespace {

// A row of content/audio/engines.json, which explains the fields.
struct Kind {
  int cylinders = 4;
  float uneven = 0.1f, pitch = 1, rough = 0.3f;
};
FIELDS(Kind, cylinders, uneven, pitch, rough)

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

void MakeEngines(const Save& save, const std::filesystem::path& tables, const std::filesystem::path& templates) {
  for (const auto& [name, kind] : ReadTable<OrderedMap<std::string, Kind>>(tables / "engines.json")) {
    const auto object = [&](const char* ending, const char* sounds) {
      engine::WriteFile(templates / fmt::format("{}{}.json", name, ending),
                        fmt::format(R"x({{"with": {{"EngineSound": {{"engine": "{}", {}}}}}}})x", name, sounds));
    };
    object("", R"("masterVolume": 0.5)");
    object("_other", R"("masterVolume": 0.4, "far": 70, "detailed": false)");
    for (const int rpm : EngineSound::speeds)
      for (const bool load : {true, false})
        save(fmt::format("engines/{}_{}_{}", name, load ? "on" : "off", rpm), Loop(kind, rpm, load).Take());
  }
}
