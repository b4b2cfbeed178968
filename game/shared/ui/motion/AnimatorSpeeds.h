#pragma once
#include "game/Game.h"

// Plays the animations of identical objects at different speeds. Not used so far.
class AnimatorRandomize : public Component {
 public:
  void OnStart() override;
  MEMBERS(AnimatorRandomize, Component)
};

// Sets the speed of the animations on this object. Not used so far.
class AnimatorSpeedAdjust : public Component {
 public:
  float speedModifier = 1, timeAdjust = 1;  // the speed is their product
  void OnStart() override;
  MEMBERS(AnimatorSpeedAdjust, Component, speedModifier, timeAdjust)
};
