#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Fades an image in and out, with a new random duration each time. Not used so far.
class RandomFade : public Component {
 public:
  float minFadeDuration = 2, maxFadeDuration = 5;  // seconds
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(RandomFade, Component, minFadeDuration, maxFadeDuration)

 private:
  Ref<Image> imageToFade;
  float currentDuration = 1, currentTime = 0;
  bool fadeIn = true;
};
