#pragma once
#include <functional>

#include "engine/scene/App.h"

// Steps the program until `over` holds, and tells whether it does. Work on other threads takes real time, so each frame
// gives it as much as a player's frame would, however busy the machine is.
inline bool StepUntil(engine::TestApp& app, const std::function<bool()>& over, float seconds = 30) {
  for (float t = 0; t < seconds && !over(); t += 0.05f) {
    app.Step(0.05f);
    engine::detail::WaitForPool(0.05f);
  }
  return over();
}
