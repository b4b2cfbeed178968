#include "game/cards/windows/MenuToast.h"

#include "game/cards/windows/ToasterManager.h"

void ToastInMenuNow(const std::string& message) {
  if (ToasterManager::OfMenu && !message.empty()) ToasterManager::OfMenu->ShowNow(message);
}

void ToastInMenu(const std::string& message) {
  if (ToasterManager::OfMenu && !message.empty()) ToasterManager::OfMenu->Toast(message);
}
