#include "game/shared/core/TimeHold.h"

#include "game/Game.h"

namespace {

std::map<const TimeHold*, float> holds;  // how fast time may run
float freeSpeed = 1;                     // while nobody holds it

void ApplyHolds() {
  Time::scale = holds.empty() ? freeSpeed : INFINITY;
  for (const auto& [hold, speed] : holds) Time::scale = std::min(Time::scale, speed);
}

}  // namespace

void TimeHold::Hold(float speed) {
  if (holds.empty()) freeSpeed = Time::scale;
  holds[this] = speed;
  ApplyHolds();
}

void TimeHold::Release() {
  if (holds.erase(this)) ApplyHolds();
}

bool TimeHold::Holding() const { return holds.contains(this); }
