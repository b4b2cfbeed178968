// The sales in the shop, including the one that it picks itself.
#include "game/cards/store/sales/DailySale.h"

#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopFile.h"
#include "game/cards/store/chests/SupportChestController.h"
#include "game/cards/store/sales/OfferCarousel.h"
#include "game/cards/store/shop/PurchaseSaleButton.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/cards/store/shop/ShopToasterButton.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(DailySale)

namespace {

constexpr const char *saleIdKey = "lastDailySaleID", *saleEndKey = "lastDailySaleEndTimeTicks";
constexpr auto salesFile = Constants::FileType::Sales;

// A sale as it is saved, with its product as it was in the catalogue.
struct StoredSale : SaleState {
  IAPRawItem item;
};
FIELDS_OF(StoredSale, SaleState, item)
struct StoredSales {
  std::vector<StoredSale> activeSales;
};
FIELDS(StoredSales, activeSales)

StoredSales Stored(const SaleCatalog& catalog) {
  StoredSales stored;
  for (const Sale& sale : catalog.activeSales) stored.activeSales.push_back({*sale, sale->item});
  return stored;
}

SaleCatalog Restored(StoredSales stored) {
  SaleCatalog catalog;
  for (StoredSale& from : stored.activeSales) {
    if (from.item.productID.empty()) continue;
    auto sale = std::make_shared<CurrentSale>();
    static_cast<SaleState&>(*sale) = from;
    sale->item = IAPItem(std::move(from.item));
    catalog.activeSales.push_back(std::move(sale));
  }
  return catalog;
}

const std::vector<IAPItem>& Products() {
  static const std::vector<IAPItem> none;
  return Purchaser::instance ? Purchaser::instance->iapItems : none;
}

// Updates a sale from the catalogue, which decides what the player pays and gets. Returns false if the product is no
// longer sold.
bool UpdateFromCatalogue(CurrentSale& sale) {
  if (Products().empty()) return true;  // not loaded yet
  const int64_t promisedEnd = sale.item.endDateTicks;
  sale.iapIndex = Purchaser::GetItemIndex(sale.item.productID);
  if (sale.iapIndex < 0) return false;
  sale.item = Products()[sale.iapIndex];
  sale.item.endDateTicks = promisedEnd;
  return true;
}

// A sale that can be bought once, and isn't offered by popups.
Sale NewSale(int index, int64_t end) { return std::make_shared<CurrentSale>(end, index, false, false, 0, 1); }
int64_t OneHourFromNow() { return GameClock::UtcNowTicks() + TimeSpan::perHour; }

// In a group, only the first sale that hasn't been bought yet is available.
bool IsNextInGroup(const IAPItem& item) {
  if (item.saleGroup.empty()) return true;
  for (const IAPItem& other : Products())
    if (other.isSaleItem && other.saleGroup == item.saleGroup &&
        !Purchaser::instance->HasPreviouslyPurchased(other.productID))
      return other.productID == item.productID;
  return false;
}

void LayOutShop(SceneObject* changed) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->shopController) menus->shopController->ResetLayout(changed);
}

template <class T>
T* FindInMenu(Ref<SceneObject> StandardUIController::* container) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  return menus && menus->*container ? (menus->*container)->GetInChildren<T>(Inactive::Include) : nullptr;
}

}  // namespace

void DailySale::OnCreate() {
  Instance = this;
  Begin();
}

void DailySale::OnEnable() {
  if (Purchaser::instance) Subscribe(Purchaser::instance->onGranted, &DailySale::OnGranted);
}

void DailySale::OnUpdate() {
  if (!initialized) Begin();
  UpdateCycleRemainingText();
}

void DailySale::Begin() {
  if (initialized || !UserData::FinishedLoading()) return;
  initialized = true;
  LoadSaleCatalog();
  SetSale();
}

// The sales that the player was offered

void DailySale::LoadSaleCatalog() {
  if (auto stored = ShopFile::Read<StoredSales>(salesFile)) saleCatalog = Restored(std::move(*stored));
  const int arena = UserData::Instance->Arena();
  std::erase_if(saleCatalog.activeSales, [&](const Sale& sale) {
    const bool outgrown = sale->item.expireWithArena && sale->item.standardUiPosition < arena;
    if (sale->IsOver() || outgrown) return true;
    const bool isStillSold = UpdateFromCatalogue(*sale);  // HasRemainingPurchases() needs the updated product
    return !isStillSold || !sale->HasRemainingPurchases();
  });
  VisualizeAvailableSales();

  Sale best;  // the newest of those with the highest priority
  for (auto sale = saleCatalog.activeSales.rbegin(); sale != saleCatalog.activeSales.rend(); ++sale)
    if ((*sale)->item.priority > (best ? best->item.priority : -1)) best = *sale;
  if (auto* toaster = FindInMenu<ShopToasterButton>(&StandardUIController::shopToasterButton); toaster && best)
    toaster->SetSaleInfo(best);
  SaveSaleCatalog();
  OnSaleCatalogLoaded.Raise();
}

void DailySale::SaveSaleCatalog() { ShopFile::Write(salesFile, Stored(saleCatalog)); }

Sale DailySale::GetMostRecentSale() const {
  return saleCatalog.activeSales.empty() ? nullptr : saleCatalog.activeSales.back();
}

std::vector<Sale> DailySale::GetOfferedSales() const {
  std::vector<Sale> offered;
  std::ranges::copy_if(saleCatalog.activeSales, std::back_inserter(offered), [](const Sale& sale) {
    return UserData::FinishedLoading() && UserData::Instance->IapItemHasBeenOffered(sale->item);
  });
  return offered;
}

std::vector<Sale> DailySale::FindGroupedSales(const Sale& firstSale) const {
  std::vector<Sale> group;
  if (!firstSale) return group;
  for (size_t i = 0; i < Products().size(); ++i) {
    const IAPItem& item = Products()[i];
    if (item.isSaleItem && item.saleGroup == firstSale->item.saleGroup && item.IsInSeason())
      group.push_back(NewSale(int(i), firstSale->endTimeTicks));
  }
  return group;
}

Sale DailySale::ActiveSaleOf(const IAPItem& item) const {
  for (const Sale& sale : saleCatalog.activeSales)
    if (sale->item.productID == item.productID) return sale;
  return nullptr;
}

void DailySale::VisualizeAvailableSales() {
  const std::vector<Sale> offered = GetOfferedSales();
  std::set<std::string> shownGroups;
  for (const Sale& sale : offered)
    if (!sale->IsGroupedSale() || shownGroups.insert(sale->item.saleGroup).second) InstantiateSale(sale);
  if (auto* carousel = FindInMenu<OfferCarousel>(&StandardUIController::offerCarousel))
    carousel->DisplaySaleOffers(offered);
}

PurchaseSaleButton* DailySale::InstantiateSale(const Sale& sale) {
  if (sale->item.productID.empty() || !dailySaleContainer) return nullptr;
  const SceneObject* original = salePrefab ? salePrefab->object : nullptr;
  AssetManager* assets = AssetManager::IfAvailable();
  if (!sale->item.overridePrefab.empty())
    original = assets ? assets->LoadSalePrefab(sale->item.overridePrefab) : nullptr;
  if (!original) {
    LogError("[DailySale] There is no tile for {}.", sale->item.productID);
    return nullptr;
  }
  SceneObject* copy = CopyObject(original, dailySaleContainer.Get());
  copy->SetActive(true);
  auto* tile = copy->GetInChildren<PurchaseSaleButton>(Inactive::Include);
  if (tile) tile->SetSale(sale, /*isPopupSale*/ false, "");
  ShowDailySale();
  LayOutShop(dailySaleContainer.Get());
  return tile;
}

void DailySale::AddSale(const Sale& sale) {
  if (!sale || !sale->HasItem()) return;
  if (const Sale active = ActiveSaleOf(sale->item)) {
    // Keep the latest end that any window has promised.
    active->endTimeTicks = std::max(active->endTimeTicks, sale->endTimeTicks);
    return SaveSaleCatalog();
  }
  if (currentSale && currentSale->item.productID == sale->item.productID) DropCurrentSale();
  InstantiateSale(sale);
  if (auto* toaster = FindInMenu<ShopToasterButton>(&StandardUIController::shopToasterButton))
    toaster->SetSaleInfo(sale);
  if (auto* carousel = FindInMenu<OfferCarousel>(&StandardUIController::offerCarousel)) carousel->AddSaleOffer(sale);
  AddToCatalog(sale);
}

void DailySale::AddToCatalog(const Sale& sale) {
  saleCatalog.activeSales.push_back(sale);
  SaveSaleCatalog();
  OnSaleCatalogLoaded.Raise();
}

void DailySale::SaleFinished(SceneObject* saleObject) {
  if (!saleObject) return;
  Destroy(saleObject);
  std::erase_if(saleCatalog.activeSales, [](const Sale& sale) { return sale->IsOver(); });
  SaveSaleCatalog();
  if (!currentSale) HideDailySale();
  LayOutShop(nullptr);
}

void DailySale::ClearActiveSales() {
  saleCatalog.activeSales.clear();
  SaveSaleCatalog();
  OnSaleCatalogLoaded.Raise();
}

void DailySale::OnGranted(const IAPItem& item, int, const std::string&, const std::string&, const services::Product&) {
  const Sale sale = ActiveSaleOf(item);
  if (!sale) return;
  Run(RemoveFromHome());
  if (!sale->countRemainingPurchases) return;
  --sale->remainingPurchases;
  SaveSaleCatalog();
}

// Removes sales that can't be bought again from the home page. Waits a frame, until all listeners of onGranted have
// counted the purchase.
Routine DailySale::RemoveFromHome() {
  co_await NextFrame();
  std::vector<Sale> open = GetOfferedSales();
  std::erase_if(open, [](const Sale& sale) { return !sale->HasRemainingPurchases(); });
  if (auto* carousel = FindInMenu<OfferCarousel>(&StandardUIController::offerCarousel))
    carousel->DisplaySaleOffers(open);
}

void DailySale::ShowDailySale() { object->SetActive(true); }
void DailySale::HideDailySale() {
  if (!offerPopupSales || saleCatalog.activeSales.empty()) object->SetActive(false);
}

std::string DailySale::GetSaleCatalogAsJson() {
  if (!Instance) throw std::runtime_error("Cannot get active sales json, Instance is null");
  return JsonText(ToJson(Stored(Instance->saleCatalog)));
}

void DailySale::LoadSalesFromJson(const std::string& json) {
  if (!Instance) return;
  StoredSales parsed;
  // Encrypted texts can't be read here.
  const bool encrypted = json.find("currentCryptoKey") != std::string::npos;
  if (!encrypted && Guard("[DailySale] import", [&] { FromText(json, "sales", parsed); })) {
    Instance->saleCatalog = Restored(std::move(parsed));
    return;
  }

  // If the import fails, popups may offer the first suitable sale at once, even if it has been offered before.
  QvPrefs::SetString(lastOfferKey, "0");
  Instance->SetSale();
  if (!UserData::FinishedLoading() || Instance->allSales.empty()) return;
  CurrentSale& first = *Instance->allSales.front();
  std::vector<std::string> offered = UserData::Instance->OfferedIapItems();
  std::erase(offered, first.item.productID);
  UserData::Instance->SetOfferedIapItems(std::move(offered));
  first.offerSale = true;
}

void DailySale::SaveSalesFromJson(const std::string& json, int) {
  FileSave::SavePlain(salesFile, [json] { return json; });
}

// The sale picked by the shop

void DailySale::SetSale() {
  if (offerPopupSales) FindPopupSales();
  if (enableDailySales) {
    currentSale = GetRemoteSale();
    if (!currentSale) currentSale = LoadSale();
    if (!currentSale) {
      Log("(DAILY SALE) Failed to load recent sale, generating new sale locally");
      currentSale = GetNewRandomSale();
    }
  }
  if (!currentSale) return HideDailySale();
  SaveSale();
  ShowCurrentSale();
  UpdateCycleRemainingText();
}

void DailySale::SaveSale() const {
  QvPrefs::SetString(saleIdKey, currentSale ? currentSale->item.productID : "");
  QvPrefs::SetString(saleEndKey, currentSale ? std::to_string(currentSale->endTimeTicks) : "");
}

// Replaces only its own tile: the other sales stay until their time is up.
void DailySale::ShowCurrentSale() {
  if (salePrefabInstance) Destroy(salePrefabInstance->object);
  salePrefabInstance = currentSale ? InstantiateSale(currentSale) : nullptr;
}

void DailySale::DropCurrentSale() {
  currentSale = nullptr;
  SaveSale();
  ShowCurrentSale();
}

Sale DailySale::GetRemoteSale() const {
  for (size_t i = Products().size(); i-- > 0;)
    if (Products()[i].productID == dailySaleProductId && dailySaleEndTicks >= GameClock::UtcNowTicks()) {
      Sale sale = NewSale(int(i), dailySaleEndTicks);
      // Without this date, End() would treat a sale that is longer than any in the catalogue as over.
      sale->item.endDateTicks = dailySaleEndTicks;
      return sale;
    }
  return nullptr;
}

Sale DailySale::LoadSale() const {
  const int64_t end = std::atoll(QvPrefs::GetString(saleEndKey).c_str());
  const int index = Purchaser::GetItemIndex(QvPrefs::GetString(saleIdKey));
  const Sale sale = NewSale(index, end);
  if (end <= 0)
    Log("(DAILY SALE) Last saved sale not found or invalid");
  else if (sale->IsOver())
    Log("(DAILY SALE) Last saved sale has expired");
  else if (index < 0)
    Log("(DAILY SALE) Last saved sale product ID not found in catalog");
  else if (!SaleAlreadyActive(sale) && sale->HasRemainingPurchases())
    return sale;
  return nullptr;
}

Sale DailySale::GetNewRandomSale() const {
  std::vector<int> fitting;
  const int arena = UserData::FinishedLoading() ? UserData::Instance->Arena() : 0;
  for (size_t i = 0; i < Products().size(); ++i) {
    const IAPItem& item = Products()[i];
    if (item.isSaleItem && !Purchaser::instance->HasPreviouslyPurchased(item.productID) &&
        item.standardUiPosition >= 0 && item.standardUiPosition <= arena &&
        (item.abtest < 1 || item.abtest == Remote().iapStarterTest) && IsNextInGroup(item) && !ActiveSaleOf(item))
      fitting.push_back(int(i));
  }
  if (fitting.empty()) return nullptr;
  size_t pick = size_t(Random::Range(0, int(fitting.size())));
  // Avoid offering the same sale twice in a row.
  if (Products()[fitting[pick]].productID == QvPrefs::GetString(saleIdKey)) pick = (pick + 1) % fitting.size();
  return NewSale(fitting[pick], OneHourFromNow());
}

void DailySale::ForceSaleUpdate() {
  currentSale = GetNewRandomSale();
  SaveSale();
  ShowCurrentSale();
  UpdateCycleRemainingText();
}

// Shows how long the sale lasts, and picks the next one when it is over.
void DailySale::UpdateCycleRemainingText() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || menus->CurrentPage() != StandardMenuPage::Shop || !currentSale) return;
  if (currentSale->IsOver()) {
    currentSale = GetNewRandomSale();
    SaveSale();
    ShowCurrentSale();
    if (!currentSale) HideDailySale();
    LayOutShop(nullptr);
  }
  if (!currentSale) return SetText(nextCycleText, "");
  const TimeSpan left = currentSale->End().Left();
  SetText(nextCycleText, fmt::format("Sale time remaining {}:{}:{}", left.Hours(), left.Minutes(), left.Seconds()));
}

void DailySale::SetCurrentSaleFromProductID(const std::string& productID, bool showSale) {
  for (size_t i = 0; i < Products().size(); ++i) {
    const IAPItem& item = Products()[i];
    if (!item.isSaleItem || item.productID != productID || !Purchaser::instance->HasRemainingPurchases(item)) continue;
    const int64_t end = item.saleActiveMinutes < 1
                            ? OneHourFromNow()
                            : GameClock::UtcNowTicks() + int64_t(item.saleActiveMinutes) * TimeSpan::perMinute;
    currentSale = std::make_shared<CurrentSale>(end, int(i), item, /*purchased*/ false, /*purchaseCount*/ 0);
    if (auto* offers = SupportChestController::IfAvailable()) offers->UpdateCurrentSale();
  }
  if (auto* popups = PopupManager::IfAvailable(); popups && showSale) popups->SaleChest();
}
