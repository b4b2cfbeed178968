// What the menu asks, tells and sells.
#include "game/cardgame/menus/RewardPopup.h"
#include "game/cardgame/menus/StandardUIController.h"
#include "game/shop/IAPItem.h"
#include "services/Store.h"

void StandardUIController::ShowGenericPopup(const GenericPopup::Question& question) {
  if (genericPopup) genericPopup->Show(question);
}

void StandardUIController::ShowRewardPopup(const CardCounts&, int, int, int, const std::string&, Action<>,
                                           const std::string&, const std::vector<int>&, const std::vector<int>&) {
  NotBuilt("StandardUIController::ShowRewardPopup");
}

void StandardUIController::ShowRewardPopup(const PlayerInfoStatic* card, int quantity, int coins, int gems,
                                           int eventTickets, const std::string& rewardTitle, Action<> okButtonCallback,
                                           const std::vector<int>& emotes, const std::vector<int>& avatars) {
  ShowRewardPopup(CardCounts{{card, quantity}}, coins, gems, eventTickets, rewardTitle, std::move(okButtonCallback), {},
                  emotes, avatars);
}

void StandardUIController::ShowUpgradePopup(const PlayerInfoStatic*, int, int, Action<>) {
  NotBuilt("StandardUIController::ShowUpgradePopup");
}
void StandardUIController::ShowUpgradedAllPopup(const CardCounts&, const std::string&, Action<>) {
  NotBuilt("StandardUIController::ShowUpgradedAllPopup");
}
void StandardUIController::ShowExperienceLevelUpPopup(int, int, float, float, Action<>) {
  NotBuilt("StandardUIController::ShowExperienceLevelUpPopup");
}
void StandardUIController::ShowSalePopup(const std::shared_ptr<CurrentSale>&, Action<>, Action<>, const std::string&) {
  NotBuilt("StandardUIController::ShowSalePopup");
}
void StandardUIController::ShowMultiSalePopup(const SaleList&, bool, const std::string&) {
  NotBuilt("StandardUIController::ShowMultiSalePopup");
}
void StandardUIController::ShowBattlePassPurchasePopup() {
  NotBuilt("StandardUIController::ShowBattlePassPurchasePopup");
}
void StandardUIController::ShowPinchPopup(bool, Action<>) { NotBuilt("StandardUIController::ShowPinchPopup"); }
void StandardUIController::ShowRatePopup() { NotBuilt("StandardUIController::ShowRatePopup"); }

// --- Purchases

// An earlier purchase that he has not confirmed yet is granted now: none may be lost.
void StandardUIController::ShowPurchaseSuccessOverlay(GrantPurchasedItems myCallback, const IAPItem& item, int index,
                                                      const std::string& payload, const std::string& receiptID,
                                                      const services::Product& product) {
  std::exchange(parkedPurchase, {})();
  parkedPurchase = [=] { myCallback(item, index, payload, receiptID, product); };
  ShowPart(purchaseSuccessOverlay, true);
}

void StandardUIController::HidePurchaseSuccessOverlay() {
  ShowPart(purchaseSuccessOverlay, false);
  std::exchange(parkedPurchase, {})();
}

void StandardUIController::CheckVIPFeatures() { NotBuilt("StandardUIController::CheckVIPFeatures"); }
void StandardUIController::BuyVipModePurchse() { NotBuilt("StandardUIController::BuyVipModePurchse"); }
void StandardUIController::OnPremiumCoopModePurchse() { NotBuilt("StandardUIController::OnPremiumCoopModePurchse"); }
