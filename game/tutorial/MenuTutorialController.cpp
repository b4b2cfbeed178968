#include "game/tutorial/MenuTutorialController.h"

REGISTER(MenuTutorialController)

void MenuTutorialController::CheckContinueAction(MenuTutorial::MenuTutorialStep, const std::vector<Ref<Object>>&) {
  NotBuilt("MenuTutorialController::CheckContinueAction");
}

bool MenuTutorialController::VisualTutorialRunning() {
  if (Available()) NotBuilt("MenuTutorialController::VisualTutorialRunning");
  return false;
}
