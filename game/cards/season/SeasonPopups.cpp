// Ways to the season pass: the popups for a new season and for buying it, the button on the home page, and the shop
// tile.
#include "engine/base/Format.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassButton.h"
#include "game/cards/season/BattlePassController.h"
#include "game/cards/season/BattlePassNewSeasonPopup.h"
#include "game/cards/season/BattlePassPurchasePopup.h"
#include "game/cards/season/ShopCardBattlePass.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/cards/store/sales/OfferCarousel.h"
#include "game/cards/store/shop/VipSection.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(BattlePassNewSeasonPopup)
REGISTER(BattlePassPurchasePopup)
REGISTER(BattlePassButton)
REGISTER(ShopCardBattlePass)

namespace {

std::string SeasonEndsIn() {
  return SayTagged("txtSeasonEndsIn", "Season ends in {0}",
                   StandardModule::ExtensionMethods::ToCustomString(SeasonCalendar::TimeLeft()));
}

BattlePassController* PassWindow() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  return menu ? menu->BattlePass() : nullptr;
}

const TotalBattlePassRewards* PassTotals() {
  BattlePassController* window = PassWindow();
  if (window) window->LoadTiers();
  return window ? window->TotalRewards() : nullptr;
}

std::string EarnUpTo(const TotalBattlePassRewards& totals) {
  return SayTagged("txtEarnUpTo", "Earn Up To") + "\n" + totals.RewardString();
}

void OpenPassWindow() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->OpenBattlePass();
}

}  // namespace

// A new season

void BattlePassNewSeasonPopup::OnStart() {
  const int season = BattlePassController::Season();
  SetText(seasonText, SayTagged("txtSeasonNumber", "Season {0}", season));
  if (const TotalBattlePassRewards* totals = PassTotals()) SetText(rewardsText, EarnUpTo(*totals));
  const BattlePassData* pass = BattlePassController::PassData();
  SetText(nameText, pass && pass->displaySeasonName ? SeasonCalendar::Name(season) : "");
  SetText(seasonEndText, SeasonEndsIn());
  SetupBanner();
}

void BattlePassNewSeasonPopup::SetupBanner() {
  if (!battlePassBanner) return;
  if (const Sprite banner = BattlePassController::BattlePassBanner()) battlePassBanner->picture = banner;
}

void BattlePassNewSeasonPopup::OpenBattlePass() {
  OpenPassWindow();
  if (pcWindow) pcWindow->CloseWindow();
}

// Buying the pass

void BattlePassPurchasePopup::OnEnable() {
  Subscribe(UserData::OnVipChange, &BattlePassPurchasePopup::OnOwnershipChanged);
}

void BattlePassPurchasePopup::OnStart() {
  SetText(seasonText, SayTagged("UnlockSeasonRewards", "Unlock Season {0}\nRewards!", BattlePassController::Season()));
  const TotalBattlePassRewards* totals = PassTotals();
  const int plusTiers = BattlePassController::BattlePassPlusTiers();
  SetText(passPlusDescription, SayTagged("txtPassPlus", "The pass, plus {0} tiers right away", plusTiers));
  const int tier = UserData::Instance ? UserData::Instance->BattlePassTier() : 0;
  ShowPart(comboPurchaseContainer, plusTiers > 0 && tier + plusTiers <= BattlePassController::BattlePassTierCount());
  if (!totals) return;
  SetText(rewardsText, EarnUpTo(*totals));
  SetText(legendaryCountText, fmt::format("x{}", totals->legendaries));
  SetText(gemCountText, fmt::format("x{}", totals->gems));
  SetText(coinCountText, Format("x{0:N0}", totals->coins));

  const int emote = PassWindow()->PassEmote();
  ShowPart(passEmote, emote >= 0);
  if (passEmote && emote >= 0) {
    passEmote->Init(emote, nullptr, false, false);
    passEmote->ShowEmoteAnimation();
  }
}

void BattlePassPurchasePopup::OnUpdate() {
  if (SeasonCalendar::TimeLeft().TotalSeconds() > BattlePassController::saleCutoff)
    return SetText(seasonEndText, SeasonEndsIn());
  Destroy(object);
}

void BattlePassPurchasePopup::OnOwnershipChanged(bool owned) {
  if (!owned) return;
  OpenPassWindow();
  if (QvWindow* window = object->Get<QvWindow>()) window->CloseWindow();
}

void BattlePassPurchasePopup::UnlockBattlePass() {
  if (UserData::Instance) UserData::Instance->UnlockBattlePass(true);
}

// The home page's button

void BattlePassButton::OnEnable() {
  Subscribe(UserData::OnBattlePassChange, &BattlePassButton::UpdateButtonDisplay);
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    Subscribe(menu->OnPageChanged, &BattlePassButton::UpdateButtonDisplay);
}

void BattlePassButton::OnStart() { UpdateButtonDisplay(); }

void BattlePassButton::OnUpdate() {
  UpdateResetTimer();
  sinceSeasonCheck += Time::unscaledDelta;
  if (sinceSeasonCheck < 1) return;
  sinceSeasonCheck = 0;
  // The limit may have ended at midnight.
  if (UserData::Instance && UserData::Instance->HasHitBattlePassDailyLimit()) UpdateButtonDisplay();
  if (PopupManager::PopupsBlocked) return;  // otherwise the new season would start without its popups
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && UserData::FinishedLoading() && UserData::Instance->IsNewSeason()) menu->CheckSeasonEnd();
}

void BattlePassButton::UpdateButtonDisplay() {
  UserData* player = UserData::Instance.Get();
  if (!player) return;
  bool claimable = false;
  if (BattlePassController* window = PassWindow()) {
    player->UpdateBattlePassTimeStamp();  // resets today's hearts on a new day
    const bool active = StandardUIController::SeasonActive();
    claimable = active && window->FirstClaimableIndex(true) > 0;
    const bool full = active && !claimable && player->HasHitBattlePassDailyLimit();
    ShowPart(claimRewardDisplay, claimable);
    ShowPart(collectMaxDisplay, full);
    ShowPart(normalDisplay, active && !claimable && !full);
    ShowPart(seasonOverDisplay, !active);
    if (battlePassButton) battlePassButton->interactable = active;
  }
  const int hearts = player->BattlePassCurrentTierPoints(), length = BattlePassController::BattlePassTierLength();
  if (progressBar) progressBar->amount = length > 0 ? float(hearts) / float(length) : 1;
  SetText(progressText, fmt::format("{}/{}", hearts, length));
  ShowNewHearts(claimable);
}

// Shows an effect for hearts that were gained since the last visit. Hearts from quests use the effect chosen here, too.
void BattlePassButton::ShowNewHearts(bool rewardClaimable) {
  constexpr size_t pass = CollectRewardsParticles::SeasonPass;
  CollectRewardsParticles* particles = CollectRewardsParticles::Instance.Get();
  const auto choose = [&](const Ref<SceneObject>& effect) {
    if (particles && effect && particles->rewardParticleSystems.size() > pass)
      particles->rewardParticleSystems[pass] = effect;
  };
  const int hearts = UserData::Instance->GetBattlePassPoints();
  if (QvPrefs::GetInt(BattlePassController::seenHearts) >= hearts) return choose(collectParticle);
  QvPrefs::SetInt(BattlePassController::seenHearts, hearts);
  if (rewardClaimable) return;
  const BattlePassController* window = PassWindow();
  choose(window && window->IsAccumulatingBank(true) ? collectBankParticle : collectParticle);
  if (particles) particles->EnqueueBattlePassParticle();
}

void BattlePassButton::UpdateResetTimer() {
  if (!resetText || !UserData::Instance || !UserData::Instance->HasHitBattlePassDailyLimit()) return;
  SetText(resetText, SayTagged("txtLimitResetIn", "Limit Reset In {0}", SeasonCalendar::TimeLeftToday()));
}

void BattlePassButton::OnBattlePassBtnClick() { OpenPassWindow(); }

// The shop tile

void ShopCardBattlePass::OnEnable() { Subscribe(UserData::OnBattlePassChange, &ShopCardBattlePass::UpdateDisplay); }

void ShopCardBattlePass::OnStart() {
  UpdateDisplay();
  SetText(priceText, Purchaser::noPrice);  // until the store has answered
  if (Purchaser::IsInitialized())
    UpdatePriceText();
  else if (Purchaser::instance)
    Purchaser::instance->onPurchaserInitialized.Add(this, &ShopCardBattlePass::OnPurchaserInitialized);
  MigerateVexPassUserToBattlePass();
}

// Raised again if the store connects later. Its own price then replaces the one from the catalogue.
void ShopCardBattlePass::OnPurchaserInitialized() { UpdatePriceText(); }

void ShopCardBattlePass::UpdateDisplay() {
  const bool owned = UserData::Instance && UserData::Instance->IsBattlePassUnlocked();
  ShowPart(passInactiveContainer, !owned);
  ShowPart(passActiveContainer, owned);
  const bool offered = UserData::Instance && UserData::Instance->MatchCount() >= UserData::passOfferAfter;
  BattlePassCarouselItem::ShowInCarousel(offered && !owned);
}

void ShopCardBattlePass::UpdatePriceText() {
  if (!Purchaser::instance) return;
  itemIndex = productId.empty() ? Purchaser::GetItemIndex(productIndex) : Purchaser::GetItemIndex(productId);
  if (!HasAllInfo()) return;
  const IAPItem& item = Purchaser::instance->iapItems[itemIndex];
  if (productId.empty()) productId = item.productID;
  SetText(priceText, Purchaser::instance->GetPrice(productId, float(item.price)));
}

bool ShopCardBattlePass::HasAllInfo() const {
  return Purchaser::instance && itemIndex >= 0 && itemIndex < int(Purchaser::instance->iapItems.size());
}

void ShopCardBattlePass::MigerateVexPassUserToBattlePass() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !UserData::Instance || !VipSectionHelper::Instance().LoadVipInfo()) return;
  UserData::Instance->UnlockBattlePass(true);
  menu->OnPremiumCoopModePurchse();
  menu->CheckVIPFeatures();
  VipSectionHelper::Instance().Reset();
}

void ShopCardBattlePass::OnUpdate() { UpdateSeasonRemainingTime(); }

void ShopCardBattlePass::UpdateSeasonRemainingTime() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || menu->CurrentPage() != StandardMenuPage::Shop) return;
  const TimeSpan left = SeasonCalendar::TimeLeft();
  if (left.ticks < 0) return object->SetActive(false);
  SetText(seasonRemainingText, StandardModule::ExtensionMethods::ToCustomString(left));
}

void ShopCardBattlePass::PurchaseButtonClick() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !StandardUIController::SeasonActive() || !UserData::Instance) return;
  if (UserData::Instance->IsBattlePassUnlocked()) return menu->OpenBattlePass();
  menu->ShowBattlePassPurchasePopup();
}
