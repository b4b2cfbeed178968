#pragma once
#include "engine/base/Event.h"

namespace engine {

// Detects when the machine runs low on memory: after Watch(), a thread checks this every two seconds. Also makes the
// system provide memory in advance, so that the main thread doesn't have to wait for it.
class Memory {
 public:
  enum class Level { Unknown, Low, Medium, High, Critical };  // how much memory is in use
  static Level LevelFor(float freeFraction);                  // fraction of all memory
  static void Watch();
  static Event<Level> changed;  // on the main thread

  // The system only provides memory when it is first written to. With a software renderer, this costs the main thread a
  // whole frame when a large texture is created. Call this before loading a scene, so that another thread does it
  // instead.
  static void Prefault();
  // Whether this many bytes can be allocated in one piece without that delay. If not, another thread prepares them:
  // call this again until it returns true.
  static bool Ready(size_t bytes);
};

}  // namespace engine
