#include "game/cardgame/menus/quests/QuestsWindow.h"

REGISTER(QuestsWindow)

void QuestsWindow::SetFTUEParameters(vec2, const std::string&, vec2, int) {
  NotBuilt("QuestsWindow::SetFTUEParameters");
}
