#include "game/cardgame/store/season/BattlePassButton.h"
#include "game/cardgame/store/season/BattlePassNewSeasonPopup.h"
#include "game/cardgame/store/season/ShopCardBattlePass.h"

REGISTER(BattlePassNewSeasonPopup)
REGISTER(BattlePassButton)
REGISTER(ShopCardBattlePass)

void BattlePassNewSeasonPopup::OpenBattlePass() { NotBuilt("BattlePassNewSeasonPopup::OpenBattlePass"); }
void BattlePassNewSeasonPopup::OnStart() { NotBuilt("BattlePassNewSeasonPopup::OnStart"); }

void BattlePassButton::UpdateButtonDisplay() { NotBuilt("BattlePassButton::UpdateButtonDisplay"); }
void BattlePassButton::OnBattlePassBtnClick() { NotBuilt("BattlePassButton::OnBattlePassBtnClick"); }
void BattlePassButton::OnEnable() {}
void BattlePassButton::OnStart() { UpdateButtonDisplay(); }
void BattlePassButton::OnUpdate() {}

void ShopCardBattlePass::UpdateDisplay() { NotBuilt("ShopCardBattlePass::UpdateDisplay"); }
void ShopCardBattlePass::PurchaseButtonClick() { NotBuilt("ShopCardBattlePass::PurchaseButtonClick"); }
void ShopCardBattlePass::OnEnable() {}
void ShopCardBattlePass::OnStart() { UpdateDisplay(); }
void ShopCardBattlePass::OnUpdate() {}
