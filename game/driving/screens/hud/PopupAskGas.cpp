#include "game/driving/screens/hud/PopupAskGas.h"

#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/hud/PromptReports.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(PopupAskGas)
REGISTER(GasButton)

namespace {

constexpr int tankPrice = 50;                   // diamonds
constexpr int memberTankPrice = tankPrice / 2;  // ui/ask_gas.json promises half the price

bool IsMember() { return RacePassDataManager::PlayerHasPass() || ThisRun().isVip || ThisRun().isVipPremium; }

// Reports list what a grant cost or gave: coins, diamonds, gas and four others. PlayerInfo::Amounts writes an eighth,
// which is left out here.
std::string GasGrant(int diamonds, int gas) { return fmt::format("0_{}_{}_0_0_0_0", diamonds, gas); }

}  // namespace

void GasButton::OnGasButtonClicked() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (player && CanvasManager::Available() && player->Energy() < PlayerInfo::maxEnergy)
    CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ true);
}

void PopupAskGas::OnEnable() {
  QvDialogMono::OnEnable();
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &PopupAskGas::OnItemPurchased);
  ShowPrice();
  ToggleAdsButton(RunningGame() && ThisRun().showAds);
  // By design, the level from which ads are shown is also the amount of gas for watching one.
  rewardedGasAmount = RunningGame() ? std::max(Remote().showAdsLevel, 1) : 1;
  PlayerInfo& player = *PlayerInfo::Instance();
  Subscribe(player.OnGasValueChanged, &PopupAskGas::ShowGas);
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    Subscribe(ads->OnRewardedAdFailedToDisplayCallback, &PopupAskGas::OnAdFailed);
  ShowGas();
  // Only when gas is low. Otherwise a player who just looks at this popup would get a single unit as their free tank.
  if (!player.FreeGasGiven() && player.Energy() <= PlayerInfo::lowEnergy) OfferFreeTank();
}

// Shows how much gas each button brings.
void PopupAskGas::ShowGas() {
  const int gas = PlayerInfo::Instance()->Energy(), missingGas = std::max(PlayerInfo::maxEnergy - gas, 1);
  SetText(title, gas > 0 ? SayTagged("txtMoreGas", "MORE GAS?") : SayTagged("txtOutOfGas", "OUT OF GAS"));
  SetText(refillGasText, fmt::format("+{}", missingGas));
  SetText(rewardedGasText, fmt::format("+{}", std::min(missingGas, rewardedGasAmount)));
}

void PopupAskGas::ShowPrice() {
  refillCost = IsMember() ? memberTankPrice : tankPrice;
  SetText(refillCostText, std::to_string(refillCost));
  ShowPart(passOffer, !IsMember());
}

// The season pass, which this popup offers, can be bought in another popup above it.
void PopupAskGas::OnItemPurchased() {
  if (ThisRun().unlimitedEnergy) return OnCloseButton();
  ShowPrice();
}

void PopupAskGas::OfferFreeTank() {
  using Picture = GenericPopupImagePanel::Imagetype;
  object->SetActive(false);
  const Action<> giveTank(this, &PopupAskGas::GiveFreeTank);
  const Action<> announceFreeTank(this, [giveTank] {
    CanvasManager::Instance()->ShowOKImagePopup(Say("<b>THIS REFILL IS FREE! </b> \n Your first refill is on me."),
                                                giveTank, Picture::GuideA);
  });
  CanvasManager::Instance()->ShowOKImagePopup(Say("<b>YOU NEED MORE GAS! </b> \n You're out of gas! Refill it now."),
                                              announceFreeTank, Picture::GuideA);
}

void PopupAskGas::GiveFreeTank() {
  PlayerInfo& player = *PlayerInfo::Instance();
  player.userData->freeGasGiven = true;
  player.AddEnergy(PlayerInfo::maxEnergy, /*reward*/ true);
  ScreenQueue::QueueDueWindows();  // also asks whether the game may send a notification when gas has refilled
  const StandardModule::EventValues grant{.counter = "currency_grant",
                                          .type = "gas_first_free_refill",
                                          .game_mode = player.GetGenericGameModeInfo(),
                                          .end_state = GasGrant(0, PlayerInfo::maxEnergy)};
  for (const char* name : {"Search", "Fill_Gas_Diamond"}) Assets::Scripts::PlayerStat::Report(name, grant);
}

void PopupAskGas::PurchaseFullGas() {
  PlayerInfo& player = *PlayerInfo::Instance();
  if (player.Energy() >= PlayerInfo::maxEnergy) return OnCloseButton();  // it has refilled by itself in the meantime
  if (player.Diamond() < refillCost) return PromptReports::OpenDiamondShop("gas_diamond");
  const std::string car = Assets::Scripts::PlayerStat::CarAndSkin();
  player.SetDiamond(player.Diamond() - refillCost);
  player.AddEnergy(PlayerInfo::maxEnergy, /*reward*/ true);
  const StandardModule::EventValues grant{.counter = "currency_grant",
                                          .type = "gas_diamond",
                                          .game_mode = car,
                                          .end_state = GasGrant(refillCost, PlayerInfo::maxEnergy)};
  for (const char* name : {"Search", "Fill_Gas_Diamond"}) Assets::Scripts::PlayerStat::Report(name, grant);
  OnCloseButton();
}

void PopupAskGas::RequestAdReward() {
  // When the ad ends, the player may be in Feast Lane, where this popup no longer exists.
  const auto rewarded = [amount = rewardedGasAmount, self = Ref(this)] {
    OnRewarded(amount);
    if (self) self->OnCloseButton();
  };
  PromptReports::AskForAd(rewarded, [] { Log("w2e failed"); });
}

void PopupAskGas::OnAdFailed() { PromptReports::ShowNoAdAvailable(); }

void PopupAskGas::OnRewarded(int amount) {
  Log("w2e success");
  PlayerInfo::Instance()->AddEnergy(amount, /*reward*/ true);
  Assets::Scripts::PlayerStat::Report("Search", {.counter = "currency_grant",
                                                 .type = "gas_rewarded",
                                                 .game_mode = Assets::Scripts::PlayerStat::CarAndSkin(),
                                                 .end_state = GasGrant(0, amount)});
}

void PopupAskGas::OpenRacePass() { CanvasManager::Instance()->ShowRacePassPurchasePopup("race_pass"); }
void PopupAskGas::ToggleAdsButton(bool show) {
  if (showAdButton) showAdButton->SetActive(show);
}
