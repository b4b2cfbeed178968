#pragma once
#include "game/Game.h"

// Waits for routines. Not used so far.

// Waits until the frame has been drawn. Without graphics nothing is drawn, and it waits for the next frame.
struct WaitForEndOfFrameWrap {
  static Wait QvWaitForEndOfFrame() {
    if (App::headless) return NextFrame();
    return EndOfFrame();
  }
};

// Waits until a condition is met, or this many seconds of game time have passed.
struct WaitUntilWithTimeout : Wait {
  WaitUntilWithTimeout(std::function<bool()> condition, int seconds) {
    over = [myCondition = std::move(condition), timeRemaining = float(seconds)]() mutable {
      timeRemaining -= Time::delta;
      return myCondition() || timeRemaining <= 0;
    };
  }
};
