#include "game/cards/store/deals/ShopCardLocked.h"

#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

REGISTER(ShopCardLocked)

void ShopCardLocked::Init(int arena) {
  unlockArena = arena;
  SetText(unlocksAtText, SayTagged("txtUnlocksAtArena", "Unlocks at Arena {0}", arena));
}

void ShopCardLocked::OnShopCardClick() {
  if (unlockArena > 0) ToastInMenu(SayTagged("txtSlotUnlocksAt", "This slot unlocks at Arena {0}!", unlockArena));
}
