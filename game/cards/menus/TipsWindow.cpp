#include "game/cards/menus/TipsWindow.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/windows/PopupControl.h"
#include "game/cards/windows/QvWindow.h"

REGISTER(TipsWindow)

void TipsWindow::OnCreate() {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  QvWindow* window = Get<QvWindow>();
  if (!window || !guides || !guides->TutorialActive()) return;
  window->animateOnEnable = window->animateOnClose = false;
  window->FinishClose();
}

void TipsWindow::OnEnable() {
  if (popupControl) popupControl->SetManualClose(true);
  if (!msv) return;
  Subscribe(msv->onScrollToPage, &TipsWindow::ShowNav);
  Subscribe(msv->onScrollEnded, &TipsWindow::ShowNav);
  ShowNav();
}

void TipsWindow::ShowNav() {
  if (!msv) return;
  ShowPart(nextButton, msv->CurrentPage() < msv->PageCount() - 1);
  ShowPart(prevButton, msv->CurrentPage() > 0);
}
