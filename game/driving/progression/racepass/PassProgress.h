#pragma once
#include <string>

// The player's level in the season pass and the progress to the next one, as shown on screens. Both stop at the last
// level of the pass, even if the player has more points.
struct PassProgress {
  int level;
  float fraction;      // progress to the next level, 0 to 1
  std::string points;  // points since the last level, out of those needed for the next, such as "12/25"

  static PassProgress Now();
};
