#include "game/cards/windows/PopupControl.h"

#include "game/cards/guides/MenuTutorialController.h"

REGISTER(PopupControl)

void PopupControl::OnEnable() {
  MenuTutorialController::ClosePopupListenerE.Add(this, &PopupControl::ForceClose);
  if (MenuTutorialController::VisualTutorialRunning()) manualCloseOnly = true;
}

void PopupControl::OnDisable() { MenuTutorialController::ClosePopupListenerE.Remove(this, &PopupControl::ForceClose); }

void PopupControl::Close() {
  if (Enabled() && !manualCloseOnly && !allManualClose) ForceClose();
}

void PopupControl::ForceClose() {
  if (!CloseButton) return;
  const Ref<Button> button = CloseButton;
  button->click();
  if (button) button->onClick.Raise();
}
