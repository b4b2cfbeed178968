#pragma once
#include "engine/motion/Curve.h"
#include "game/shared/core/Singleton.h"

// How the sounds of all cars fade with the distance.
class AudioListenerSettings : public StrictSingleton<AudioListenerSettings> {
 public:
  Curve customRolloffCurve = Curve::EaseInOut();  // share of the volume over the way that a sound carries

  static Curve CustomRolloffCurve();
  MEMBERS(AudioListenerSettings, Component, customRolloffCurve)
};
