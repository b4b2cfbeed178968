#include "game/cards/arenas/UpgradeListener.h"

#include "game/cards/menus/MenuPages.h"
#include "game/cards/record/Inventory.h"

REGISTER(UpgradeListener)

void UpgradeListener::OnEnable() {
  Subscribe(Inventory::OnNumUpgradeChange, &UpgradeListener::CountChanged);
  if (PageToggle) Subscribe(PageToggle->OnStateUpdate, &UpgradeListener::PageChanged);
}

void UpgradeListener::OnStart() {
  CountChanged(Inventory::FinishedLoading() ? int(Inventory::Instance()->upgradeableCards.size()) : 0);
}

void UpgradeListener::CountChanged(int count) {
  upgradableCards = count;
  Show(count);
}

void UpgradeListener::Show(int count) const {
  ShowPart(upgradenotificationObject, count != 0);
  SetText(upgradeText, std::to_string(count));
}
