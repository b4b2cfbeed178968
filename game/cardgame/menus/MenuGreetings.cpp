// What greets the player when the menu opens.
#include "game/cardgame/menus/PopupManager.h"
#include "game/cardgame/menus/StandardUIController.h"

Routine StandardUIController::DisplayMainMenuPopups() {
  co_await Seconds(PopupManager::MENU_POPUP_DELAY);
  NotBuilt("StandardUIController::DisplayMainMenuPopups");
}

void StandardUIController::CheckVersionUpdate() { NotBuilt("StandardUIController::CheckVersionUpdate"); }
void StandardUIController::CheckSeasonEnd() { NotBuilt("StandardUIController::CheckSeasonEnd"); }
bool StandardUIController::SeasonActive() {
  NotBuilt("StandardUIController::SeasonActive");
  return true;
}
void StandardUIController::VerifyAndGiveGrant() { NotBuilt("StandardUIController::VerifyAndGiveGrant"); }
void StandardUIController::CheckDailyCheckInNotification() {
  NotBuilt("StandardUIController::CheckDailyCheckInNotification");
}
void StandardUIController::CheckExistingSales(bool) { NotBuilt("StandardUIController::CheckExistingSales"); }
void StandardUIController::ShowExistingSalePopup(const std::shared_ptr<CurrentSale>&) {
  NotBuilt("StandardUIController::ShowExistingSalePopup");
}
void StandardUIController::SetPopupSaleGracePeriod(int) { NotBuilt("StandardUIController::SetPopupSaleGracePeriod"); }
void StandardUIController::CheckPointEvent() { NotBuilt("StandardUIController::CheckPointEvent"); }
void StandardUIController::CheckForRemoteConfigPopup() { NotBuilt("StandardUIController::CheckForRemoteConfigPopup"); }
void StandardUIController::CheckCustomPopup() { NotBuilt("StandardUIController::CheckCustomPopup"); }
void StandardUIController::CheckRateDialog() { NotBuilt("StandardUIController::CheckRateDialog"); }
void StandardUIController::CheckCosmeticUnlocks() { NotBuilt("StandardUIController::CheckCosmeticUnlocks"); }
void StandardUIController::SetReturningFromGameParticles() {
  NotBuilt("StandardUIController::SetReturningFromGameParticles");
}
