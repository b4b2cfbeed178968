#pragma once

// Checks whether the player is busy. Use it before showing something that the player hasn't asked for.
struct Attention {
  static bool IsCountdownVisible();  // a countdown or other large text is on screen
  static bool IsWindowOpen();        // a popup, dialog or transaction is open, on any screen
  static bool IsNoticeVisible();     // a notice is shown, or notices are on hold
  // Returns true from the loading of a mission to its result, even while it is paused. In free roaming, returns true
  // only while the player is steering, or has been matched for a live race.
  static bool IsDriving();
  static bool IsFree();  // none of these, and no loading screen
};
