#pragma once
#include "engine/draw/Sprites.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// The camera above the line that the player has to cross fast enough in a speed mission. As the player approaches, it
// shows their speed, and a face that smiles once they are fast enough. At the line it takes a picture.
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
  void Show(int number);  // mph; −1: nothing
  void DazzleDriver();
  int shown = -2;  // number on the display; not −1 at first, so that Show(−1) takes effect
  bool pictureTaken = false;
};
