#include "engine/sound/EngineSound.h"

#include "engine/assets/Resources.h"

namespace engine {

REGISTER(EngineSound)

void EngineSound::OnStart() {
  const auto make = [&](const char* load, int speed) -> SoundSource* {
    const std::string file = fmt::format("engines/{}_{}_{}", engine, load, speed);
    if (Resources::Path(file, "sound").empty()) return nullptr;
    SoundSource* source = object->Add<SoundSource>();
    source->clip = SoundClip::Load(file);
    source->loop = true;
    source->volume = 0;
    source->near = near;
    source->far = far;
    source->Play();
    return source;
  };
  for (size_t i = 0; i < std::size(speeds); ++i) {
    withLoad[i] = make("on", speeds[i]);
    if (detailed) withoutLoad[i] = make("off", speeds[i]);
  }
}

void EngineSound::OnUpdate() {
  smoothedThrottle = Lerp(smoothedThrottle, throttle, Clamp01(9 * Time::delta));
  const float speed = std::max(rpm, 700.f), logSpeed = std::log(speed);  // at least idle speed
  const float loadVolume = detailed ? 0.25f + 0.75f * smoothedThrottle : 0.6f + 0.4f * smoothedThrottle;
  const float noLoadVolume = 0.6f * (1 - smoothedThrottle);
  for (size_t i = 0; i < std::size(speeds); ++i) {
    // Loops crossfade with their neighbours at equal power. The first and the last also cover all speeds beyond them.
    const float loopLogSpeed = std::log(float(speeds[i]));
    const int neighbour = int(i) + (logSpeed < loopLogSpeed ? -1 : 1);
    float weight = 1;
    if (neighbour >= 0 && neighbour < int(std::size(speeds))) {
      const float neighbourLogSpeed = std::log(float(speeds[neighbour]));
      weight = Clamp01((logSpeed - neighbourLogSpeed) / (loopLogSpeed - neighbourLogSpeed));
    }
    weight = std::sin(weight * 1.5708f) * (running ? masterVolume : 0);
    for (const auto& [source, volume] : {std::pair(withLoad[i], loadVolume), std::pair(withoutLoad[i], noLoadVolume)})
      if (source) {
        source->volume = weight * volume;
        source->falloff = falloff;
        source->pitch = speed / float(speeds[i]);
      }
  }
}

}  // namespace engine
