#include "game/cards/store/popups/CustomPopup.h"

#include "engine/platform/OpenAddress.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/windows/PopupControl.h"
#include "services/Settings.h"

REGISTER(CustomPopup)

void CustomPopup::OnEnable() {
  QvWindow::OnEnable();
  if (popupControl) popupControl->SetManualClose(manualCloseOnly);
}

void CustomPopup::Follow(const std::string& link) {
  if (!link.empty()) OpenAddress(link);
  if (closeOnButtonPress) CloseWindow();
}

void CustomPopup::GoToDiscord() { Follow(Settings::Text("community.chat")); }
void CustomPopup::GoToReddit() { Follow(Settings::Text("community.forum")); }

void CustomPopup::GoToEvents() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->mainNavPagination) menus->mainNavPagination->ChangePage(StandardMenuPage::Events);
  CloseWindow();
}
