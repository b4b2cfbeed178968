#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// Ambient sound around a position. It gets quieter while the player drives fast, and only plays at its time of day.
class PlaceSound : public Component {
 public:
  float loudest = 0.5f;  // volume
  bool day = true, night = true;
  float reach = 200;  // metres; it can't be heard farther away

  void OnUpdate() override;
  MEMBERS(PlaceSound, Component, loudest, day, night, reach)

 protected:
  virtual float TargetVolume() { return 1; }  // as a fraction of `loudest`

 private:
  Ref<SoundSource> source;
  float level = 0;  // current volume, as a fraction of `loudest`
};

// The crowd at the start and finish lines: the closer a fast car is, the louder they cheer and the faster they jump.
class Spectators : public PlaceSound {
 public:
  void OnDisable() override;
  MEMBERS(Spectators, PlaceSound)

 protected:
  float TargetVolume() override;
};
