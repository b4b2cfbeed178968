#include "game/driving/shop/ShopListener.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/shop/PurchaseItemController.h"
#include "game/shared/analytics/EventNames.h"
#include "services/Attribution.h"

REGISTER(ShopListener)

using StandardModules::IAP::Scripts::ReceiptDataGoogle;

namespace {

// Purchases from these prices on are also reported as separate events.
constexpr struct {
  const char* event;
  float minPrice;  // US dollars
} milestones[] = {{"5Purchase", 4.5f}, {"10Purchase", 9.5f}};

}  // namespace

void EnrichedPurchaseHelper::BuyProductWithEnrichedAnalytics(const std::string& productId,
                                                             const std::string& gameMode) {
  Log("EnrichedPurchaseHelper: BuyProductWithEnrichedAnalytics called with productId='{}', gameMode='{}'", productId,
      gameMode);
  Assets::Scripts::PlayerStat::Report("Checkout Start",
                                      {.counter = "shop_02_package_click", .type = productId, .game_mode = gameMode});
  Purchaser::instance->BuyProductID(productId, gameMode, "", false);
}

void ShopListener::OnCreate() {
  if (Instance) return Destroy(object);
  Instance = this;
  object->KeepAcrossScenes();
}

void ShopListener::OnStart() {
  hasStarted = true;
  OnEnable();
}

void ShopListener::OnEnable() {
  if (!hasStarted || !Purchaser::instance) return;
  Subscribe(Purchaser::instance->onItemPurchased, &ShopListener::OnItemPurchased);
  Subscribe(Purchaser::instance->onGranted, &ShopListener::OnGranted);
  Subscribe(Purchaser::instance->onItemRestored, &ShopListener::OnItemRestored);
}

void ShopListener::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string& receiptID,
                                   const services::Product&) {
  if (Purchaser::BelongsToCardGame(item.productID)) return;  // OnGranted handles it
  Purchaser& purchaser = *Purchaser::instance;
  if (item.productType == PType::NonConsumable && purchaser.HasPreviouslyPurchased(item.productID)) return;
  const bool repeated =
      PurchaseItemController::Instance && PurchaseItemController::Instance->IsRepeated(item.productID);
  if (item.productType != PType::Subscription && !repeated) purchaser.AddPurchasedItem(item);
  SendPurchaseRelatedEvents(item, receiptID);
}

void ShopListener::OnGranted(const IAPItem& item, int, const std::string&, const std::string& receiptID,
                             const services::Product&) {
  Purchaser::instance->AddPurchasedItem(item);
  SendPurchaseRelatedEvents(item, receiptID);
}

void ShopListener::SendPurchaseRelatedEvents(const IAPItem& item, const std::string& receiptID) {
  using StandardModule::PlayerStat;
  for (const auto& [event, minPrice] : milestones)
    if (item.price >= minPrice) PlayerStat::Report(event, {.counter = item.productID, .price = item.price});
  if (Purchaser::IsPendingPurchase(item.productID)) {  // otherwise the store has delivered an older one again
    ReceiptDataGoogle receipt;
    Guard("[ShopListener] receipt", [&] { FromText(receiptID, "receipt", receipt); });
    services::Attribution::Track(AdjustEventTokenProvider::Instance().GetEventToken("Purchase"),
                                 {{"productId", item.productID}, {"purchaseToken", receipt.purchaseToken}}, item.price,
                                 "USD");
    Purchaser::RemovePendingPurchase(item.productID);
  }
  PlayerStat::Report("Checkout Start", {.counter = "shop_03_purchase_success",
                                        .type = item.productID,
                                        .game_mode = Purchaser::instance->purchaseEventField,
                                        .price = item.price});
}

void ShopListener::OnItemRestored(const IAPItem& item, const services::Product&) {
  if (item.productType == PType::NonConsumable && !Purchaser::instance->HasPreviouslyPurchased(item.productID))
    Purchaser::instance->AddPurchasedItem(item);
}
