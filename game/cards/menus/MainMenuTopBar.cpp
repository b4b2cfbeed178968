#include "game/cards/menus/MainMenuTopBar.h"

REGISTER(MainMenuTopBar)

void MainMenuTopBar::ControlButtons(bool dropDownActive) {
  ShowPart(DropDownButton, dropDownActive);
  ShowPart(SettingsButton, !dropDownActive);
}
