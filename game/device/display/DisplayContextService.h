#pragma once
#include "game/Game.h"

namespace StandardModules::UI::Orientation {

// Tells layouts what kind of display the game is shown on, and when that or its shape changes.
struct DisplayContextService {
  static inline Event<> Changed;          // the display, its size, its safe area, or the way it is held
  static inline bool IsFoldable = false;  // it can be folded, and the game looks after that
};

}  // namespace StandardModules::UI::Orientation
