#pragma once

// What the advertisements are doing, over the picture, while the option "ShowAdEventGui" is on.
struct AdStatusOverlay {
  static bool Shown();
  static void Draw();
};
