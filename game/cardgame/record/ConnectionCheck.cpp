#include "game/cardgame/record/ConnectionCheck.h"

#include "game/cardgame/menus/MenuToast.h"
#include "game/core/text/LocalizationManager.h"
#include "game/startup/QvGameManager.h"

bool ConnectionCheck() {
  QvGameManager* game = QvGameManager::IfAvailable();
  if (game && game->ConnectionCheck()) return true;
  ToastInMenu(LocalizationManager::Translate("txtCheckInternetMsg", "Please check your internet connection."));
  return false;
}
