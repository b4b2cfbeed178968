#pragma once
#include <functional>

#include "engine/scene/App.h"

// Steps the game until `done` returns true, and returns whether it did within `seconds` of game time. Work on other
// threads takes real time, so after each step of 0.05 s it gets up to 0.05 s to finish.
inline bool StepUntil(engine::TestApp& app, const std::function<bool()>& done, float seconds = 30) {
  for (float t = 0; t < seconds && !done(); t += 0.05f) {
    app.Step(0.05f);
    engine::detail::WaitForPool(0.05f);
  }
  return done();
}
