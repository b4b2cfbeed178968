#pragma once
#include "game/shared/core/audio/MusicController.h"

// Plays random music that suits the race. It is loaded when the race begins.
class RaceMusic : public MusicController {
 public:
  std::vector<std::string> day, night, boss, ride;  // paths of the music

  void Begin();  // call it once a race has been set up
  void OnEnable() override {
    if (isPaused) PlaySong();  // the player drives on after the result of a live race
  }
  void OnDisable() override { StopSong(); }
  MEMBERS(RaceMusic, MusicController, day, night, boss, ride)

 private:
  const std::vector<std::string>& SuitableMusic() const;
};
