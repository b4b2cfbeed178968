#include "game/cards/windows/MenuToast.h"

#include "game/cards/menus/StandardUIController.h"

void AnswerInMenu(const std::string& message) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->toasterManager && !message.empty()) menus->toasterManager->Answer(message);
}

void ToastInMenu(const std::string& message) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->toasterManager && !message.empty()) menus->toasterManager->Toast(message);
}
