#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// The bed of sound that lies over a place. It gives way to the player's engine, and is heard at its time of day.
class PlaceSound : public Component {
 public:
  float loudest = 0.5f;
  bool day = true, night = true;
  float reach = 200;  // metres from here up to which it is heard at all

  void OnUpdate() override;
  MEMBERS(PlaceSound, Component, loudest, day, night, reach)

 protected:
  virtual float Mood() { return 1; }  // share of its loudness now

 private:
  Ref<SoundSource> source;
  float level = 0;
};

// People who stand at the line: the closer a fast car is, the louder they cheer and the faster they jump.
class Spectators : public PlaceSound {
 public:
  void OnDisable() override;
  MEMBERS(Spectators, PlaceSound)

 protected:
  float Mood() override;
};
