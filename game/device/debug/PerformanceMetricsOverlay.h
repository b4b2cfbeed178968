#pragma once

// What a frame costs, what is there, and on what it runs, over the picture.
struct PerformanceMetricsOverlay {
  static inline bool ShowOverlay = false;
  static void Draw();
};
