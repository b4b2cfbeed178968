#pragma once

// The panel that F1 opens.
struct TesterPanel {
  static void MoveToNextCorner();  // of the screen, clockwise
};
