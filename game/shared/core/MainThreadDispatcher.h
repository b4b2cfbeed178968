#pragma once
#include <source_location>

#include "game/Game.h"

// Brings work of other threads to the main thread, once per frame and in order. A failing action is reported with the
// place it came from; the others still run. For what follows a task, see Task::Then.
class MainThreadDispatcher {
 public:
  using From = std::source_location;
  static void Enqueue(std::function<void()> action, From from = From::current());
  static void Enqueue(std::function<void()> action, float delay, From from = From::current());  // s of game time
};
