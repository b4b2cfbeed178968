#include "game/cards/windows/PopupControl.h"

REGISTER(PopupControl)

void PopupControl::OnEnable() {
  closeAll.Add(this, &PopupControl::ForceClose);
  anyEnabled.Raise(*this);
}

void PopupControl::OnDisable() { closeAll.Remove(this, &PopupControl::ForceClose); }

void PopupControl::Close() {
  if (Enabled() && !manualCloseOnly && !allManualClose) ForceClose();
}

void PopupControl::ForceClose() {
  if (!CloseButton) return;
  const Ref<Button> button = CloseButton;
  button->click();
  if (button) button->onClick.Raise();
}
