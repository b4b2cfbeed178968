// What the shop's neighbours promise to others and do not keep yet.
#include "game/cardgame/record/MiniChestWindow.h"
#include "game/cardgame/record/UpgradeAll.h"
#include "game/ui/windows/Tooltip.h"

REGISTER(UpgradeAll)
REGISTER(MiniChestWindow)

bool UpgradeAll::UpgradeAllUnlocked() {
  NotBuilt("UpgradeAll::UpgradeAllUnlocked");
  return {};
}
void UpgradeAll::RefreshUpgradeAllDisplay() { NotBuilt("UpgradeAll::RefreshUpgradeAllDisplay"); }
void UpgradeAll::UpgradeAllCards() { NotBuilt("UpgradeAll::UpgradeAllCards"); }
void UpgradeAll::ContinueUpgradeAll() { NotBuilt("UpgradeAll::ContinueUpgradeAll"); }
void MiniChestWindow::SetInfo(const ChestInfo&, bool) { NotBuilt("MiniChestWindow::SetInfo"); }
void MiniChestWindow::Close() { NotBuilt("MiniChestWindow::Close"); }
