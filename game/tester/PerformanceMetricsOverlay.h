#pragma once

// Shows frame times, object counts and device information on top of the game.
struct PerformanceMetricsOverlay {
  static inline bool ShowOverlay = false;
  static void Draw();
};
