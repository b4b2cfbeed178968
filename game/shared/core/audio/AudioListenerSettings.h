#pragma once
#include "engine/motion/Curve.h"
#include "game/shared/core/Singleton.h"

// Sets how the sounds of all cars fade with distance.
class AudioListenerSettings : public StrictSingleton<AudioListenerSettings> {
 public:
  Curve customRolloffCurve = Curve::EaseInOut();  // fraction of the volume, by fraction of the sound's range

  static Curve CustomRolloffCurve();
  MEMBERS(AudioListenerSettings, Component, customRolloffCurve)
};
