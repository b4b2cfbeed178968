#include "game/shared/core/audio/MusicController.h"

REGISTER(MusicController)
REGISTER(Assets::Scripts::SystemPlayer)

void Assets::Scripts::SystemPlayer::Play() {
  if (TrackList.empty() || !As) return;
  As->group = SoundGroup::Own;  // music, not an effect
  As->clip = Random::OneOf(TrackList);
  As->Play();
}
