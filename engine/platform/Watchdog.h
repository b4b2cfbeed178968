#pragma once
#include "engine/base/Event.h"

namespace engine {

// A thread that notices when frames stop coming. It writes to the crash log's place, the error log, what the main thread
// is doing at that moment. It rests before the first frame, while scenes load, while the program is paused and below a
// debugger.
class Watchdog {
 public:
  static void Start(float seconds);  // of standstill that count; again: another number
  static Event<float> stalled;       // on the main thread, once frames come again: seconds it took

  // Work that is known to take long.
  struct Rest {
    Rest();
    ~Rest();
  };
};

}  // namespace engine
