#include "game/cards/windows/MenuToast.h"

#include "game/cards/windows/ToasterManager.h"

void AnswerInMenu(const std::string& message) {
  if (ToasterManager::OfMenu && !message.empty()) ToasterManager::OfMenu->Answer(message);
}

void ToastInMenu(const std::string& message) {
  if (ToasterManager::OfMenu && !message.empty()) ToasterManager::OfMenu->Toast(message);
}
