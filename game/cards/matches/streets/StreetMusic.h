#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// The song of a match: it gains an instrument with each street. All of them play from the start, so they stay together.
class StreetMusic : public Component {
 public:
  std::vector<Ref<SoundSource>> instruments;
  float loudness = 0.5f;
  float comesIn = 0.8f;  // seconds

  void Play(int count);  // this many instruments are heard
  void Stop();           // fades away

  void OnUpdate() override;
  MEMBERS(StreetMusic, Component, instruments, loudness, comesIn)

 private:
  int heard = 0;
};
