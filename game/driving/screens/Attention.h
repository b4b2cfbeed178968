#pragma once

// Checks whether the player is busy. Anything that pops up by itself asks this first.
struct Attention {
  static bool OnCountdown();  // a countdown or other large text is on screen
  static bool OnWindow();     // a popup, dialog or transaction is open, on any screen
  static bool OnNotice();     // a notice is shown, or notices are on hold
  // From loading a mission to its result, paused or not. In free roaming only while steering, or if a race is about to
  // start.
  static bool OnRoad();
  static bool Free();  // none of these, and no loading screen
};
