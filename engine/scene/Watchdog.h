#pragma once
#include "engine/base/Event.h"

namespace engine {

// Detects when the game stops producing frames, and logs the main thread's stack as an error, so that crash reports
// contain it. Inactive before the first frame, while scenes load and while the program is paused. Under a debugger, it
// logs nothing. Start() has to be called on the main thread.
class Watchdog {
 public:
  static void Start(float seconds);  // longest time without a frame, above 0; call it again to change that
  static Event<float> stalled;       // raised on the main thread when frames continue, with the duration in seconds

  // Pauses the watchdog during work that is known to take long.
  struct Pause {
    Pause();
    ~Pause();
  };
};

}  // namespace engine
