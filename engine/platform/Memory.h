#pragma once
#include "engine/base/Event.h"

namespace engine {

// How short of memory the machine is. Somebody looks every other second once the first listener has been told of it.
class Memory {
 public:
  enum class Level { Unknown, Low, Medium, High, Critical };  // of use
  static Level LevelFor(float freeShare);                     // of all memory, 0 to 1
  static void Watch();
  static Event<Level> changed;  // on the main thread

  // The system clears memory for whoever touches it first, which costs the main thread a frame when a software renderer
  // takes some for a large picture. Before a scene loads, another thread is the first.
  static void MakeReady();
  // Whether so many bytes can be taken in one piece now. Else another thread sees to it: ask again until it can.
  static bool Ready(size_t bytes);
};

}  // namespace engine
