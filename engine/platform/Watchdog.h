#pragma once
#include "engine/base/Event.h"

namespace engine {

// A thread that notices when frames stop coming. It logs as an error what the main thread is doing at that moment, so
// that crash reports contain it. It rests before the first frame, while scenes load, while the program is paused and
// under a debugger. It watches the thread that calls `Start`.
class Watchdog {
 public:
  static void Start(float seconds);  // above 0; a longer time without a frame is a stall. Another call changes it
  static Event<float> stalled;       // on the main thread, once frames come again: seconds it took

  // Work that is known to take long.
  struct Rest {
    Rest();
    ~Rest();
  };
};

}  // namespace engine
