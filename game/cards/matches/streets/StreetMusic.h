#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// The music of a match, which gains an instrument with each street. All instruments play from the start, some of them
// silently, so that they stay in sync.
class StreetMusic : public Component {
 public:
  std::vector<Ref<SoundSource>> instruments;
  float loudness = 0.5f;
  float comesIn = 0.8f;  // seconds in which an instrument fades in

  void Play(int count);  // makes this many instruments audible
  void Stop();           // fades out

  void OnUpdate() override;
  MEMBERS(StreetMusic, Component, instruments, loudness, comesIn)

 private:
  int audible = 0;
};
