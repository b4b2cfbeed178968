// What guides hear from the floors below, which don't know them.
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/windows/QvWindow.h"

void MenuTutorialController::Listen() {
  QvWindow::anyClosing.Add(this, [this] { CheckContinueAction(MenuTutorialStep::PopupClosed); });
  PopupControl::anyEnabled.Add(this, [](PopupControl& popup) {
    if (VisualTutorialRunning()) popup.SetManualClose(true);
  });
}
