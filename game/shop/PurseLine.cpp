#include "game/shop/PurseLine.h"

#include "game/save/player/PlayerInfo.h"
#include "game/screens/TopMenuBar.h"

REGISTER(PurseLine)

void PurseLine::OnUpdate() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  if (coins) coins->SetWords(TopMenuBar::ShortNumber(player->Coin()));
  if (diamonds) diamonds->SetWords(TopMenuBar::ShortNumber(player->Diamond()));
}
