#include "game/core/audio/ButtonAudio.h"
#include "game/core/audio/MusicController.h"

REGISTER(ButtonAudio)
REGISTER(CallCustomAudio)
REGISTER(MusicController)
REGISTER(ScreenMusic)
REGISTER(Assets::Scripts::SystemPlayer)

void Assets::Scripts::SystemPlayer::Play() {
  if (TrackList.empty() || !As) return;
  As->group = SoundGroup::Own;  // music, not an effect
  As->clip = TrackList[size_t(Random::Range(0, int(TrackList.size())))];
  As->Play();
}
