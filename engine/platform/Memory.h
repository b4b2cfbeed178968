#pragma once
#include "engine/base/Event.h"

namespace engine {

// How short of memory the machine is. After Watch() a thread looks every two seconds.
class Memory {
 public:
  enum class Level { Unknown, Low, Medium, High, Critical };  // how much of it is in use
  static Level LevelFor(float freeShare);                     // of all memory, 0 to 1
  static void Watch();
  static Event<Level> changed;  // on the main thread

  // The system clears memory when it is first touched, which costs the main thread a frame when a software renderer
  // takes some for a large picture. Before a scene loads, another thread touches it first.
  static void MakeReady();
  // Whether this many bytes can be taken in one piece without that wait. If not, another thread prepares them: ask
  // again until they are ready.
  static bool Ready(size_t bytes);
};

}  // namespace engine
