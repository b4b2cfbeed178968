#include "game/cardgame/store/chests/ChestPurchaseWindow.h"

REGISTER(ChestPurchaseWindow)

void ChestPurchaseWindow::Initialize(ChestInfo&, int, const Ref<Image>&, bool, bool, ChestOrigin) {
  NotBuilt("ChestPurchaseWindow::Initialize");
}
void ChestPurchaseWindow::InitializeSlotChest(ChestInfo&, int, ChestSlotPrefab&) {
  NotBuilt("ChestPurchaseWindow::InitializeSlotChest");
}
bool ChestPurchaseWindow::Chest_ReadyToOpen() const {
  NotBuilt("ChestPurchaseWindow::Chest_ReadyToOpen");
  return {};
}
bool ChestPurchaseWindow::Chest_InCountdown() const {
  NotBuilt("ChestPurchaseWindow::Chest_InCountdown");
  return {};
}
int ChestPurchaseWindow::Chest_TimeToOpen() const {
  NotBuilt("ChestPurchaseWindow::Chest_TimeToOpen");
  return {};
}
