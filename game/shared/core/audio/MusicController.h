#pragma once
#include "game/shared/core/audio/AudioManager.h"

// Plays one piece of the AudioManager's music, and goes on where it was paused.
class MusicController : public Component {
 public:
  std::string BackgroundMusicString;
  bool isPaused = false;

  void PlaySong() {
    if (std::exchange(isPaused, false)) AudioManager::UnPauseMusic(BackgroundMusicString);
    AudioManager::PlayMusic(BackgroundMusicString);  // unless it goes on already
  }
  void StopSong() {
    AudioManager::PauseMusic(BackgroundMusicString);
    isPaused = true;
  }
  MEMBERS(MusicController, Component, BackgroundMusicString, PlaySong, StopSong)
};

namespace Assets::Scripts {

// A player with a few tracks of its own, of which it plays any.
class SystemPlayer : public Component {
 public:
  std::vector<std::shared_ptr<SoundClip>> TrackList;
  Ref<SoundSource> As;

  void Play();
  void SetMute(bool mute) { As->mute = mute; }
  MEMBERS(SystemPlayer, Component, TrackList, As, Play, SetMute)
};

}  // namespace Assets::Scripts
