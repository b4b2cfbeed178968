// The connection to the store, and the orders that come from it.
#include "game/shared/shop/Purchaser.h"

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/QvNetworkUtils.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Attribution.h"

REGISTER(Purchaser)

using services::Attribution;
using services::Product;
using services::Purchase;
using services::PurchaseFailure;
using services::Store;
using StandardModule::PlayerStat;

namespace {

constexpr int maxInitRetries = 4;  // each waits a second longer than the previous one
constexpr float maxLoadWait = 2;   // seconds in total per run
constexpr const char* checkout = "Checkout Start";

// The store uses the same numbers for the types of products.
static_assert(int(PType::Consumable) == int(services::ProductKind::Consumable) &&
              int(PType::NonConsumable) == int(services::ProductKind::NonConsumable) &&
              int(PType::Subscription) == int(services::ProductKind::Subscription));

}  // namespace

void Purchaser::OnCreate() {
  if (instance) {
    LogError("Cannot have more than one Purchaser instance in the scene!");
    return Destroy(this);
  }
  instance = this;
  state = PurchaserState::LOADING;
  Store::bought.Add(this, &Purchaser::OnPurchasePending);
  Store::owned.Add(this, &Purchaser::ProcessConfirmedOrder);
  Store::failed.Add(this, &Purchaser::HandlePurchaseFailed);
}

bool Purchaser::ShowLogs() { return QvPrefs::GetInt("ShowIAPLogs") == 1; }

Until Purchaser::WaitForLoad() {
  static float waited = 0;
  return Until([] {
    if (!IsInitialized()) waited += Time::delta;
    return IsInitialized() || waited >= maxLoadWait;
  });
}

void Purchaser::Initialize() {
  if (!purchaserInitInProgress && !IsInitialized()) Run(InitializePurchasing());
}

void Purchaser::OnShopOpened() {
  if (instance && state == PurchaserState::FAIL) instance->Initialize();
}

void Purchaser::InitIAPItems() {
  const std::optional<std::string> text =
      AssetManager::Available() ? AssetManager::Instance()->LoadIapData() : Resources::Text("Data/IapData");
  if (!text) return LogError("IAP data is missing, so that nothing can be sold.");
  Guard("[Purchaser] IapData", [&] { iapItems = ReadCatalogue(*text); });
}

Routine Purchaser::InitializePurchasing() {
  purchaserInitInProgress = true;
  state = PurchaserState::LOADING;
  InitIAPItems();
  std::vector<Product> wanted;
  for (const IAPItem& item : iapItems) {
    const auto same = [&](const Product& product) { return product.id == item.productID; };
    if (!Trimmed(item.productID).empty() && std::none_of(wanted.begin(), wanted.end(), same))
      wanted.push_back({.id = item.productID,
                        .kind = services::ProductKind(item.productType),
                        .title = item.ProductName(),
                        .priceText = fmt::format("${:.2f}", item.price),
                        .price = item.price});
  }
  if (wanted.empty()) {
    HandleInitializeFailed("No IAP product definitions were available to fetch.");
    co_return;
  }
  Diagnose("Purchaser: fetching {} products", wanted.size());
  const Task<std::vector<Product>> opened = Store::Open(std::move(wanted));
  co_await Until([opened] { return opened.Done(); });
  if (!opened.Succeeded()) {
    HandleInitializeFailed(opened.Error());
    co_return;
  }
  products = opened.Value();
  co_await NextFrame();  // orders of earlier runs are delivered first
  purchaserInitAttempts = 0;
  purchaserInitInProgress = false;
  state = PurchaserState::SUCCESS;
  onPurchaserInitialized.Raise();
}

void Purchaser::HandleInitializeFailed(const std::string& error) {
  purchaserInitInProgress = false;
  state = PurchaserState::FAIL;
  onPurchaserInitFailed.Raise();
  FirebaseLog::CrashlyticsLog("OnInitializeFailed: " + error);
  if (!Device::IsOnline()) {
    Run(InitWhenReachable(), "reachable");
  } else {
    ++purchaserInitAttempts;
    if (purchaserInitAttempts <= maxInitRetries)
      Run(InitPurchaseAfterDelay(float(purchaserInitAttempts)));
    else
      onPurchaserInitialized.Raise();  // callers that wait for the store continue without it
  }
  PlayerStat::Report(checkout, {.counter = "shop_0_init_failed", .ad_error = error});
}

Routine Purchaser::InitPurchaseAfterDelay(float seconds) {
  co_await Seconds(seconds);
  Initialize();
}

Routine Purchaser::InitWhenReachable() {
  co_await Until(&Device::IsOnline);
  purchaserInitAttempts = 0;
  Initialize();
}

void Purchaser::BuyProduct(int index) {
  if (index >= 0 && index < int(iapItems.size())) BuyProductID(iapItems[index].productID);
}

void Purchaser::BuyProductID(const std::string& productId, const std::string& eventField, const std::string& type2Field,
                             bool sendAnalytics) {
  purchaseEventField = eventField;
  if (sendAnalytics)
    PlayerStat::Report(
        checkout,
        {.counter = "shop_02_package_click", .type = productId, .type_2 = type2Field, .game_mode = eventField});
  if (!IsInitialized()) {
    onPurchaseFailed.Raise(SayTagged("txtPurchaseFailedTitle", "Purchase Failed!"),
                           SayTagged("txtCheckInternetMsg", "Check your internet connection and try again"));
    return PlayerStat::Report(checkout, {.counter = "shop_04_purchase_failed",
                                         .type = productId,
                                         .game_mode = purchaseEventField,
                                         .ad_error = "Not initialized Store"});
  }
  const Product* product = FindProduct(productId);
  if (!product) return ReportUnavailableProduct(productId);
  if (alreadyOwned(productId))
    return onPurchaseFailed.Raise(SayTagged("txtPurchaseFailedTitle", "Purchase Failed!"),
                                  SayTagged("txtAlreadyYours", "You already have this."));
  if (IsAwaitingAnswer(productId))
    return onAlreadyPending.Raise(
        SayTagged("txtStillAsked", "Your order is pending"),
        SayTagged("txtStillAskedMsg", "The store hasn't replied yet. You'll get your purchase as soon as it does."));
  Diagnose("Purchasing product: '{}'", productId);
  awaitingAnswer.insert(productId);
  AddPendingPurchase(productId);
  onPurchaseStarted.Raise();
  const IAPItem* item = GetIAPItem({.id = productId});
  Store::Buy(productId, item ? item->ProductName() : product->title);
}

// Several products can include the same season pass, but a player can't use it twice. So an order for one of these
// products blocks the others.
bool Purchaser::IsAwaitingAnswer(const std::string& productId) const {
  const IAPItem* wanted = GetIAPItem({.id = productId});
  return std::ranges::any_of(awaitingAnswer, [&](const std::string& id) {
    const IAPItem* item = GetIAPItem({.id = id});
    return id == productId || (wanted && item && !item->pass.empty() && item->pass == wanted->pass);
  });
}

// Sends an alert that the shop offers a product that the store doesn't sell, once per product and run.
void Purchaser::ReportUnavailableProduct(const std::string& productId) const {
  static std::set<std::string> reportedUnavailableProducts;
  Diagnose("BuyProductID: FAIL. Not purchasing product {}, which the store does not know.", productId);
  const bool isNew = reportedUnavailableProducts.insert(productId).second;
  if (!isNew) return;
  QvNetworkUtils::YeetMessageToAlertsChannel(fmt::format(
      "IAP purchase could not start for `{}` - the store returned no purchasable product, so the native purchase sheet "
      "never opened.\nFoundInStore:False Available: InLocalCatalog:{} Source:{}\nCheck the product exists with this "
      "exact ID and is approved for sale in App Store Connect / Play Console, and that IapData.json matches it.",
      productId, GetItemIndex(productId) >= 0 ? "True" : "False", purchaseEventField));
}

// Called for new purchases, and for those of earlier runs that are still open. Grants the last matching row of the
// catalogue, preferably one that is on offer now. Orders for offers that have ended are granted, too, because the
// player has paid.
void Purchaser::OnPurchasePending(const Purchase& order) {
  const std::string& id = order.product;
  awaitingAnswer.erase(id);
  if (processedPendingOrderKeys.count(order.transaction))
    return Diagnose("Skipping already processed pending order for {}", id);
  const auto fits = [&](const IAPItem& item) { return item.productID == id; };
  const auto onOffer = [&](const IAPItem& item) { return fits(item) && item.WithinTimeframe(); };
  auto found = std::find_if(iapItems.rbegin(), iapItems.rend(), onOffer);
  if (found == iapItems.rend()) found = std::find_if(iapItems.rbegin(), iapItems.rend(), fits);
  if (found == iapItems.rend()) return ReportLostOrder(id);
  if (onItemPurchased.Empty()) return FirebaseLog::Error("Failed to grant purchase: nobody grants " + id);
  // These must come first, because a listener may finish or release the order immediately.
  processedPendingOrderKeys.insert(order.transaction);
  openOrders[id] = order;
  deliveredProducts.insert(id);
  const Product* product = FindProduct(id);
  const int index = int(&*found - iapItems.data());
  onItemPurchased.Raise(*found, index, order.signature, order.receipt, product ? *product : Product{.id = id});
}

void Purchaser::ReportLostOrder(const std::string& productId) const {
  Attribution::DeviceId().Then([productId](const Task<std::string>& device) {
    if (!device.Succeeded()) return;
    const std::string user = AuthController::UserId();
    FirebaseLog::Error(fmt::format("User {} on device {} bought {} but it is not in our IAP list.",
                                   user.empty() ? "[Not Signed In]" : user, device.Value(), productId));
  });
}

bool Purchaser::FinishPurchase(const Product& product) {
  const auto order = openOrders.find(product.id);
  if (order == openOrders.end()) {
    Diagnose("FinishPurchase could not find a pending order for {}", product.id);
    return false;
  }
  if (!Store::Confirm(product.id)) return false;
  openOrders.erase(order);
  return true;
}

void Purchaser::ReleasePendingOrderForRetry(const Product& product) {
  processedPendingOrderKeys.erase(GetTransactionId(product));
}

std::string Purchaser::GetTransactionId(const Product& product) const {
  const Purchase* order = Lookup(openOrders, product.id);
  return order ? order->transaction : "";
}

void Purchaser::ProcessConfirmedOrder(const Purchase& order) {
  const Product* known = FindProduct(order.product);
  const Product product = known ? *known : Product{.id = order.product};
  const IAPItem* item = GetIAPItem(product);
  if (!item || item->productType == PType::Consumable) return;
  deliveredProducts.insert(order.product);
  onItemRestored.Raise(*item, product);
}

void Purchaser::RestorePurchases(Action<bool> onRestorePurchasesCallback) {
  if (!IsInitialized()) {
    Diagnose("RestorePurchases FAIL. Not initialized.");
    return onRestorePurchasesCallback(false);
  }
  Store::Restore().Then([onRestorePurchasesCallback](const Task<bool>& restored) {
    onRestorePurchasesCallback(restored.Succeeded() && restored.Value());
  });
}
