#include "game/cardgame/store/chests/SupportChestController.h"

REGISTER(SupportChestHelper)
REGISTER(SupportChestController)

void SupportChestHelper::SetLastMatchData(MatchResult, MatchType, bool) {
  NotBuilt("SupportChestHelper::SetLastMatchData");
}
void SupportChestController::OnReturnToMenu() { NotBuilt("SupportChestController::OnReturnToMenu"); }
void SupportChestController::CheckOfferSale() { NotBuilt("SupportChestController::CheckOfferSale"); }
void SupportChestController::ShowSupportChestPopup() { NotBuilt("SupportChestController::ShowSupportChestPopup"); }
void SupportChestController::ShowCurrentSalePopup() { NotBuilt("SupportChestController::ShowCurrentSalePopup"); }
void SupportChestController::ShowMultiSalePopup(const std::vector<std::shared_ptr<CurrentSale>>&) {
  NotBuilt("SupportChestController::ShowMultiSalePopup");
}
void SupportChestController::ShowExistingSalePopup(std::shared_ptr<CurrentSale>) {
  NotBuilt("SupportChestController::ShowExistingSalePopup");
}
void SupportChestController::UpdateCurrentSale() { NotBuilt("SupportChestController::UpdateCurrentSale"); }
