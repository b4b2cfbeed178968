#pragma once
#include "game/Game.h"

// The back key of menus that lie on no dialog stack.
class MenuInputManager : public Component {
 public:
  static bool BackPress();  // in this frame, and nothing else wants it
  void QuitGamePopup();
  void QuitGame();
  MEMBERS(MenuInputManager, Component, QuitGamePopup, QuitGame)
};
