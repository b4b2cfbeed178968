#pragma once
#include "game/Game.h"

// Counts seconds while the game has the focus and isn't paused.
class StartupElapsedTime {
 public:
  void Begin(bool hasFocus) {
    *this = {};
    focused = hasFocus;
    started = true;
    countedUntil = Time::RealNow();
  }
  bool HasStarted() const { return started; }
  bool HasFocus() const { return focused; }
  double Seconds() const {
    return countedSeconds + (started && focused && !paused ? Time::RealNow() - countedUntil : 0);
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
    countedUntil = Time::RealNow();
  }

  bool started = false, focused = true, paused = false;
  double countedSeconds = 0;
  double countedUntil = 0;  // real time
};
