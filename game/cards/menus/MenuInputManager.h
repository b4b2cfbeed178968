#pragma once
#include "game/Game.h"

// Handles the back key in the card game's menu, whose windows aren't on the dialog stack of AndroidBackButtonHandler.
// If no window is open, it asks whether to quit.
class MenuInputManager : public Component {
 public:
  // Whether the back key was pressed in this frame. While a guide shows something, it only counts if a window is open.
  static bool BackPress();
  void QuitGamePopup();
  void QuitGame();

  void OnUpdate() override;
  MEMBERS(MenuInputManager, Component, QuitGamePopup, QuitGame)
};
