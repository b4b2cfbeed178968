#pragma once
#include "game/Game.h"

// The bar above all pages of the card game's menu.
class MainMenuTopBar : public Component {
 public:
  Ref<SceneObject> DropDownButton, SettingsButton;

  void ControlButtons(bool dropDownActive);  // shows either the drop-down button or the settings button
  MEMBERS(MainMenuTopBar, Component, DropDownButton, SettingsButton)
};
