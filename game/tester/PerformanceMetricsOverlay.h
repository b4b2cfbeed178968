#pragma once

// Shows over the picture what a frame costs, how many objects there are, and facts about the device.
struct PerformanceMetricsOverlay {
  static inline bool ShowOverlay = false;
  static void Draw();
};
