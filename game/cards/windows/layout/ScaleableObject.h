#pragma once
#include "engine/motion/Curve.h"
#include "game/Game.h"

// Scales a part of a screen up from zero, or down to it. Not used so far.
class ScaleableObject : public Component {
 public:
  Ref<Transform> scaleObject;
  Curve scaleCurve = Curve::EaseInOut();
  float scaleLength = 0.2f;  // seconds

  void ScaleObject(bool scaleIn);
  void OnDisable() override { StopRoutines(); }
  MEMBERS(ScaleableObject, Component, scaleObject, scaleCurve, scaleLength, ScaleObject)

 private:
  Routine Scale(bool scaleIn);
};
