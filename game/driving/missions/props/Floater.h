#pragma once
#include "game/Game.h"

// Makes an object bob gently, such as a pickup or a marker.
class Floater : public Component {
 public:
  float amplitude = 5;  // in units of the object's parent
  float frequency = 1;
  int randomOffset = 0;  // chosen at the start, so that neighbours don't move together
  bool useRandomOffset = true;
  float staticOffset = 0;  // moves the centre up and to the right
  bool useY = true, useX = false;
  float flipFloat = 1;  // −1: down first
  // One full movement takes 2 × timeScaleDivide ÷ frequency seconds.
  float timeScaleDivide = 5;

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(Floater, Component, amplitude, frequency, useRandomOffset, staticOffset, useY, useX, flipFloat,
          timeScaleDivide)

 private:
  vec3 posOffset{0};  // centre of the movement
};
