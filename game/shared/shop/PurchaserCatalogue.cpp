// The products and their prices, and the player's completed and pending purchases.
#include "engine/base/Format.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/shop/Purchaser.h"

using services::Product;
using StandardModules::SaveSystem::Backends::cloud::keyPurchases;

namespace {

constexpr const char *historyKey = "purchaseHistory", *spentKey = "spentAmount", *pendingKey = "lastPendingPurchases";

// Stored in two places: the preference can be written before the player's save has been loaded, and "meta" keeps the
// list if a save from the cloud replaces the one on this device.
std::vector<std::string> productsPendingPurchase;

std::vector<std::string> Entries(const std::string& list) {
  std::vector<std::string> entries = SplitAt(list, ';');
  std::erase(entries, "");
  return entries;
}

bool IsPending(const std::string& productId) { return std::ranges::count(productsPendingPurchase, productId) > 0; }

void ReadPendingPurchases() {
  if (!productsPendingPurchase.empty()) return;
  if (SaveFileManager::LoadedStatus() == LoadStatus::Loaded)
    productsPendingPurchase =
        SaveFileManager::Get<std::vector<std::string>>(keyPurchases, {}, SaveFileManager::MetaFile);
  for (std::string& id : Entries(QvPrefs::GetString(pendingKey)))
    if (!IsPending(id)) productsPendingPurchase.push_back(std::move(id));
}

void SavePendingPurchasesWhenAble() {
  QvPrefs::SetString(pendingKey, fmt::format("{}", fmt::join(productsPendingPurchase, ";")));
  SaveFileManager::AddOnDataLoaded([] {
    SaveFileManager::Set(keyPurchases, productsPendingPurchase, SaveFileManager::MetaFile, /*forceSave*/ true);
  });
}

}  // namespace

bool Purchaser::IsPendingPurchase(const std::string& productId) {
  ReadPendingPurchases();
  return IsPending(productId);
}
void Purchaser::AddPendingPurchase(const std::string& productId) {
  ReadPendingPurchases();
  if (IsPending(productId)) return;
  productsPendingPurchase.push_back(productId);
  SavePendingPurchasesWhenAble();
}
void Purchaser::RemovePendingPurchase(const std::string& productId) {
  ReadPendingPurchases();
  if (std::erase(productsPendingPurchase, productId)) SavePendingPurchasesWhenAble();
}

const Product* Purchaser::FindProduct(const std::string& productId) const {
  const auto found = std::ranges::find(products, productId, &Product::id);
  return found == products.end() ? nullptr : &*found;
}

std::string Purchaser::GetPrice(const std::string& productId, float defaultPrice) const {
  if (const Product* product = FindProduct(productId)) return product->priceText;
  return defaultPrice > 0 ? fmt::format("${}", defaultPrice) : noPrice;
}

std::pair<float, std::string> Purchaser::GetLocalPriceInfo(const std::string& productId, float defaultPrice) const {
  if (const Product* product = FindProduct(productId)) return {float(product->price), product->currency};
  return {defaultPrice, "USD"};
}

bool Purchaser::IsProductAvailableToPurchase(const std::string& productID) const {
  if (!IsInitialized()) Diagnose("store not initialized");
  return IsInitialized() && FindProduct(productID);
}

int Purchaser::GetItemIndex(const std::string& productId) {
  if (!instance) return -1;
  const auto found = std::ranges::find(instance->iapItems, productId, &IAPItem::productID);
  return found == instance->iapItems.end() ? -1 : int(found - instance->iapItems.begin());
}
int Purchaser::GetItemIndex(int standardUiPosition) {
  if (!instance) return -1;
  const auto found = std::ranges::find(instance->iapItems, standardUiPosition, &IAPItem::standardUiPosition);
  return found == instance->iapItems.end() ? -1 : int(found - instance->iapItems.begin());
}

const IAPItem* Purchaser::GetIAPItem(const Product& product) const {
  const auto found = std::ranges::find(iapItems, product.id, &IAPItem::productID);
  return found == iapItems.end() ? nullptr : &*found;
}

std::vector<const IAPItem*> Purchaser::GetAllNonConsumableProducts() const {
  std::vector<const IAPItem*> nonConsumable;
  for (const IAPItem& item : iapItems)
    if (item.productType == PType::NonConsumable) nonConsumable.push_back(&item);
  return nonConsumable;
}

bool Purchaser::IsHavingVipProduct() const {
  return std::ranges::any_of(iapItems,
                             [](const IAPItem& item) { return item.productID.find("vip") != std::string::npos; });
}

void Purchaser::AddPurchasedItem(const IAPItem& item) {
  QvPrefs::SetFloat(spentKey, GetSpentAmount() + item.price);
  QvPrefs::SetString(historyKey, QvPrefs::GetString(historyKey) + item.productID + ";");
}

int Purchaser::GetPurchaseCount(const std::string& productID) const {
  const std::vector<std::string> history = Entries(QvPrefs::GetString(historyKey));
  return int(std::ranges::count(history, productID));
}

bool Purchaser::HasRemainingPurchases(const IAPItem& item) const {
  return !item.isSaleItem || item.maxSalePurchases < 0 || GetPurchaseCount(item.productID) < item.maxSalePurchases;
}

std::pair<int, int> Purchaser::PurchaseProgress(const IAPItem& item) const {
  return {GetPurchaseCount(item.productID), item.maxSalePurchases};
}

bool Purchaser::IsPayer() { return !QvPrefs::GetString(historyKey).empty() || GetSpentAmount() > 0; }
float Purchaser::GetSpentAmount() { return QvPrefs::GetFloat(spentKey); }
