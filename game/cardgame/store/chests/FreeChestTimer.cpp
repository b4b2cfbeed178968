#include "game/cardgame/store/chests/FreeChestTimer.h"

REGISTER(FreeChestTimer)

int FreeChestTimer::NumFreeChests() const {
  NotBuilt("FreeChestTimer::NumFreeChests");
  return {};
}
void FreeChestTimer::ChestClick() { NotBuilt("FreeChestTimer::ChestClick"); }
