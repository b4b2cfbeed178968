// The menu's popups: messages, rewards, offers and purchases.
#include "game/cards/arenas/ArenaScreen.h"
#include "game/cards/arenas/CoopModeButton.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassButton.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/sales/SalePopup.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/QvToggle.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/IAPItem.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Store.h"

void StandardUIController::ShowGenericPopup(const GenericPopup::Question& question) {
  if (genericPopup) genericPopup->Show(question);
}

void StandardUIController::ShowAdNotReady() {
  ShowGenericPopup({.title = SayTagged("txtMessage", "Message"),
                    .message = SayTagged("LoadingAdTryAgain", "The ad is still loading.\nPlease try again later."),
                    .ok = SayTagged("txtOK", "OK"),
                    .alreadyLocalized = true});
}

// --- Rewards

void StandardUIController::ShowRewardPopup(const CardCounts& cardQuantities, int coins, int gems, int eventTickets,
                                           const std::string& rewardTitle, Action<> okButtonCallback,
                                           const std::string& additionalText, const std::vector<int>& emotes,
                                           const std::vector<int>& avatars) {
  if (rewardPopup)
    rewardPopup->SetRewardPopupContents(cardQuantities, coins, gems, eventTickets, rewardTitle,
                                        std::move(okButtonCallback), additionalText, emotes, avatars);
}

void StandardUIController::ShowRewardPopup(const PlayerInfoStatic* card, int quantity, int coins, int gems,
                                           int eventTickets, const std::string& rewardTitle, Action<> okButtonCallback,
                                           const std::vector<int>& emotes, const std::vector<int>& avatars) {
  ShowRewardPopup(CardCounts{{card, quantity}}, coins, gems, eventTickets, rewardTitle, std::move(okButtonCallback), {},
                  emotes, avatars);
}

void StandardUIController::ShowUpgradePopup(const PlayerInfoStatic* card, int fromLevel, int toLevel,
                                            Action<> okButtonCallback) {
  if (rewardPopup) rewardPopup->SetUpgradePopupContents(card, fromLevel, toLevel, std::move(okButtonCallback));
}

void StandardUIController::ShowUpgradedAllPopup(const CardCounts& cardsUpgraded, const std::string& title,
                                                Action<> okButtonCallback) {
  if (rewardPopup) rewardPopup->SetUpgradedAllPopupContents(cardsUpgraded, title, std::move(okButtonCallback));
}

void StandardUIController::ShowExperienceLevelUpPopup(int fromXPLevel, int toXPLevel, int fromMultiplier,
                                                      int toMultiplier, Action<> okButtonCallback) {
  if (rewardPopup)
    rewardPopup->SetExperienceLevelUpPopupContents(fromXPLevel, toXPLevel, fromMultiplier, toMultiplier,
                                                   std::move(okButtonCallback));
}

// --- Offers

void StandardUIController::ShowSalePopup(const std::shared_ptr<CurrentSale>& sale, Action<> purchaseCallback,
                                         Action<> cancelButtonCallback, const std::string& eventTypeField) {
  if (salePopup) salePopup->Show(sale, std::move(purchaseCallback), std::move(cancelButtonCallback), eventTypeField);
}

void StandardUIController::ShowMultiSalePopup(const SaleList& sales, bool stacked, const std::string& eventTypeField) {
  if (multiSalePopup) multiSalePopup->Show(sales, stacked, eventTypeField);
}

void StandardUIController::ShowBattlePassPurchasePopup() {
  const int64_t secondsLeft =
      (ProjectControl::GetSeasonEndTimeTicks() - QvGameManager::GetUtcNowTicks()) / TimeSpan::perSecond;
  if (secondsLeft > BattlePassController::saleCutoff) {
    if (battlePassPurchasePopupPrefab && safeAreaContainer)
      CopyObject(battlePassPurchasePopupPrefab.Get(), safeAreaContainer.Get());
    return;
  }
  ShowGenericPopup(
      {.title = SayTagged("txtSeasonEnding", "Season Ending"),
       .message = SayTagged("txtSeasonEndingMsg", "Season {0} is ending soon, come back later for new rewards!",
                            ProjectControl::GetCurrentSeasonOffset()),
       .ok = SayTagged("txtOk", "Ok"),
       .alreadyLocalized = true});
}

// The popup that appears when the player has run out of gems or coins (a "pinch"). It leads to the shop.
GenericPopup::Question StandardUIController::PinchQuestion(bool isGems, Action<> okButtonCallback) {
  const Action<> toShop(this, [=, this] {
    okButtonCallback();
    if (shopToggleButton) shopToggleButton->Switch(true);
    if (!shopController) return;
    if (isGems)
      shopController->ScrollToPremiumCurrency();
    else
      shopController->ScrollToFreemiumCurrency();
  });
  return {.title = isGems ? SayTagged("txtOutOfGemsTitle", "Out of gems!")
                          : SayTagged("txtOutOfCoinsTitle", "Out of coins!"),
          .message = isGems ? SayTagged("txtOutOfGemsMsg", "You're out of gems. Go to the shop to get more!")
                            : SayTagged("txtOutOfCoinsMsg", "You're out of coins. Go to the shop to get more!"),
          .ok = SayTagged("txtGotItBtn", "Got it!"),
          .onOk = toShop,
          .titleColour = isGems ? GenericPopup::Green : GenericPopup::Yellow,
          .alreadyLocalized = true};
}

void StandardUIController::ShowPinchPopup(bool isGems, Action<> okButtonCallback) {
  ShowGenericPopup(PinchQuestion(isGems, std::move(okButtonCallback)));
}

// If the player can afford the stake of a smaller arena, the popup also leads to the list of arenas.
void StandardUIController::ShowStakePinch() {
  GenericPopup::Question question = PinchQuestion(false, {});  // about coins
  const Arena* arenas = Arena::instance.Get();
  ArenaScreen* arenaList = object->GetInChildren<ArenaScreen>(Inactive::Include);
  const int bestArena = arenas ? arenas->GetHighestPlayableArenaId() : 0;
  if (arenaList && arenas && UserData::Instance->FreemiumCurrency() >= arenas->arenas[bestArena].betAmount) {
    question.message = SayTagged("txtOutOfCoinsArenas", "Get more in the shop, or play in a cheaper arena!");
    question.ok = SayTagged("txtShop", "SHOP");
    question.cancel = SayTagged("txtArenas", "Arenas");
    question.cancelColour = GenericPopup::Blue;
    question.onCancel = {arenaList, &ArenaScreen::Open};
    question.callCancelOnTapOff = false;
  }
  ShowGenericPopup(question);
}

void StandardUIController::ShowRatePopup() {
  if (PopupManager* popups = PopupManager::IfAvailable(); popups && ratePopup) return popups->Rate();
  if (GameController::Instance) GameController::Instance->StartGoogleReview();
}

// --- Invites

void StandardUIController::ShowInvite(const std::string& friendId) { Run(ToastInvite(friendId)); }

// Waits until the toast can be seen. Otherwise it would be hidden by a chest that is being opened, or by the search for
// an opponent.
Routine StandardUIController::ToastInvite(std::string friendId) {
  co_await Until([] { return MainMenuActive() && !PopupManager::PopupsBlocked; });
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  const PublicProfile* sender = friends ? friends->FindProfile(friendId) : nullptr;
  if (!sender || CurrentPage() == StandardMenuPage::Social) co_return;
  if (friends->HasPvPInvite(*sender))
    ToastInMenu(SayTagged("MatchInvitePVP", "{0} is inviting you to a PvP battle!", sender->Nickname));
  else if (friends->HasCoopInvite(*sender))
    ToastInMenu(SayTagged("MatchInviteCoop", "{0} is inviting you to a Coop battle!", sender->Nickname));
}

// --- Purchases

// If an earlier purchase hasn't been confirmed yet, it is granted now, so that none is lost.
void StandardUIController::ShowPurchaseSuccessOverlay(GrantPurchasedItems myCallback, const IAPItem& item, int index,
                                                      const std::string& payload, const std::string& receiptID,
                                                      const services::Product& product) {
  std::exchange(pendingPurchase, {})();  // grants the earlier one, if any
  pendingPurchase = [=] { myCallback(item, index, payload, receiptID, product); };
  ShowPart(purchaseSuccessOverlay, true);
  if (QvWindow* window = purchaseSuccessOverlay ? purchaseSuccessOverlay->Get<QvWindow>() : nullptr)
    window->closeCallback = {this, &StandardUIController::HidePurchaseSuccessOverlay};  // however the player closes it
}

void StandardUIController::HidePurchaseSuccessOverlay() {
  ShowPart(purchaseSuccessOverlay, false);
  std::exchange(pendingPurchase, {})();
}

// Shows the timer of the free chest, and the button of the season pass at the top of its column.
void StandardUIController::CheckVIPFeatures() {
  if (!battlePassButton && battlePassButtonPrefab && topLeftButtonTransform) {
    SceneObject* button = CopyObject(battlePassButtonPrefab.Get(), topLeftButtonTransform.Get());
    button->SetSiblingIndex(0);
    battlePassButton = button->GetInChildren<BattlePassButton>(Inactive::Include);
  }
  ShowPart(freeChestTimer, true);
}

void StandardUIController::BuyVipModePurchse() {
  if (shopToggleButton) shopToggleButton->Switch(true);
  if (shopController) shopController->ScrollToVip();
  if (vipIAPButton) vipIAPButton->Press();
}

void StandardUIController::OnPremiumCoopModePurchse() {
  if (coopModeButton) coopModeButton->OnPremiumCoopModePurchse();
}
