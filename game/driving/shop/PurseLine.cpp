#include "game/driving/shop/PurseLine.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/TopMenuBar.h"

REGISTER(PurseLine)

void PurseLine::OnUpdate() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  SetText(coins, TopMenuBar::ShortNumber(player->Coin()));
  SetText(diamonds, TopMenuBar::ShortNumber(player->Diamond()));
}
