#pragma once
#include "engine/sound/SoundSource.h"

namespace engine {

// Plays the sound of a running engine, blended from loops for fixed engine speeds, with and without load:
// sounds/engines/NAME_on_2400.flac, NAME_off_2400.flac. The car sets rpm and throttle.
class EngineSound : public Component {
 public:
  std::string engine = "four";
  float rpm = 0;
  float throttle = 0;  // 0 to 1
  float masterVolume = 1;
  float near = 4;        // metres, as in SoundSource
  float far = 120;       // metres
  Curve falloff;         // see SoundSource
  bool running = true;   // otherwise it is silent
  bool detailed = true;  // also plays the loops without load

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(EngineSound, Component, engine, masterVolume, near, far, detailed)

  static constexpr int speeds[] = {1000, 2400, 4200, 6500};

 private:
  Ref<SoundSource> withLoad[std::size(speeds)], withoutLoad[std::size(speeds)];
  float smoothedThrottle = 0;
};

}  // namespace engine
