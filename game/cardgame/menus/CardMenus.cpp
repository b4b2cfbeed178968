#include "game/cardgame/menus/PopupManager.h"
#include "game/cardgame/menus/StandardUIController.h"

REGISTER(StandardUIController)
REGISTER(PopupManager)

void PopupManager::OnCreate() {
  StrictSingleton::OnCreate();
  QvWindow::anyClosed.Add(this, &PopupManager::PopupClosed);
}

void PopupManager::PopupClosed() {
  if (waiting.empty()) return;
  const Action<> next = std::move(waiting.front());
  waiting.pop_front();
  next();
}
