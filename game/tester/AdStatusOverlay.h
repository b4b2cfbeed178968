#pragma once

// Shows the status of all ads on top of the game, while the option "ShowAdEventGui" is on.
struct AdStatusOverlay {
  static bool Shown();  // if so, it also starts recording the status
  static void Draw();
};
