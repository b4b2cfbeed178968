#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Components that say which part of the screen takes touches. Not used so far.

// Takes touches and draws nothing.
class Touchable : public Widget {
 public:
  MEMBERS(Touchable, Widget)
};

// Lets touches through the transparent parts of its picture.
class Clickable : public Component {
 public:
  float alphaThreshold = 0.1f;
  void OnStart() override {
    if (Image* image = Get<Image>()) image->solidFrom = alphaThreshold;
  }
  MEMBERS(Clickable, Component, alphaThreshold)
};
