#include "game/shared/core/TimeHold.h"

#include "game/Game.h"

namespace {

std::map<const TimeHold*, float> holds;  // highest allowed speed
float originalSpeed = 1;                 // while there are no holds

void ApplyHolds() {
  Time::scale = holds.empty() ? originalSpeed : INFINITY;
  for (const auto& [hold, speed] : holds) Time::scale = std::min(Time::scale, speed);
}

}  // namespace

void TimeHold::Hold(float speed) {
  if (holds.empty()) originalSpeed = Time::scale;
  holds[this] = speed;
  ApplyHolds();
}

void TimeHold::Release() {
  if (holds.erase(this)) ApplyHolds();
}

bool TimeHold::Holding() const { return holds.contains(this); }
