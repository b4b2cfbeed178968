#include "game/cards/store/chests/SupportChestController.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopAd.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/sales/CurrentSale.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(SupportChestHelper)
REGISTER(SupportChestController)

namespace {

constexpr const char* lossesKey = "consecutiveLosses";
constexpr const char* offerRoutine = "offer waits";
constexpr const char* offerShownKey = "offerShownTicks";
constexpr int tipsMaxTrophies = 200;  // with more, defeats are counted instead of showing tips

int64_t StoredTicks(const char* key) { return ParseInteger(QvPrefs::GetString(key)).value_or(0); }
void StoreNow(const char* key) { QvPrefs::SetString(key, std::to_string(GameClock::UtcNowTicks())); }

bool HasUnclaimedGift() {
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  return FreeChestTimer::IsChestAvailable() || UserData::Instance->CanClaimTrophyReward() ||
         (chests && std::ranges::any_of(chests->chestSlotInfos.slots, &ChestSlotInfo::readyToOpen));
}

}  // namespace

// The last match

void SupportChestHelper::OnCreate() {
  StrictSingleton::OnCreate();
  if (IfAvailable() == this) GameController::MatchEnded.Add(this, &SupportChestHelper::MatchEnded);
}

void SupportChestHelper::MatchEnded(const MatchSummary& match) {
  SetLastMatchData(match.result, match.type, match.isCustom);
}

void SupportChestHelper::SetLastMatchData(MatchResult result, MatchType type, bool isCustom) {
  lastResult = result;
  lastMatchType = type;
  lastMatchIsCustom = isCustom;
  redeemed = false;
}

// Back in the menu

void SupportChestController::OnStart() {
  StrictSingleton::OnStart();
  if (IfAvailable() != this) return;
  if (!QvPrefs::HasKey(firstVisitKey)) StoreNow(firstVisitKey);
  Run([this]() -> Routine {
    co_await Seconds(PopupManager::MENU_POPUP_DELAY);
    if (StandardUIController* menu = StandardUIController::IfAvailable())
      Subscribe(menu->OnPageChanged, &SupportChestController::OnMainTab);
    if (Purchaser::instance) Subscribe(Purchaser::instance->onGranted, &SupportChestController::OnItemPurchased);
  });
}

void SupportChestController::OnMainTab(StandardMenuPage newPage) {
  StopRoutine(offerRoutine);
  if (newPage == StandardMenuPage::MainMenu) OfferWhenIdle();
}

// One offer a day at most, and none for new players. Offers after a defeat ignore these limits.
bool SupportChestController::MayOffer() {
  constexpr int64_t newcomerTime = 10 * TimeSpan::perMinute;
  return UserData::FinishedLoading() && !UserData::Instance->IsNewcomer() &&
         Renewal{StoredTicks(firstVisitKey), newcomerTime}.Due() &&
         Renewal{StoredTicks(offerShownKey), TimeSpan::perDay}.Due();
}

void SupportChestController::OfferShown() { StoreNow(offerShownKey); }

// Most players who come to this page are about to press PLAY. Offers are for those who stay.
void SupportChestController::OfferWhenIdle() {
  constexpr float minIdle = 2;  // seconds
  StopRoutine(offerRoutine);
  Run(
      [this]() -> Routine {
        for (float idle = 0; idle < minIdle; idle += Time::delta) {
          co_await NextFrame{};
          if (QvModal::ModalOpen() || MenuTutorialController::VisualTutorialRunning() || HasUnclaimedGift()) idle = 0;
        }
        if (StandardUIController::MainMenuActive() && MayOffer()) CheckOfferSale();
      },
      offerRoutine);
}

void SupportChestController::OnReturnToMenu() {
  PopupManager* popups = PopupManager::IfAvailable();
  const bool isOfferDue = ShowWindow();
  if (!isOfferDue) {
    if (popups && popups->HasRoomFor(PopupManager::PopupType::SaleChest)) OfferWhenIdle();
    return;
  }
  CheckOfferSale();
  if (!popups) return;
  // Every other defeat brings a sale instead of the chest, if CheckOfferSale() or the shop itself has picked one.
  const bool isOffered = currentSale != nullptr;  // by CheckOfferSale()
  if (!isOffered) currentSale = DetermineCurrentSale();
  if (currentSale && !currentSale->purchased && QvPrefs::GetInt(lossesKey) % 2 == 1) {
    if (!isOffered && currentSale->HasRemainingPurchases()) popups->SaleChest();
  } else if (DetermineShowSupportChest()) {
    popups->SupportChest();
  } else {
    Log("Do not give support chest");
  }
}

void SupportChestController::CheckOfferSale() {
  PopupManager* popups = PopupManager::IfAvailable();
  currentSale = nullptr;
  // An offer that is picked but not shown wouldn't come back for days, so wait for the next visit.
  if (!DailySale::Instance || !popups || !popups->HasRoomFor(PopupManager::PopupType::SaleChest)) return;
  currentSale = DailySale::Instance->OfferSale();
  if (!currentSale) return;
  if (!currentSale->IsGroupedSale()) return popups->SaleChest();
  if (const auto group = DailySale::Instance->FindGroupedSales(currentSale); !group.empty()) popups->GroupSale(group);
}

bool SupportChestController::ShowWindow() {
  SupportChestHelper* last = SupportChestHelper::IfAvailable();
  if (!last || last->lastMatchIsCustom || !UserData::FinishedLoading()) return false;
  if (last->lastResult == MatchResult::Win) QvPrefs::SetInt(lossesKey, 0);
  const bool lost =
      last->lastResult == MatchResult::Lose && IsOneOf(last->lastMatchType, {MatchType::New, MatchType::Multiplayer});
  if (!lost || last->redeemed) return false;

  if (UserData::Instance->TotalTrophies() <= tipsMaxTrophies) {
    // Never visible so far, because the menu's greetings take precedence. The match result gives the same tips.
    if (PopupManager* popups = PopupManager::IfAvailable(); popups && !last->shownTipsWindow) popups->Tips();
    return false;
  }
  const int losses = QvPrefs::GetInt(lossesKey) + 1;
  QvPrefs::SetInt(lossesKey, losses);
  last->redeemed = true;
  return losses >= consecutiveLossesRequired;
}

std::shared_ptr<CurrentSale> SupportChestController::DetermineCurrentSale() const {
  if (!Purchaser::IsInitialized() || !DailySale::Instance) return nullptr;
  return GameClock::UtcNowTicks() < DailySale::OffersPausedUntil() ? nullptr : DailySale::Instance->GetCurrentSale();
}

bool SupportChestController::DetermineShowSupportChest() {
  if (GameAdManager::Available() && GameAdManager::Instance()->IsRewardedLoaded()) return ThisRun().showAds;
  Log("Rewarded ad not loaded yet");
  return false;
}

// The chest for watching an ad

std::vector<GenericPopupMessage> SupportChestController::SupportChestMessages() const {
  const ChestInfo& chest = *supportChestInfo;
  std::string contents = SayTagged("txtSupportGiftContents", "Support Gift Contents:\n");
  const auto add = [&](const char* format, int amount) {
    if (amount > 0) contents += Format(format, amount);
  };
  add("  <nobr><sprite=0> {0}</nobr>  ", chest.gemMin);
  add("  <nobr><sprite=1> {0}</nobr>  ", chest.goldMin);
  add("  <nobr><sprite=10> {0}</nobr>  ", chest.guaranteedCardsCommon);
  add("  <nobr><sprite=11> {0}</nobr>  ", chest.guaranteedCardsRare);
  add("  <nobr><sprite=8> {0}</nobr>  ", chest.guaranteedCardsEpic);
  const std::string why =
      SayTagged("txtSupportChestMessage", "Boost your inventory with these cards, and get back to winning!");
  std::vector<GenericPopupMessage> rows = {why, contents};
  if (chestPicture) rows.insert(rows.begin(), GenericPopupMessage(chestPicture.Get()));
  return rows;
}

void SupportChestController::ShowSupportChestPopup() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !UserData::FinishedLoading()) return;
  supportChestInfo = Chests::Instance()->GetChestInfo(ChestType::SupportChest, UserData::Instance->Arena());
  if (!supportChestInfo) return Destroy(this);
  menu->ShowGenericPopup({.title = SayTagged("txtOpenSupportChest", "Open Support Chest?"),
                          .messages = SupportChestMessages(),
                          .ok = SayTagged("txtOpenLFNow", "Open Now"),
                          .onOk = {this, &SupportChestController::ShowRewardedAd},
                          .okAdIcon = true,
                          .manualCloseOnly = true,
                          .showExitButton = true,
                          .alreadyLocalized = true});
}

void SupportChestController::ShowRewardedAd() {
  ShopAd::Show([chest = supportChestInfo] { OnRewardSuccess(chest); }, "support_chest", {},
               [] { LogError("Support chest rewarded ad failed"); });
}

// The ad may end when the player is already in the next match.
void SupportChestController::OnRewardSuccess(ChestInfo* chest) {
  if (!chest || !UserData::FinishedLoading()) return;
  Chests::Instance()->OpenChest(*chest, UserData::Instance->Arena(), chest->gemMax > 0, ChestOrigin::SupportChest);
}

// Sales

void SupportChestController::ShowCurrentSalePopup() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !currentSale || !currentSale->HasItem()) return;
  if (UserData::FinishedLoading()) UserData::Instance->AddOfferedIapItem(currentSale->item, /*checkForExisting*/ true);
  if (DailySale::Instance) DailySale::Instance->AddSale(currentSale);
  menu->ShowSalePopup(currentSale, {this, [this] { BuySale(); }}, {}, shownToUser);
}

void SupportChestController::ShowExistingSalePopup(Sale existingSale) {
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->ShowSalePopup(existingSale, {this, [this, existingSale] { BuySale(existingSale); }}, {}, shownToUser);
}

void SupportChestController::ShowMultiSalePopup(const std::vector<Sale>& sales) {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !UserData::FinishedLoading()) return;
  UserData& user = *UserData::Instance;
  if (currentSale && currentSale->HasItem()) user.AddOfferedIapItem(currentSale->item, /*checkForExisting*/ true);
  const auto next =
      std::ranges::find_if(sales, [&](const Sale& sale) { return user.GetPurchaseCount(&sale->item) == 0; });
  if (next != sales.end()) {
    const IAPItem& item = (*next)->item;
    if ((*next)->HasItem() && !user.IapItemHasBeenOffered(item))
      user.AddOfferedIapItem(item, /*checkForExisting*/ false);
    if (DailySale::Instance) DailySale::Instance->AddSale(*next);  // now, because the player may close the game
  }
  menu->ShowMultiSalePopup(sales, /*stacked*/ true, shownToUser);
}

void SupportChestController::BuySale(Sale overrideSale) {
  const Sale sale = overrideSale ? overrideSale : currentSale;
  if (!sale || !Purchaser::instance) return;
  StandardModule::PlayerStat::Report(
      "Checkout Start", {.counter = "shop_02_package_click", .type = sale->item.productID, .game_mode = shownToUser});
  Purchaser::instance->BuyProductID(sale->item.productID, shownToUser);
}

void SupportChestController::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                             const Product&) {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && currentSale && currentSale->item.productID == item.productID)
    menu->SetPopupSaleGracePeriod(Remote().SalePurchaseGraceHours);
}

void SupportChestController::UpdateCurrentSale() {
  currentSale = DailySale::Instance ? DailySale::Instance->GetCurrentSale() : nullptr;
}
