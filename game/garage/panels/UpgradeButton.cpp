#include "game/garage/panels/UpgradeButton.h"

REGISTER(UpgradeButton)

void UpgradeButton::SetState(bool) { NotBuilt("UpgradeButton::SetState"); }
void UpgradeButton::UpgradePart() { NotBuilt("UpgradeButton::UpgradePart"); }
