#include "game/shared/core/audio/AudioListenerSettings.h"

REGISTER(AudioListenerSettings)

Curve AudioListenerSettings::CustomRolloffCurve() {
  if (const AudioListenerSettings* settings = IfAvailable()) return settings->customRolloffCurve;
  LogWarning("AudioListenerSettings instance is not initialized.");
  return Curve::EaseInOut();
}
