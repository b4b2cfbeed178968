#pragma once
#include "engine/draw/Sprites.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// The camera over a speed line. A driver who comes towards it reads his speed, and sees a face that smiles once it is
// enough for the mission. At the line it takes his picture.
class SpeedCamera : public Component {
 public:
  std::vector<Ref<SceneObject>> digits;  // the first is the hundreds; each has its seven segments as children
  Ref<SceneObject> smile, frown;
  Ref<ParticleSystem> flash;
  Ref<SoundSource> shutter;

  void OnEnable() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(SpeedCamera, Component, digits, smile, frown, flash, shutter)

 private:
  void Show(int number);  // −1: nothing
  void DazzleDriver();
  int shown = -2;
  bool taken = false;
};
