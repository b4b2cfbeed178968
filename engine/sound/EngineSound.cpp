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
  const float revs = std::max(rpm, 700.f);
  for (size_t i = 0; i < std::size(speeds); ++i) {
    // Each loop is loudest at its own speed, and is crossfaded with its neighbours at equal power.
    const float loopLogSpeed = std::log(float(speeds[i])), logSpeed = std::log(revs);
    const float lowerLogSpeed = i ? std::log(float(speeds[i - 1])) : loopLogSpeed - 1,
                higherLogSpeed = i + 1 < std::size(speeds) ? std::log(float(speeds[i + 1])) : loopLogSpeed + 1;
    float weight = logSpeed < loopLogSpeed ? Clamp01((logSpeed - lowerLogSpeed) / (loopLogSpeed - lowerLogSpeed))
                                           : Clamp01((higherLogSpeed - logSpeed) / (higherLogSpeed - loopLogSpeed));
    if ((i == 0 && logSpeed < loopLogSpeed) || (i + 1 == std::size(speeds) && logSpeed > loopLogSpeed)) weight = 1;
    weight = std::sin(weight * 1.5708f) * (running ? masterVolume : 0);
    const float load = detailed ? 0.25f + 0.75f * smoothedThrottle : 0.6f + 0.4f * smoothedThrottle;
    for (const auto& [source, volume] :
         {std::pair(withLoad[i], load), std::pair(withoutLoad[i], 0.6f * (1 - smoothedThrottle))})
      if (source) {
        source->volume = weight * volume;
        source->falloff = falloff;
        source->pitch = revs / float(speeds[i]);
      }
  }
}

}  // namespace engine
