#pragma once

// Checks whether the player is busy. Use it before showing something that the player hasn't asked for.
struct Attention {
  static bool IsCountdownVisible();  // a countdown or other large text is on screen
  static bool IsWindowOpen();        // a popup, dialog or transaction is open, on any screen
  static bool IsNoticeVisible();     // a notice is shown, or notices are on hold
  // From loading a mission to its result, paused or not. In free roaming only while steering, or if a race is about to
  // start.
  static bool IsDriving();
  static bool IsFree();  // none of these, and no loading screen
};
