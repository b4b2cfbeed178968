#pragma once
#include "engine/interface/Widget.h"
#include "engine/motion/Curve.h"
#include "game/Game.h"

// Covers the whole picture in black and fades away, also while a menu has stopped the clock.
class FadeCamera : public Component {
 public:
  Curve FadeCurve;           // opacity over seconds
  bool blackScreen = false;  // stays black as long as this is set
  Ref<Group> cover;          // a black rectangle over everything

  FadeCamera();
  void Reset();  // begins again, black
  void RedoFade() { Reset(); }

  void OnLateUpdate() override;
  MEMBERS(FadeCamera, Component, FadeCurve, blackScreen, cover, Reset)

 private:
  bool _done = false;
  float _time = 0;  // seconds since it began
};
