#pragma once

// The panel that lists all options for testers. F1 opens it.
struct TesterPanel {
  static void MoveToNextCorner();  // of the screen, clockwise
};
