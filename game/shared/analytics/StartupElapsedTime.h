#pragma once
#include "game/Game.h"

// Counts seconds while the game has the focus and isn't paused.
class StartupElapsedTime {
 public:
  void Begin(bool hasFocus) {
    *this = {};
    focused = hasFocus;
    started = true;
    lastActive = Time::RealNow();
  }
  bool HasStarted() const { return started; }
  bool HasFocus() const { return focused; }
  double Seconds() const { return active + (started && focused && !paused ? Time::RealNow() - lastActive : 0); }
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
    active = Seconds();
    lastActive = Time::RealNow();
  }

  bool started = false, focused = true, paused = false;
  double active = 0, lastActive = 0;
};
