#pragma once
#include "game/shared/core/audio/AudioManager.h"

// Plays a piece of music of the AudioManager. StopSong() only pauses it.
class MusicController : public Component {
 public:
  std::string BackgroundMusicString;
  bool isPaused = false;

  void PlaySong() {
    if (isPaused) AudioManager::UnPauseMusic(BackgroundMusicString);
    isPaused = false;
    AudioManager::PlayMusic(BackgroundMusicString);
  }
  void StopSong() {
    AudioManager::PauseMusic(BackgroundMusicString);
    isPaused = true;
  }
  MEMBERS(MusicController, Component, BackgroundMusicString, PlaySong, StopSong)
};

namespace Assets::Scripts {

// A music player that picks a random track from a list of its own.
class SystemPlayer : public Component {
 public:
  std::vector<std::shared_ptr<SoundClip>> TrackList;
  Ref<SoundSource> As;

  void Play();
  void SetMute(bool mute) { As->mute = mute; }
  MEMBERS(SystemPlayer, Component, TrackList, As, Play, SetMute)
};

}  // namespace Assets::Scripts
