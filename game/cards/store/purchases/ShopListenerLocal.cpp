#include "game/cards/store/purchases/ShopListenerLocal.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/ChurnManager.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/cards/store/shop/StarterPack.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(ShopListenerLocal)
REGISTER(StarterPack)

using services::Product;
using StandardModule::PlayerStat;

namespace {

// Words in the ids of content/resources/Data/IapData.json decide what else an order grants: "battle.pass", "plus" and
// "starterpack".
bool IsPass(const std::string& productId) { return productId.find("battle.pass") != std::string::npos; }
bool HasPlusTiers(const std::string& productId) { return productId.find("plus") != std::string::npos; }

// Null if there is no such chest.
ChestInfo* ChestOf(const IAPItem& item) {
  ChestInfo* chest = Chests::FindByName(item.chestId, UserData::Instance->Arena());
  if (!chest) LogError("Invalid chest type specified in {}", item.productID);
  return chest;
}

void OpenBoughtChest(const IAPItem& item, ChestInfo chest) {
  chest.bonusGems = item.premiumCurrency;
  chest.bonusGold = item.freemiumCurrency;
  chest.bonusEmotes = item.emotes;
  chest.bonusAvatars = item.avatars;
  Chests::Instance()->OpenChest(chest, UserData::Instance->Arena(), /*giveRuby*/ true, ChestOrigin::Shop);
}

void GiveCurrencies(const IAPItem& item, bool doubled) {
  UserData& user = *UserData::Instance;
  const int gems = item.premiumCurrency * (doubled ? 2 : 1);
  user.Give(UserData::Currency::Gems, gems);
  user.Give(UserData::Currency::Coins, item.freemiumCurrency);
  for (const int emote : item.emotes)
    if (user.UnlockEmote(emote, /*grantRewardIfDuplicate*/ true))
      CosmeticResources::PlayerStatEmotePurchase(int(item.price), emote);
  for (const int avatar : item.avatars) user.UnlockAvatar(avatar, /*grantRewardIfDuplicate*/ true);
  PlayerStat::Report("Search",
                     CardReport::WithPlayerStatus({.counter = "currency_grant",
                                                   .type = "buy_iap_consumable",
                                                   .type_2 = item.productID,
                                                   .game_mode = fmt::format("{}_{}_0_0_0", item.freemiumCurrency, gems),
                                                   .game_mode_2 = doubled ? "True" : "False",
                                                   .currentLevel = user.Arena()}));
}

void GivePass(const IAPItem& item) {
  UserData::Instance->UnlockBattlePass(true);
  if (HasPlusTiers(item.productID)) UserData::Instance->UnlockPlusTiers();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->OnPremiumCoopModePurchse();
  menus->CheckVIPFeatures();
  menus->OpenBattlePass();
}

// Returns false, and gives nothing, if a chest of the item doesn't exist.
bool GiveContents(const IAPItem& item) {
  const UserData& user = *UserData::Instance;
  const bool hasChest = !item.chestId.empty(), hasLegendaryChest = item.specialGrant == "legendary";
  ChestInfo* chest = hasChest ? ChestOf(item) : nullptr;
  ChestInfo* legendaryChest =
      hasLegendaryChest ? Chests::Instance()->GetChestInfo(ChestType::SaleLegendaryChest, user.Arena()) : nullptr;
  if ((hasChest && !chest) || (hasLegendaryChest && !legendaryChest)) return false;

  if (chest)
    OpenBoughtChest(item, *chest);
  else
    GiveCurrencies(item, ShopListenerLocal::IsDoubled(item));
  if (IsStarterPack(item.productID) && StarterPack::instance) {
    StarterPack::instance->GrantStarterPackBonus();
    StarterPack::instance->object->SetActive(false);
    QvPrefs::SetString("purchasedStarterPack", "true");
  }
  if (IsPass(item.productID)) GivePass(item);
  if (legendaryChest) {
    Chests::Instance()->OpenChest(*legendaryChest, user.Arena(), /*giveRuby*/ false, ChestOrigin::Shop);
    PlayerStat::Report("Search",
                       CardReport::WithPlayerStatus(
                           {.counter = "currency_grant", .type = "buy_legendary_special", .game_mode = "0_0_0_0_0"}));
  }
  PlayerStat::Report("Add to Wishlist", CardReport::WithPlayerStatus(
                                            {.counter = "postback", .type = item.productID, .price = item.price}));
  return true;
}

constexpr const char* processingRoutine = "processing";

// Shows "One moment…" over the whole menu.
void SetProcessing(bool on) {
  if (const StandardUIController* menus = StandardUIController::IfAvailable())
    ShowPart(menus->processingTransactionWindow, on);
}

void RefreshPurchaseButtons() {
  for (PurchaseButton* button : FindAll<PurchaseButton>()) button->SetInfo();
}

}  // namespace

void ShopListenerLocal::OnCreate() {
  if (Instance) return Destroy(object);
  Instance = this;
  object->KeepAcrossScenes();
  Log("Item Purchase Listener Local");
}

void ShopListenerLocal::OnStart() {
  // Load the card game's rules for lapsed players during startup.
  if (AssetManager* assets = AssetManager::IfAvailable())
    assets->onAssetBundlesLoaded.Add(this, [] { ChurnManager::Instance()->Preload(); });
  Purchaser::onFreeGems.Add(this, &ShopListenerLocal::GiveFreeGems);
  if (!Purchaser::instance) return;
  Purchaser::instance->onItemPurchased.Add(this, &ShopListenerLocal::OnItemPurchased);
  Purchaser::instance->onPurchaseFailed.Add(this, &ShopListenerLocal::OnPurchaseFailed);
  Purchaser::instance->onPurchaseStarted.Add(this, [this] { Run(ShowProcessing(), processingRoutine); });
  Purchaser::instance->onAlreadyPending.Add(this, &ShopListenerLocal::ShowMessage);
  Purchaser::instance->onPurchaserInitialized.Add(this, &ShopListenerLocal::OnPurchaserInitialized);
}

// Grants the free deal from the garage's shop, where DailyDeals may not exist.
void ShopListenerLocal::GiveFreeGems(int gems) {
  if (!UserData::FinishedLoading()) return LogError("[ShopListenerLocal] There is nobody who can get free gems.");
  UserData::Instance->Give(UserData::Currency::Gems, gems);
  if (DailyDeals::Instance) DailyDeals::Instance->PurchaseGems();
  CardReport::Send(
      "Search",
      {.counter = "currency_grant", .type = "daily_deal", .end_state = fmt::format("0_{}_0_0_0_0_0_0", gems)});
}

void ShopListenerLocal::Buy(const std::string& productId, const std::string& eventField) {
  if (!ConnectionCheck() || !Purchaser::instance) return;
  const bool isOwned = IsPass(productId) && UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  if (isOwned) return ToastInMenu(SayTagged("txtAlreadyYours", "You already have this."));
  const IAPItem* item = Purchaser::instance->GetIAPItem({.id = productId});
  if (item && Instance && !Purchaser::IsPendingPurchase(Instance->doubledProduct))
    Instance->doubledProduct = IsDoubled(*item) ? productId : "";
  Purchaser::instance->BuyProductID(productId, eventField);
  RefreshPurchaseButtons();  // the other buttons no longer promise doubled gems
}

// Gems are doubled if the player had no purchases when ordering them, even if a slow store delivers other orders first.
bool ShopListenerLocal::IsDoubled(const IAPItem& item) {
  const bool sellsGems = !item.isSaleItem && item.premiumCurrency > 0 && item.chestId.empty();
  if (!sellsGems || Remote().iapDoubleFirst != 1 || !UserData::FinishedLoading()) return false;
  const std::string doubledId = Instance ? Instance->doubledProduct : "";
  if (Purchaser::IsPendingPurchase(doubledId)) return item.productID == doubledId;
  return UserData::Instance->PurchasedIapItems().empty();
}

void ShopListenerLocal::OnPurchaserInitialized() {
  const std::vector<PurchaseButton*> buttons = FindAll<PurchaseButton>();
  Log("setting up pbuttons for late startup{}", buttons.size());
  for (PurchaseButton* button : buttons) {
    Log("setting up pbutton{}", button->object->name);
    button->SetInfo();
  }
}

Routine ShopListenerLocal::ShowProcessing() {
  SetProcessing(true);
  co_await RealSeconds(Purchaser::maxProcessingTime);
  SetProcessing(false);
}

void ShopListenerLocal::HideProcessing() {
  StopRoutine(processingRoutine);
  SetProcessing(false);
}

void ShopListenerLocal::OnPurchaseFailed(const std::string& title, const std::string& description) {
  HideProcessing();
  RefreshPurchaseButtons();  // the buttons may promise doubled gems again
  ShowMessage(title, description);
}

void ShopListenerLocal::ShowMessage(const std::string& title, const std::string& description) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !menus->processingTransactionWindow) return;
  menus->ShowGenericPopup(
      {.title = title, .message = description, .ok = SayTagged("txtContinue", "Continue"), .alreadyLocalized = true});
}

void ShopListenerLocal::OnItemPurchased(const IAPItem& item, int index, const std::string& payload,
                                        const std::string& receiptID, const Product& product) {
  if (!Purchaser::BelongsToCardGame(item.productID)) return;
  orders.push_back({item, index, payload, receiptID, Purchaser::instance->GetTransactionId(product), product});
  ShowNext();
}

void ShopListenerLocal::ShowNext() {
  if (orders.empty() || menuShowingOrder || !UserData::FinishedLoading() || !Inventory::FinishedLoading()) return;
  const Order& order = orders.front();
  if (Contains(UserData::Instance->userDataInfo.grantedOrders, order.transaction)) return FinishGrantedOrder();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !menus->purchaseSuccessOverlay) return;
  HideProcessing();

  // A new season removes the old pass, so it has to start before a new pass is granted.
  if (IsPass(order.item.productID) && UserData::Instance->IsNewSeason()) {
    if (menuStartingSeason == menus) return;  // already asked
    menuStartingSeason = menus;
    menus->CheckSeasonEnd();
    if (UserData::Instance->IsNewSeason()) return;
  }
  menuShowingOrder = menus;
  menus->ShowPurchaseSuccessOverlay({this, [this](const IAPItem&, int, const std::string&, const std::string&,
                                                  const Product&) { OnOrderConfirmed(); }},
                                    order.item, order.index, order.payload, order.receipt, order.product);
  if (!order.item.isSaleItem) menus->SetPopupSaleGracePeriod(Remote().NonSalePurchaseGraceHours);
}

// The player already has the items, but the store has reported the order again. Purchaser's history may lack it.
void ShopListenerLocal::FinishGrantedOrder() {
  const Order order = std::move(orders.front());
  orders.pop_front();
  if (Purchaser::instance->GetPurchaseCount(order.item.productID) < UserData::Instance->GetPurchaseCount(&order.item))
    Purchaser::instance->AddPurchasedItem(order.item);
  Run(FinishWhenStored(order));
}

void ShopListenerLocal::OnOrderConfirmed() {
  menuShowingOrder = nullptr;
  if (orders.empty()) return;
  const Order order = std::move(orders.front());
  orders.pop_front();
  GrantPurchasedItems(order);
}

void ShopListenerLocal::GrantPurchasedItems(const Order& order) {
  const IAPItem& item = order.item;
  Log("ShopListenerLocal - Granting purchased item {}, index {}, payload {}, receiptID {}, product {}", item.ToString(),
      order.index, order.payload, order.receipt, order.product.id);
  const bool given = item.productType != PType::Consumable || GiveContents(item);
  if (!given) {
    LogError("Nothing could be given for {}, so its order stays open.", item.productID);
    Purchaser::instance->ReleasePendingOrderForRetry(order.product);
    return OnPurchaseFailed(SayTagged("txtPurchaseFailedTitle", "Purchase Failed!"),
                            SayTagged("txtTryAgainLaterMsg", "Please Try Again Later!"));
  }
  // Add the order before AddPurchasedItem(), which saves both together. Otherwise the player could get the items twice.
  // GiveContents() has to come earlier, because previous purchases decide whether gems are doubled.
  UserData& user = *UserData::Instance;
  user.userDataInfo.grantedOrders.push_back(order.transaction);
  user.AddPurchasedItem(item);
  Purchaser::instance->onGranted.Raise(item, order.index, order.payload, order.receipt, order.product);
  RefreshPurchaseButtons();
  Run(FinishWhenStored(order));
}

// Waits a frame, so that all listeners of onGranted have updated their data.
Routine ShopListenerLocal::FinishWhenStored(Order order) {
  co_await NextFrame();
  if (!SaveFileManager::SaveAll()) {
    LogError("What was bought could not be stored: the order of {} stays open.", order.product.id);
    Purchaser::instance->ReleasePendingOrderForRetry(order.product);
    co_return;
  }
  const bool finished = Purchaser::instance->FinishPurchase(order.product);
  if (!finished || !UserData::Instance) co_return;
  std::erase(UserData::Instance->userDataInfo.grantedOrders, order.transaction);
  UserData::Instance->SaveUserData(true);
}
