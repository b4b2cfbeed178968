#include "game/ui/MenuInputManager.h"

REGISTER(MenuInputManager)
bool MenuInputManager::BackPress() {
  NotBuilt("MenuInputManager::BackPress");
  return {};
}
void MenuInputManager::QuitGamePopup() { NotBuilt("MenuInputManager::QuitGamePopup"); }
void MenuInputManager::QuitGame() { NotBuilt("MenuInputManager::QuitGame"); }
