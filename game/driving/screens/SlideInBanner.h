#pragma once
#include "game/Game.h"

// A banner that slides in from the left whenever it is shown during play. Not used so far.
class SlideInBanner : public Component {
 public:
  static constexpr bool isUI = true;
  void SlideIn();
  void OnStart() override { SlideIn(); }
  void OnEnable() override { SlideIn(); }
  void OnDisable() override { sliding.Stop(); }
  MEMBERS(SlideInBanner, Component)

 private:
  Routine Slide();
  RoutineHandle sliding;
};
