#pragma once
#include "game/shared/shop/Purchaser.h"

// Grants what the player has paid for, exactly once. The order id is saved together with the player's balances before
// the store is told that the order is complete. If saving fails, the order stays open, and the store delivers it again.
class PurchaseItemController : public Component {
 public:
  static constexpr int order = -1;  // called before ShopListener, which then calls IsRepeated
  static inline Ref<PurchaseItemController> Instance;

  void PurchaseCoin(int amount, const std::string& productID);
  void PurchaseDiamond(int amount, const std::string& productID);
  void PurchasePackage(const std::string& productID, int currency, int premiumCurrency);
  void PurchaseEventAttempts(int amount, const std::string& productID);
  void PurchaseKeysPackage(const std::string& productID, int bronzeKeys, int silverKeys, int goldKeys);
  bool PurchaseRacePassForThisSeason(const std::string& productID);  // returns false if there is no season
  void PurchaseStarterPack(const std::string& productID);
  void AddFreeBonusSubscriptionCar(const std::string& productId);

  // Returns whether the player already has this season pass or starter pack, which can't be bought twice.
  static bool OwnsPermanently(const std::string& productId);

  // Returns whether the last order was for this product and had already been granted, but the store hadn't been told.
  // Then it doesn't count as a new purchase.
  bool IsRepeated(const std::string& productId) const { return repeatedProduct == productId; }

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(PurchaseItemController, Component)

 private:
  void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload, const std::string& receiptID,
                         const services::Product& product);
  void OnItemRestored(const IAPItem& item, const services::Product& product);
  // Shows `failMsg`, which explains the failure, but not the longer `message`.
  void OnPurchaseFailed(const std::string& failMsg, const std::string& message);
  Routine ShowProcessing();
  void HideProcessing();
  void GrantMissingOrders();
  void ProcessOrder(const IAPItem& item, const services::Product& product);
  Routine Confirm(services::Product product);
  bool Grant(const IAPItem& item, bool alreadyGranted);
  bool GrantConsumable(const IAPItem& item, bool alreadyGranted);
  static void GrantNonConsumableEntitlements();
  static void GrantSubscriptionEntitlements(const IAPItem& item);
  void ConfirmSubscription(const IAPItem& item);
  void ForgetEndedSubscriptions();
  Routine GrantKnownSubscriptions();

  std::string repeatedProduct;                   // the last order's product, if it had already been granted
  std::set<std::string> confirmedSubscriptions;  // those that the store has reported in this run
};
