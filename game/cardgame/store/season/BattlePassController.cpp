#include "game/cardgame/store/season/BattlePassController.h"

REGISTER(BattlePassController)

const BattlePassData* BattlePassController::PassData() { return nullptr; }
int BattlePassController::BattlePassTierCount() { return 0; }
int BattlePassController::BattlePassTierLength() { return 1; }
int BattlePassController::UnlockedTierPrice() { return 99999999; }
int BattlePassController::BattlePassPlusTiers() { return 0; }
int BattlePassController::BattlePassDailyLimit() { return 0; }
void BattlePassController::LoadTiers() { NotBuilt("BattlePassController::LoadTiers"); }
void BattlePassController::ReloadTiers() { NotBuilt("BattlePassController::ReloadTiers"); }
int BattlePassController::FirstClaimableIndex(bool) { return tiersLoaded ? firstClaimableIndex : 0; }
bool BattlePassController::IsAccumulatingBank(bool) const { return false; }
int BattlePassController::PassEmote() const { return -1; }
void BattlePassController::OnRewardBtnClicked(bool, int) { NotBuilt("BattlePassController::OnRewardBtnClicked"); }
