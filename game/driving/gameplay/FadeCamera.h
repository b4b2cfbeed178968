#pragma once
#include "engine/interface/Widget.h"
#include "engine/motion/Curve.h"
#include "game/Game.h"

// Covers the whole screen in black and fades out, even while a menu has stopped the clock.
class FadeCamera : public Component {
 public:
  Curve FadeCurve;           // opacity over seconds
  bool blackScreen = false;  // stays black while this is set
  Ref<Group> cover;          // a black rectangle over everything

  FadeCamera();
  void Reset();  // starts again with a black screen
  void RedoFade() { Reset(); }

  void OnLateUpdate() override;
  MEMBERS(FadeCamera, Component, FadeCurve, blackScreen, cover, Reset)

 private:
  bool _done = false;
  float _time = 0;  // seconds since the start
};
