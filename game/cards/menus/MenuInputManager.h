#pragma once
#include "game/Game.h"

// The back key of menus that lie on no dialog stack. With no window open it asks whether to quit.
class MenuInputManager : public Component {
 public:
  static bool BackPress();  // in this frame; a guide holds it back while no window is open
  void QuitGamePopup();
  void QuitGame();

  void OnUpdate() override;
  MEMBERS(MenuInputManager, Component, QuitGamePopup, QuitGame)
};
