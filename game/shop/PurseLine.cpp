#include "game/shop/PurseLine.h"

#include "game/save/player/PlayerInfo.h"
#include "game/screens/TopMenuBar.h"

REGISTER(PurseLine)

void PurseLine::OnUpdate() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  Write(coins, TopMenuBar::ShortNumber(player->Coin()));
  Write(diamonds, TopMenuBar::ShortNumber(player->Diamond()));
}
