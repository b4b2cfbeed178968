#pragma once
#include <source_location>

#include "game/Game.h"

// Runs actions from other threads on the main thread, once per frame and in order. If one throws, the error is reported
// with the line that queued the action, and the others still run. To continue after a task, use Task::Then.
class MainThreadDispatcher {
 public:
  using From = std::source_location;
  static void Enqueue(std::function<void()> action, From from = From::current());
  static void Enqueue(std::function<void()> action, float delay, From from = From::current());  // seconds of game time
};
