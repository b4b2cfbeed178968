#pragma once

// The panel behind F1.
struct TesterPanel {
  static void MoveToNextCorner();  // of the screen, clockwise
};
