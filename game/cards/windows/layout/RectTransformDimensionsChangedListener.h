#pragma once
#include "game/Game.h"

// Deactivates its object if its size changes while none of its children are active. Not used so far.
class RectTransformDimensionsChangedListener : public Component {
 public:
  void OnResize() override;
  MEMBERS(RectTransformDimensionsChangedListener, Component)

 private:
  Routine SwitchOff();
};
