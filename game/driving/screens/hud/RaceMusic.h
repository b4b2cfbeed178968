#pragma once
#include "game/shared/core/audio/MusicController.h"

// Plays a different piece in each race, chosen from those that suit it. A piece is loaded when its race begins.
class RaceMusic : public MusicController {
 public:
  std::vector<std::string> day, night, boss, ride;  // paths of pieces

  void Begin();  // a race has been set up
  void OnEnable() override {
    if (isPaused) PlaySong();  // he drives on after the result of a live race
  }
  void OnDisable() override { StopSong(); }
  MEMBERS(RaceMusic, MusicController, day, night, boss, ride)

 private:
  const std::vector<std::string>& Suitable() const;
};
