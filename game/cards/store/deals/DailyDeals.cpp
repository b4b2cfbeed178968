#include "game/cards/store/deals/DailyDeals.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/ChurnManager.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopAd.h"
#include "game/cards/store/ShopFile.h"
#include "game/cards/store/deals/DealList.h"
#include "game/cards/store/deals/PurchasePlayerButton.h"
#include "game/cards/store/deals/ShopCardLocked.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/cards/store/shop/PurchaseChestButton.h"
#include "game/cards/store/shop/PurchaseCoinsButton.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(DailyDeals)

namespace {

constexpr int defaultFreeAmount = 4;  // gems or coins, if the deal has no payout
constexpr const char* adRefreshKey = "AdRefreshAvailable";
constexpr const char* coinRefreshKey = "CoinRefreshAvailable";
constexpr auto dealsFile = Constants::FileType::Deals;

std::optional<DailyDealList> ReadDealList(bool lowOnCoins) {
  AssetManager* assets = AssetManager::IfAvailable();
  if (!assets) return {};
  DailyDealList list;
  const auto text = lowOnCoins ? assets->LoadDailyDealLowCoinData() : assets->LoadDailyDealData();
  if (!text || !Guard("[DailyDeals] data", [&] { FromText(*text, "dailyDeals", list); }) || list.allDeals.empty())
    return {};
  return list;
}

int ArenaNumber() { return UserData::FinishedLoading() ? UserData::Instance->Arena() + 1 : 1; }

std::vector<const DailyDealData*> ChurnDealsOf(const DailyDealList& list) {
  if (ChurnManager::DailyDealPayerActive()) return list.GetChurnPayerDeals();
  if (ChurnManager::DailyDealActive()) return list.GetChurnDeals();
  return {};
}

int ReportId(const DailyPlayerDynamic& deal) {
  if (deal.playerClass == "Gems") return -1;
  return deal.playerClass == "Coins" ? -2 : deal.id;
}

void TellGuides() {
  if (auto* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::DailyDealClaimed);
}

}  // namespace

void DailyDeals::OnCreate() { Instance = this; }

void DailyDeals::OnEnable() { Subscribe(UserData::OnTourChange, &DailyDeals::UnlockDailyDealSlots); }

void DailyDeals::OnStart() {
  if (const auto list = ReadDealList(/*lowOnCoins*/ false)) expectedDeals = list->deaSlots;
  RefreshDeals(/*forceRefresh*/ false);
  UnlockDailyDealSlots();
  if (auto* scroller = object->GetInParents<KxScrollSnapBehaviour>()) scroller->Setup();
}

void DailyDeals::OnUpdate() { UpdateCycleRemaining(); }

// The row

void DailyDeals::RefreshDeals(bool forceRefresh) {
  if (!forceRefresh && Deals().empty())
    if (auto stored = ShopFile::Read<DailyDealsDynamicCatalog>(dealsFile)) _dailyDealsDynamicCatalog = *stored;
  if (forceRefresh || Deals().empty() || int(Deals().size()) < expectedDeals) GenerateNewDailyDeals();
  UpdateCycleRemaining();
  UpdatePurchaseButtons();
  CheckNotifyFree();
}

void DailyDeals::GenerateNewDailyDeals() {
  const bool lowOnCoins =
      UserData::FinishedLoading() && UserData::Instance->FreemiumCurrency() < Remote().LowCurrencyAmount;
  auto list = ReadDealList(lowOnCoins);
  if (!list && lowOnCoins) list = ReadDealList(/*lowOnCoins*/ false);
  _dailyDealsDynamicCatalog = {GameClock::UtcNowTicks(), list ? list->Draw(ArenaNumber(), ChurnDealsOf(*list))
                                                              : DailyDealList::DrawWithoutData()};
  expectedDeals = int(Deals().size());
  SaveDailyDealsDynamicCatalog();
}

void DailyDeals::UnlockDailyDealSlots() {
  std::optional<DailyDealList> list;
  std::vector<DailyPlayerDynamic>& deals = _dailyDealsDynamicCatalog.playerDynamic;
  for (size_t i = 0; i < deals.size(); ++i) {
    if (deals[i].playerClass != "Locked" || deals[i].payout > ArenaNumber()) continue;
    if (!list) list = ReadDealList(/*lowOnCoins*/ false);
    if (!list) return;
    deals[i] = list->DrawSlot(ArenaNumber(), int(i), deals);
  }
  if (list) SaveDailyDealsDynamicCatalog();
}

void DailyDeals::ReplaceDailyDeal(int slot, const DailyPlayerDynamic& deal) {
  if (slot < 0 || slot >= int(Deals().size())) return LogError("[DailyDeals] There is no place {}.", slot);
  _dailyDealsDynamicCatalog.playerDynamic[slot] = deal;
  _dailyDealsDynamicCatalog.startTime = GameClock::UtcNowTicks();
  SaveDailyDealsDynamicCatalog();
}

void DailyDeals::SaveDailyDealsDynamicCatalog() {
  ShopFile::Write(dealsFile, _dailyDealsDynamicCatalog);
  Log("Saving daily deals: {}", JsonText(ToJson(_dailyDealsDynamicCatalog)));
  UpdatePurchaseButtons();
}

// Reports a row that begins in the future, once per run. It was drawn while the clock was wrong.
void DailyDeals::ReportLongCycle() const {
  const DateTime now = GameClock::UtcNow(), start(_dailyDealsDynamicCatalog.startTime);
  const DateTime end = start.AddHours(refreshCooldown);
  if (start <= now || reported) return;
  reported = true;
  CardReport::Send("Tutorial Complete", {.counter = "bug_track",
                                         .type = "dailydeal_timer",
                                         .game_mode = fmt::format("0_{}_1_{}_2_{}_3_{}", start.Text(), end.Text(),
                                                                  now.Text(), (end - now).Text("d'.'hh':'mm':'ss"))});
}

// Shows when the next row is due, and draws it then.
void DailyDeals::UpdateCycleRemaining() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || menus->CurrentPage() != StandardMenuPage::Shop) return;
  ReportLongCycle();
  if (NextDeals().Due()) {
    ResetDailyDealRefreshes();
    GenerateNewDailyDeals();
    CheckNotifyFree();
  }
  if (!GameClock::IsTrusted()) return SetText(nextCycleText, Renewal::WhenOnline());
  const TimeSpan left = NextDeals().Left();
  const int hours = int(left.TotalHours());
  const std::string time = hours < 1 ? fmt::format("{}m {}s", left.Minutes(), left.Seconds())
                                     : fmt::format("{}h {}min", hours, left.Minutes());
  SetText(nextCycleText, SayTagged("NewCardAppearCountDown", "New Cards will appear in ") + time);
}

std::vector<DailyPlayerDynamic> DailyDeals::GetActiveDailyDeals() const {
  std::vector<DailyPlayerDynamic> active;
  std::ranges::copy_if(Deals(), std::back_inserter(active), [](const auto& deal) { return !deal.purchased; });
  return active;
}

std::string DailyDeals::DailyDealCatalogString() const {
  std::vector<int> ids;
  for (const DailyPlayerDynamic& deal : Deals()) ids.push_back(ReportId(deal));
  return fmt::format("{}", fmt::join(ids, "_"));
}

int DailyDeals::GetCardOfClass(const std::string& cardClass, const std::string& cardPool) {
  return DailyDealList::DrawCard(cardClass, cardPool, Instance ? Instance->Deals() : std::vector<DailyPlayerDynamic>());
}

std::string DailyDeals::GetDailyDealsAsJson() {
  if (!Instance) throw std::runtime_error("Cannot get daily deals json, Instance is null");
  return JsonText(ToJson(Instance->_dailyDealsDynamicCatalog));
}
void DailyDeals::LoadDailyDealsFromJson(const std::string& json) {
  DailyDealsDynamicCatalog parsed;
  if (Instance && Guard("[DailyDeals] import", [&] { FromText(json, "deals", parsed); }))
    Instance->_dailyDealsDynamicCatalog = std::move(parsed);
}
void DailyDeals::SaveDailyDealsDynamicCatalogFromJson(const std::string& json, bool) {
  FileSave::SavePlain(dealsFile, [json] { return json; });
}

// Tiles

int DailyDeals::Copies(const DailyPlayerDynamic& deal) const {
  if (deal.payout >= 1) return deal.payout;
  DailyDealInfo defaults = Chests::Instance()->GetDailyDealInfo();  // without data, the defaults below apply
  if (!defaults.commonPayout) defaults = {.commonPayout = 20, .rarePayout = 10, .epicPayout = 4, .legendaryPayout = 1};
  if (deal.playerClass == "Rare") return defaults.rarePayout;
  if (deal.playerClass == "Epic") return defaults.epicPayout;
  return deal.playerClass == "Legendary" ? defaults.legendaryPayout : defaults.commonPayout;
}

// Kinds that aren't compared here are cards. A new kind of chest needs "Chest" in its name, because PurchaseChest()
// looks for that.
void DailyDeals::UpdatePurchaseButtons() {
  if (!dailyDealsContainer) return;
  SceneObject* row = dailyDealsContainer.Get();
  for (SceneObject* tile : std::vector(row->Children())) Destroy(tile);
  const StandardUIController* menus = StandardUIController::IfAvailable();
  for (const DailyPlayerDynamic& deal : Deals()) {
    const std::string& kind = deal.playerClass;
    const auto chest = [&](const char* type) {
      if (chestPrefab) Copy(chestPrefab.Get(), row)->OverrideChestType(type, deal);
    };
    if (kind == "Chest") {
      chest("daily");
    } else if (kind == "NewLegendaryChest") {
      chest("new_legendary_deal");
    } else if (kind == "LegendaryChest") {
      chest("legendary_deal");
    } else if (kind == "Gems") {
      if (gemsPrefab) Copy(gemsPrefab.Get(), row)->OverrideButtonType(deal, FreePayout(deal));
    } else if (kind == "Coins") {
      if (coinsPrefab) Copy(coinsPrefab.Get(), row)->Init({"Coins", 0, FreePayout(deal), 0}, &deal);
    } else if (kind == "Locked") {
      if (lockedPrefab) Copy(lockedPrefab.Get(), row)->Init(deal.payout);
    } else if (menus && menus->shopPlayerPrefab) {
      SceneObject* tile = CopyObject(menus->shopPlayerPrefab.Get(), row);
      if (auto* card = tile->GetInChildren<PurchasePlayerButton>(Inactive::Include)) card->Show(deal, Copies(deal));
    }
  }
}

// Buying

int DailyDeals::FreePayout(const DailyPlayerDynamic& deal) { return deal.payout < 1 ? defaultFreeAmount : deal.payout; }

// The tiles may be replaced and the menu closed while the ad is playing, so the reward must not depend on either.
void DailyDeals::ClaimFreeDeal() {
  if (Deals().empty() || Deals()[0].purchasedCount >= maxFreeClaims) return;
  const DailyPlayerDynamic deal = Deals()[0];
  if (deal.playerClass != "Gems" && deal.playerClass != "Coins") return;
  const int64_t row = _dailyDealsDynamicCatalog.startTime;
  if (deal.purchasedCount == 0) return GrantFreeDeal(deal, row);
  ShopAd::Show([deal, row] { GrantFreeDeal(deal, row); }, "daily_shop", std::to_string(ReportId(deal)));
}

void DailyDeals::GrantFreeDeal(const DailyPlayerDynamic& deal, int64_t row) {
  if (!UserData::FinishedLoading()) return;
  UserData& user = *UserData::Instance;
  const int amount = FreePayout(deal);
  const bool gems = deal.playerClass == "Gems";
  if (gems)
    user.Give(UserData::Currency::Gems, amount);
  else
    user.Give(UserData::Currency::Coins, amount);
  if (!Instance)
    MarkFreeDealBoughtInFile(row);
  else if (row == Instance->Row())
    Instance->MarkFreeDealBought();
  CardReport::Send("Search",
                   {.counter = "currency_grant",
                    .type = "daily_deal",
                    .game_mode = gems ? fmt::format("0_{}_0_0_0", amount) : fmt::format("{}_0_0_0_0", amount)});
  TellGuides();
}

// Outside the menu, the row only exists in its file, so the claim has to be saved there.
void DailyDeals::MarkFreeDealBoughtInFile(int64_t row) {
  auto stored = ShopFile::Read<DailyDealsDynamicCatalog>(dealsFile);
  if (!stored || stored->startTime != row || stored->playerDynamic.empty()) return;
  QuestManager::ProgressQuests(QuestType::BuyDailyDeal, 1);
  stored->playerDynamic[0].UpdatePurchase(true);
  ShopFile::Write(dealsFile, *stored);
}

void DailyDeals::MarkFreeDealBought() {
  if (!Deals().empty()) MarkBought(_dailyDealsDynamicCatalog.playerDynamic[0]);
}

void DailyDeals::MarkBought(DailyPlayerDynamic& deal) {
  QuestManager::ProgressQuests(QuestType::BuyDailyDeal, 1);
  deal.UpdatePurchase(true);
  SaveDailyDealsDynamicCatalog();
  CheckNotifyFree();
}

bool DailyDeals::Sells(const PlayerInfoStatic* card) const {
  return std::ranges::any_of(Deals(), [&](const DailyPlayerDynamic& deal) {
    return deal.id == card->id && DailyDealList::IsCard(deal.playerClass) && !deal.purchased;
  });
}

void DailyDeals::PurchasePlayer(const PlayerInfoStatic* card) {
  for (DailyPlayerDynamic& deal : _dailyDealsDynamicCatalog.playerDynamic) {
    if (deal.id != card->id || !DailyDealList::IsCard(deal.playerClass) || deal.purchased) continue;
    GameStatTracker::DailyDealPurchased(card->rarity);
    MarkBought(deal);
    break;
  }
  TellGuides();
}

// Marks the first chest that hasn't been bought. If a row had two, the caller would have to say which one it was.
void DailyDeals::PurchaseChest(const ChestInfo* chest) {
  for (DailyPlayerDynamic& deal : _dailyDealsDynamicCatalog.playerDynamic) {
    if (deal.playerClass.find("Chest") == std::string::npos || deal.purchased) continue;
    if (chest) GameStatTracker::ChestPurchased(*chest, ChestOrigin::DailyDeal);
    return MarkBought(deal);
  }
}

void DailyDeals::CheckNotifyFree() {
  if (!Deals().empty()) OnNotifyFreeDeal(IsFreeDealAvailable());
}

// Refreshing the row early

int DailyDeals::CoinRefreshAvailable() const { return QvPrefs::GetInt(coinRefreshKey, CoinRefreshMax()); }
int DailyDeals::AdRefreshAvailable() const { return QvPrefs::GetInt(adRefreshKey, AdRefreshMax); }

int DailyDeals::CoinRefreshPrice() const {
  if (refreshCoinPrices.empty()) return 0;
  return refreshCoinPrices[std::clamp(CoinRefreshMax() - CoinRefreshAvailable(), 0, CoinRefreshMax() - 1)];
}

void DailyDeals::OnRefreshBtnClicked() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!ConnectionCheck() || !menus) return;
  const bool coins = CoinRefreshAvailable() > 0, ad = AdRefreshAvailable() > 0;
  menus->ShowGenericPopup(
      {.title = SayTagged("RefreshDailyDeals", "Refresh Daily Deals"),
       .message = SayTagged("RefreshDailyDealsDesc",
                            "Refresh to get a new selection of Daily Deals!\n\nGet new Refreshes every {0} hours!",
                            refreshCooldown),
       .ok = SayTagged("CoinsDailyDeals", "{0:N0} coins ({1}/{2})", CoinRefreshPrice(), CoinRefreshAvailable(),
                       CoinRefreshMax()),
       .cancel = SayTagged("WatchAdDailyDeals", "Watch ({0}/{1})", AdRefreshAvailable(), AdRefreshMax),
       .onOk = {this,
                [this, row = Row()] {
                  if (OfferCheck(IsCurrentRow(row))) RefreshDealsCoins();
                }},
       .onCancel = {this,
                    [this, row = Row()] {
                      if (OfferCheck(IsCurrentRow(row))) RefreshDealsAd();
                    }},
       .okCosts = true,
       .okColour = coins ? GenericPopup::Yellow : GenericPopup::Grey,
       .cancelColour = ad ? GenericPopup::Yellow : GenericPopup::Grey,
       .cancelAdIcon = true,
       .okInteractable = coins,
       .cancelInteractable = ad,
       .manualCloseOnly = true,
       .showExitButton = true,
       .callCancelOnTapOff = false,  // the back key must not start an ad
       .alreadyLocalized = true});
}

void DailyDeals::RefreshDealsCoins() {
  if (CoinRefreshAvailable() < 1 || !UserData::FinishedLoading()) return;
  const int price = CoinRefreshPrice();
  const auto report = [&](const char* counter, int amount) {
    return CardReport::Values{.counter = counter,
                              .type = "coin_refresh",
                              .game_mode = fmt::format("{}_0_0_0_0", amount),
                              .end_state = DailyDealCatalogString()};
  };
  if (!UserData::Instance->Pay(UserData::Currency::Coins, price)) {
    if (auto* menus = StandardUIController::IfAvailable()) menus->ShowPinchPopup(/*isGems*/ false);
    return CardReport::Send("Registration Complete", report("pinch", price));
  }
  QvPrefs::SetInt(coinRefreshKey, CoinRefreshAvailable() - 1);
  FinishRefresh();
  CardReport::Send("Search", report("currency_grant", -price));
}

void DailyDeals::RefreshDealsAd() {
  if (AdRefreshAvailable() < 1) return;
  ShopAd::Show(
      [row = Row(), left = AdRefreshAvailable() - 1] {
        // The next row may have come during the ad, with refreshes of its own.
        if (Instance && !Instance->IsCurrentRow(row)) return;
        QvPrefs::SetInt(adRefreshKey, left);
        if (Instance) return Instance->FinishRefresh();
        ShopFile::Write(dealsFile, DailyDealsDynamicCatalog());  // the menu will draw new deals
      },
      "daily_shop", DailyDealCatalogString());
}

void DailyDeals::FinishRefresh() {
  RefreshDeals(/*forceRefresh*/ true);
  QvPrefs::SetString("LastRefreshedDealTick", std::to_string(GameClock::UtcNowTicks()));  // nothing reads it so far
}

void DailyDeals::ResetDailyDealRefreshes() {
  QvPrefs::SetInt(coinRefreshKey, CoinRefreshMax());
  QvPrefs::SetInt(adRefreshKey, AdRefreshMax);
}
