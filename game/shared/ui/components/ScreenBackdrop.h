#pragma once
#include "game/Game.h"

// Stretches its rectangle over the whole screen, and a little beyond the edges, whatever panel it belongs to.
// Not used so far.
class ScreenBackdrop : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr float EdgeBleedPixels = 2;
  void FitToScreen();
  void OnEnable() override { FitToScreen(); }
  void OnLateUpdate() override { FitToScreen(); }
  MEMBERS(ScreenBackdrop, Component)
};
