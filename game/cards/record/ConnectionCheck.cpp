#include "game/cards/record/ConnectionCheck.h"

#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"

bool ConnectionCheck() {
  QvGameManager* game = QvGameManager::IfAvailable();
  if (game && game->ConnectionCheck()) return true;
  ToastInMenu(SayTagged("txtCheckInternetMsg", "Please check your internet connection."));
  return false;
}
