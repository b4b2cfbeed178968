#pragma once
#include "game/Game.h"

// Makes room next to a toggle while it is on. Not used so far.
class PreferredWidthLerp : public Component {
 public:
  void SwitchPreferredSize(bool toggled);
  MEMBERS(PreferredWidthLerp, Component, SwitchPreferredSize)

 private:
  Routine Change(float width);
};
