/*
 * Registers the upgrade button; its start and enable hooks are empty, so neither event changes
 * anything on it.
 */
#include "game/garage/panels/UpgradeButton.h"

#include "game/ui/components/GlowVisualsHelper.h"

REGISTER(UpgradeButton)

void UpgradeButton::SelectPart() { NotBuilt("UpgradeButton::SelectPart"); }
void UpgradeButton::UpgradePart() { NotBuilt("UpgradeButton::UpgradePart"); }
void UpgradeButton::SetState(bool) { NotBuilt("UpgradeButton::SetState"); }
void UpgradeButton::OnStart() {}
void UpgradeButton::OnEnable() {}
