#pragma once
#include "game/Game.h"

// An area without steering assistance, such as a ramp. Not used so far.
class SteeringHelperToggle : public Component {
 public:
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;
  MEMBERS(SteeringHelperToggle, Component)
};
