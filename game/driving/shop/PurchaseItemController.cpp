#include "game/driving/shop/PurchaseItemController.h"

#include "engine/platform/Preferences.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/OrdersSinceUpload.h"

REGISTER(PurchaseItemController)

using Assets::Scripts::PlayerStat;
using services::Product;

namespace {

constexpr const char* processing = "processing";
// Enough for the orders that five devices remember. An order that is missing here would be granted again.
constexpr size_t maxGrantedOrders = 5 * OrdersSinceUpload::maxRemembered;

// When the store last confirmed the player's subscriptions, by product (UTC ticks). Stays on the device, because each
// device has its own store: DeviceKeys.h lists this key.
constexpr const char* subscriptionsKey = "subscriptionsConfirmed";
using Subscriptions = std::map<std::string, int64_t>;
Subscriptions KnownSubscriptions() {
  Subscriptions known;
  if (const std::string text = QvPrefs::GetString(subscriptionsKey); !text.empty())
    Guard("[PurchaseItemController]", [&] { FromText(text, subscriptionsKey, known); });
  return known;
}
void SaveSubscriptions(const Subscriptions& known) { QvPrefs::SetString(subscriptionsKey, JsonText(ToJson(known))); }

void SetProcessing(bool on) {
  if (const CanvasManager* canvas = CanvasManager::IfAvailable()) ShowPart(canvas->processingTransaction, on);
}

// `amounts` lists coins, diamonds, gas, attempts and keys, joined by "_". Amounts that are missing at the end are 0.
void ReportGrant(const std::string& productID, const std::string& car, const std::string& amounts) {
  PlayerStat::Report(
      "Search",
      {.counter = "currency_grant", .type = "purchase", .type_2 = productID, .game_mode = car, .end_state = amounts});
}

// The first of these words that occurs in the id of a consumable decides what it gives. ResourcePopUp.cpp uses the same
// words to find packs of coins, diamonds and keys.
struct Goods {
  const char* word;
  void (*give)(PurchaseItemController& to, const IAPItem& item);
};
constexpr Goods allGoods[] = {
    {"coin", [](auto& to, const IAPItem& item) { to.PurchaseCoin(item.currency, item.productID); }},
    {"diamond", [](auto& to, const IAPItem& item) { to.PurchaseDiamond(item.currency, item.productID); }},
    {"package",
     [](auto& to, const IAPItem& item) { to.PurchasePackage(item.productID, item.currency, item.premiumCurrency); }},
    {"eventattempt", [](auto& to, const IAPItem& item) { to.PurchaseEventAttempts(item.currency, item.productID); }},
    {"bronzekeys", [](auto& to, const IAPItem& item) { to.PurchaseKeysPackage(item.productID, item.currency, 0, 0); }},
    {"silverkeys", [](auto& to, const IAPItem& item) { to.PurchaseKeysPackage(item.productID, 0, item.currency, 0); }},
    {"goldkeys", [](auto& to, const IAPItem& item) { to.PurchaseKeysPackage(item.productID, 0, 0, item.currency); }},
};

const Goods* GoodsOf(const std::string& productId) {
  const auto goods =
      std::ranges::find_if(allGoods, [&](const Goods& each) { return productId.find(each.word) != std::string::npos; });
  return goods == std::end(allGoods) ? nullptr : goods;
}

// Logs products that a player would pay for without getting anything.
void ReportProductsThatGiveNothing() {
  for (const IAPItem& item : Purchaser::instance->iapItems) {
    const std::string& id = item.productID;
    if (item.productType == PType::Consumable && !Purchaser::BelongsToCardGame(id) && !GoodsOf(id) && !IsRacePass(id) &&
        !IsStarterPack(id))
      LogError("[PurchaseItemController] {} is sold, but no word of its id says what it gives.", id);
  }
}

int CurrentSeason() {
  const RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  return pass ? pass->GetCurrentRacePassSeasonNum() : -1;
}

}  // namespace

void PurchaseItemController::OnCreate() {
  if (Instance) return Destroy(object);
  Instance = this;
  Purchaser::alreadyOwned = &PurchaseItemController::OwnsPermanently;
  object->KeepAcrossScenes();
}

void PurchaseItemController::OnStart() {
  Purchaser& purchaser = *Purchaser::instance;
  purchaser.onItemPurchased.Add(this, &PurchaseItemController::OnPurchaseSuccess);
  purchaser.onItemRestored.Add(this, &PurchaseItemController::OnItemRestored);
  purchaser.onPurchaseFailed.Add(this, &PurchaseItemController::OnPurchaseFailed);
  purchaser.onPurchaseStarted.Add(this, [this] { Run(ShowProcessing(), processing); });
  purchaser.onAlreadyPending.Add(this, [](const std::string& title, const std::string& message) {
    if (CanvasManager::Available()) CanvasManager::Instance()->ShowGenericText(title, message, /*toast*/ true);
  });
  purchaser.onPurchaserInitialized.Add(this, &PurchaseItemController::ForgetEndedSubscriptions);
  Run(GrantKnownSubscriptions());
  Run([this]() -> Routine {
    co_await Until([] { return Purchaser::instance && !Purchaser::instance->iapItems.empty(); });
    ReportProductsThatGiveNothing();
    // Seasons only exist once the driving game has loaded, and without them no pass would be granted.
    co_await Until(&RacePassDataManager::Available);
    PlayerInfo::Instance()->AddUserDataInitializedCallback([this] { GrantMissingOrders(); });
  });
}

bool PurchaseItemController::OwnsPermanently(const std::string& productId) {
  if (Purchaser::BelongsToCardGame(productId)) return false;
  if (IsStarterPack(productId)) return Purchaser::instance->HasPreviouslyPurchased(productId);
  const RacePassDataManager* season = RacePassDataManager::IfAvailable();
  return IsRacePass(productId) && season && season->HasBoughtPass();
}

Routine PurchaseItemController::ShowProcessing() {
  SetProcessing(true);
  co_await RealSeconds(Purchaser::maxProcessingTime);
  SetProcessing(false);
}

// Grants purchases that are missing in the cloud save, because another device has overwritten it without knowing them.
void PurchaseItemController::GrantMissingOrders() {
  auto& grantedOrders = PlayerInfo::Instance()->userData->grantedOrders;
  for (const OrdersSinceUpload::Order& order : OrdersSinceUpload::OfThisPlayer()) {
    if (std::ranges::count(grantedOrders.Get(), order.transaction) > 0) continue;
    const IAPItem* item = Purchaser::instance->GetIAPItem({.id = order.product});
    const bool oldPass = IsRacePass(order.product) && order.season != CurrentSeason();
    if (!item || oldPass) continue;
    const bool isSubscription = item->productType == PType::Subscription;
    bool isGranted = true;
    if (isSubscription)
      AddFreeBonusSubscriptionCar(order.product);  // the store itself reports whether the subscription is active
    else
      isGranted = Grant(*item, /*alreadyGranted*/ false);
    if (!isGranted) continue;
    Log("[PurchaseItemController] {} was missing in the save of the cloud and is given again.", order.product);
    grantedOrders.Add(order.transaction);
    if (!isSubscription && !Purchaser::instance->HasPreviouslyPurchased(order.product))
      Purchaser::instance->AddPurchasedItem(*item);
  }
}

void PurchaseItemController::HideProcessing() {
  StopRoutine(processing);
  SetProcessing(false);
}

void PurchaseItemController::OnPurchaseSuccess(const IAPItem& item, int, const std::string&, const std::string&,
                                               const Product& product) {
  HideProcessing();
  if (Purchaser::BelongsToCardGame(item.productID)) return;
  Run([this, item, product]() -> Routine {
    // Seasons only exist in the driving game, so a player who is in Feast Lane gets the pass on returning from there.
    if (IsRacePass(item.productID) && !RacePassDataManager::Available())
      co_await Until(&RacePassDataManager::Available);
    PlayerInfo::Instance()->AddUserDataInitializedCallback([this, item, product] { ProcessOrder(item, product); });
  });
}

void PurchaseItemController::ProcessOrder(const IAPItem& item, const Product& product) {
  Purchaser& purchaser = *Purchaser::instance;
  auto& grantedOrders = PlayerInfo::Instance()->userData->grantedOrders;
  const std::string orderId = purchaser.GetTransactionId(product);
  const bool alreadyGranted = std::ranges::count(grantedOrders.Get(), orderId) > 0;
  repeatedProduct = alreadyGranted ? product.id : "";
  const bool isGranted = Grant(item, alreadyGranted);
  if (!isGranted) {
    LogError("Nothing could be given for {}, so its order stays open.", product.id);
    return purchaser.ReleasePendingOrderForRetry(product);
  }
  if (!alreadyGranted) {
    grantedOrders.Change([&](std::vector<std::string>& all) {
      all.push_back(orderId);
      if (all.size() > maxGrantedOrders) all.erase(all.begin());
    });
    if (item.productType != PType::NonConsumable) OrdersSinceUpload::Remember({orderId, product.id, CurrentSeason()});
  }
  Run(Confirm(product));
}

// Waits for the end of the frame, when all listeners have recorded the purchase: the history, used offers, the pass.
// Saves it, and then tells the store that the order is complete.
Routine PurchaseItemController::Confirm(Product product) {
  co_await EndOfFrame();
  Purchaser& purchaser = *Purchaser::instance;
  Preferences::Flush();  // contains the subscriptions, for starts without the store
  const bool isSaved = SaveFileManager::SaveAll();
  if (isSaved) {
    purchaser.FinishPurchase(product);
  } else {
    LogError("What was bought could not be stored: the order of {} stays open.", product.id);
    purchaser.ReleasePendingOrderForRetry(product);
  }
}

// Returns false if the order can't be granted. A repeated order only renews subscriptions and the removal of ads.
bool PurchaseItemController::Grant(const IAPItem& item, bool alreadyGranted) {
  switch (item.productType) {
    case PType::Subscription:
      ConfirmSubscription(item);
      if (!alreadyGranted) AddFreeBonusSubscriptionCar(item.productID);
      return true;
    case PType::NonConsumable:
      GrantNonConsumableEntitlements();
      return true;
    case PType::Consumable:
      return GrantConsumable(item, alreadyGranted);
  }
  return false;
}

bool PurchaseItemController::GrantConsumable(const IAPItem& item, bool alreadyGranted) {
  const std::string& id = item.productID;
  if (const Goods* goods = GoodsOf(id)) {
    if (!alreadyGranted) goods->give(*this, item);
    return true;
  }
  if (IsRacePass(id)) return alreadyGranted || PurchaseRacePassForThisSeason(id);
  if (IsStarterPack(id)) {
    if (!alreadyGranted) PurchaseStarterPack(id);
    return true;
  }
  LogError("Not specified.");
  return false;
}

void PurchaseItemController::PurchaseCoin(int amount, const std::string& productID) {
  PlayerInfo& player = *PlayerInfo::Instance();
  player.AddCurrency(ResourceType::Coin, amount);
  ReportGrant(productID, player.GetGenericGameModeInfo(), fmt::format("{}_0_0_0_0_0_0", amount));
}
void PurchaseItemController::PurchaseDiamond(int amount, const std::string& productID) {
  PlayerInfo::Instance()->AddCurrency(ResourceType::Diamond, amount);
  ReportGrant(productID, PlayerStat::CarAndSkin(), fmt::format("0_{}_0_0_0_0_0", amount));
}
void PurchaseItemController::PurchasePackage(const std::string& productID, int currency, int premiumCurrency) {
  PlayerInfo& player = *PlayerInfo::Instance();
  player.OfferPurchased(productID, currency, premiumCurrency);
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (canvas && player.SaleSkuToShow().empty()) ShowPart(canvas->saleTabUI, false);  // this was the last one on sale
  ReportGrant(productID, PlayerStat::CarAndSkin(), fmt::format("{}_{}_0_0_0_0_0", currency, premiumCurrency));
}
void PurchaseItemController::PurchaseEventAttempts(int amount, const std::string& productID) {
  PlayerInfo::Instance()->AddCurrency(ResourceType::EventAttempt, amount);
  ReportGrant(productID, PlayerStat::CarAndSkin(), fmt::format("0_0_0_{}", amount));
}
void PurchaseItemController::PurchaseKeysPackage(const std::string& productID, int bronzeKeys, int silverKeys,
                                                 int goldKeys) {
  PlayerInfo::Instance()->KeyOfferPurchased(productID, bronzeKeys, silverKeys, goldKeys);
  ReportGrant(productID, PlayerStat::CarAndSkin(), fmt::format("0_0_0_0_{}_{}_{}_0", bronzeKeys, silverKeys, goldKeys));
}
bool PurchaseItemController::PurchaseRacePassForThisSeason(const std::string& productID) {
  RacePassDataManager* season = RacePassDataManager::IfAvailable();
  if (!season) return false;
  season->ActivateRacePassPremium();
  ReportGrant(productID, PlayerStat::CarAndSkin(), "0_0_0_0_0_0_0_0");
  return true;
}
void PurchaseItemController::PurchaseStarterPack(const std::string& productID) {
  PlayerInfo::Instance()->StarterPackPurchased(productID);
}
void PurchaseItemController::AddFreeBonusSubscriptionCar(const std::string& productId) {
  PlayerInfo::Instance()->AddFreeBonusSubscriptionCar(productId);
}

void PurchaseItemController::ConfirmSubscription(const IAPItem& item) {
  confirmedSubscriptions.insert(item.productID);
  Subscriptions known = KnownSubscriptions();
  known[item.productID] = GameClock::UtcNowTicks();
  SaveSubscriptions(known);
  GrantSubscriptionEntitlements(item);
}

// Called when the store has reported everything that the player has.
void PurchaseItemController::ForgetEndedSubscriptions() {
  if (!Purchaser::IsInitialized()) return;
  Subscriptions known = KnownSubscriptions();
  const size_t ended =
      std::erase_if(known, [this](const auto& each) { return !confirmedSubscriptions.count(each.first); });
  if (ended > 0) SaveSubscriptions(known);
}

// Grants the subscriptions that the store confirmed earlier if it can't be reached now: a player who has paid for a
// year must not lose them for a day.
Routine PurchaseItemController::GrantKnownSubscriptions() {
  constexpr float timeout = 3;  // seconds
  co_await Until([] { return Purchaser::instance && !Purchaser::instance->iapItems.empty(); });
  co_await Until([] { return Purchaser::state != PurchaserState::LOADING; }, timeout);
  if (Purchaser::IsInitialized()) co_return;
  for (const auto& [product, since] : KnownSubscriptions())
    if (const IAPItem* item = Purchaser::instance->GetIAPItem({.id = product});
        item && GameClock::UtcNowTicks() - since <= TimeSpan::Days(item->subscriptionDays).ticks)
      GrantSubscriptionEntitlements(*item);
}

// These last until the game quits. At every start, the store reports what the player owns.
void PurchaseItemController::GrantSubscriptionEntitlements(const IAPItem& item) {
  RunFacts* run = RunningGame();
  if (!run) return;
  run->isVipPremium = true;
  run->showAds = false;
  if (!item.notUnlimitedEnergy) {
    run->unlimitedEnergy = true;
    PlayerInfo* player = PlayerInfo::Instance();
    player->AddUserDataInitializedCallback([player] { player->AddEnergy(PlayerInfo::maxEnergy, false); });
  }
  if (!item.notPremiumSubscription) run->isPremium = true;
}

void PurchaseItemController::GrantNonConsumableEntitlements() {
  // StartupStages.cpp checks for exactly this value at the next start.
  QvPrefs::SetString("noads", "true");
  if (RunFacts* run = RunningGame()) run->showAds = false;
}

void PurchaseItemController::OnItemRestored(const IAPItem& item, const Product&) {
  if (item.productType == PType::Consumable) return;
  HideProcessing();
  if (item.productType == PType::Subscription)
    ConfirmSubscription(item);
  else
    GrantNonConsumableEntitlements();
  SaveFileManager::SaveNow();
}

void PurchaseItemController::OnPurchaseFailed(const std::string& failMsg, const std::string&) {
  if (!CanvasManager::Available()) return;
  HideProcessing();
  CanvasManager::Instance()->ShowGenericText(Say("Please Try Again"), failMsg, /*toast*/ true);
}
