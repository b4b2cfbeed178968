#pragma once
#include "engine/motion/Curve.h"
#include "game/core/Singleton.h"

// How cars fade with the distance, for all of them.
class AudioListenerSettings : public StrictSingleton<AudioListenerSettings> {
 public:
  Curve customRolloffCurve = Curve::EaseInOut();  // share of the volume over the way that a sound carries

  static Curve CustomRolloffCurve();
  MEMBERS(AudioListenerSettings, Component, customRolloffCurve)
};
