#include "game/shared/core/TimeHold.h"

#include "game/Game.h"

namespace {

std::map<const TimeHold*, float> speedByHold;
float originalSpeed = 1;  // Time::scale before the first hold

void ApplyHolds() {
  Time::scale = speedByHold.empty() ? originalSpeed : INFINITY;
  for (const auto& [hold, speed] : speedByHold) Time::scale = std::min(Time::scale, speed);
}

}  // namespace

void TimeHold::Hold(float speed) {
  if (speedByHold.empty()) originalSpeed = Time::scale;
  speedByHold[this] = speed;
  ApplyHolds();
}

void TimeHold::Release() {
  if (speedByHold.erase(this)) ApplyHolds();
}

bool TimeHold::Holding() const { return speedByHold.contains(this); }
