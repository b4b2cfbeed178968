#pragma once
#include "game/shared/shop/Purchaser.h"

// Gives the player what he has paid for, once: the order's number is stored with his balances before the store hears
// that the order is done. An order that could not be stored stays open and comes again.
class PurchaseItemController : public Component {
 public:
  static constexpr int order = -1;  // hears of an order before ShopListener, which then asks IsRepeated
  static inline Ref<PurchaseItemController> Instance;

  void PurchaseCoin(int amount, const std::string& productID);
  void PurchaseDiamond(int amount, const std::string& productID);
  void PurchasePackage(const std::string& productID, int currency, int premiumCurrency);
  void PurchaseEventAttempts(int amount, const std::string& productID);
  void PurchaseKeysPackage(const std::string& productID, int bronzeKeys, int silverKeys, int goldKeys);
  bool PurchaseRacePassForThisSeason(const std::string& productID);  // false: there is no season
  void PurchaseStarterPack(const std::string& productID);
  void AddFreeBonusSubscriptionCar(const std::string& productId);

  // True for a pass or a starter pack that the player has: he needs no second one.
  static bool HasForGood(const std::string& productId);

  // True for the last order when it had been granted before, but the store could not be told. It counts as no new
  // purchase.
  bool IsRepeated(const std::string& productId) const { return repeated == productId; }

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(PurchaseItemController, Component)

 private:
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receiptID,
                         const services::Product& product);
  void OnItemRestored(const IAPItem& item, const services::Product& product);
  void OnPurchaseFailed(const std::string& failMsg, const std::string& id);
  Routine ShowProcessing();
  void HideProcessing();
  void GrantWhatTheCloudLacks();
  void Settle(const IAPItem& item, const services::Product& product);
  Routine Confirm(services::Product product);
  bool Grant(const IAPItem& item, bool again);
  bool GrantConsumable(const IAPItem& item, bool again);
  static void GrantNonConsumableEntitlements();
  static void GrantSubscriptionEntitlements(const IAPItem& item);
  void ConfirmSubscription(const IAPItem& item);
  void ForgetEndedSubscriptions();
  Routine GrantKnownSubscriptions();

  std::string repeated;             // product of the last order, when it had been granted before
  std::set<std::string> confirmed;  // subscriptions that the store has named in this run
};
