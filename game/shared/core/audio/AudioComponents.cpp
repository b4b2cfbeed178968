#include "game/shared/core/audio/AudioListenerSettings.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/core/audio/MusicController.h"

REGISTER(AudioListenerSettings)
REGISTER(ButtonAudio)
REGISTER(CallCustomAudio)
REGISTER(MusicController)
REGISTER(Assets::Scripts::SystemPlayer)

void Assets::Scripts::SystemPlayer::Play() {
  if (TrackList.empty() || !As) return;
  As->group = SoundGroup::Own;  // music, not an effect
  As->clip = Random::OneOf(TrackList);
  As->Play();
}

Curve AudioListenerSettings::CustomRolloffCurve() {
  if (const AudioListenerSettings* settings = IfAvailable()) return settings->customRolloffCurve;
  LogWarning("AudioListenerSettings instance is not initialized.");
  return Curve::EaseInOut();
}
