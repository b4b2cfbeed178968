#pragma once
#include "game/Game.h"

// Handles the back key in the card game's menu, whose windows aren't on the dialog stack of AndroidBackButtonHandler.
// If no window is open, it asks whether to quit.
class MenuInputManager : public Component {
 public:
  static bool BackPress();  // in this frame; false while a guide shows something and no window is open
  void QuitGamePopup();
  void QuitGame();

  void OnUpdate() override;
  MEMBERS(MenuInputManager, Component, QuitGamePopup, QuitGame)
};
