#pragma once
#include "game/Game.h"

// Counts seconds while the game has the focus and isn't paused.
class StartupElapsedTime {
 public:
  void Begin(bool hasFocus) {
    *this = {};
    focused = hasFocus;
    started = true;
    lastCounted = Time::RealNow();
  }
  bool HasStarted() const { return started; }
  bool HasFocus() const { return focused; }
  double Seconds() const {
    return countedSeconds + (started && focused && !paused ? Time::RealNow() - lastCounted : 0);
  }
  void SetFocus(bool hasFocus) {
    Accumulate();
    focused = hasFocus;
  }
  void SetPaused(bool isPaused) {
    Accumulate();
    paused = isPaused;
  }

 private:
  void Accumulate() {
    countedSeconds = Seconds();
    lastCounted = Time::RealNow();
  }

  bool started = false, focused = true, paused = false;
  // `lastCounted` is the real time up to which `countedSeconds` has been added up.
  double countedSeconds = 0, lastCounted = 0;
};
