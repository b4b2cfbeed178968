#include "game/cardgame/menus/RecordsWindow.h"

#include "game/cardgame/menus/Notifiable.h"

REGISTER(RecordsWindow)

void RecordsWindow::NotifyContainer(NotifyOption container, bool notify) {
  if (container == NotifyOption::Avatars) notifyAvatar = notify;
  if (container == NotifyOption::Emotes) notifyEmotes = notify;
}
