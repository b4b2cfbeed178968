#pragma once
#include "game/shared/shop/Purchaser.h"

namespace StandardModules::IAP::Scripts {

// A purchase receipt from the store.
struct ReceiptDataGoogle {
  bool autoRenewing = false;
  std::string orderId, packageName, productId, purchaseTime, purchaseState, developerPayload, purchaseToken;
};
FIELDS(ReceiptDataGoogle, autoRenewing, orderId, packageName, productId, purchaseTime, purchaseState, developerPayload,
       purchaseToken)

}  // namespace StandardModules::IAP::Scripts

// Starts a purchase, and reports it together with the player's progress.
struct EnrichedPurchaseHelper {
  static void BuyProductWithEnrichedAnalytics(const std::string& productId, const std::string& gameMode);
};

// Keeps the history of purchases and reports them. It is notified after PurchaseItemController, which grants them.
class ShopListener : public Component {
 public:
  static inline Ref<ShopListener> Instance;

  void OnBuyProduct(int index) { Purchaser::instance->BuyProduct(index); }
  void OnRestore() { Purchaser::instance->RestorePurchases(); }

  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  MEMBERS(ShopListener, Component, OnBuyProduct, OnRestore)

 private:
  // OnItemPurchased records purchases of the driving game, OnGranted those of the card game.
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receiptID,
                       const services::Product& product);
  void OnGranted(const IAPItem& item, int index, const std::string& payload, const std::string& receiptID,
                 const services::Product& product);
  void OnItemRestored(const IAPItem& item, const services::Product& product);
  static void SendPurchaseRelatedEvents(const IAPItem& item, const std::string& receiptID);

  bool hasStarted = false;  // OnEnable only subscribes from then on, so that it comes after PurchaseItemController
};
