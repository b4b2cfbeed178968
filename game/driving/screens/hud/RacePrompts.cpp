#include "game/driving/screens/hud/RacePrompts.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/hud/PromptReports.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(RacePrompt)
REGISTER(PopupAskNos)
REGISTER(PopupAskRewind)

namespace {

// The amounts of all currencies as reports list them, such as "0_20_0_0". The second one is diamonds.
std::string PromptGrant(int currencyCount, int diamonds) {
  std::string amounts = "0";
  for (int i = 1; i < currencyCount; ++i) amounts += fmt::format("_{}", i == 1 ? diamonds : 0);
  return amounts;
}

}  // namespace

void RacePrompt::OnEnable() {
  QvDialogMono::OnEnable();
  hold.Hold();
  paid = 0;
  Control::IgnoreKeysBriefly();  // they are meant for driving
  SetText(costAmount, std::to_string(cost));
  bool offerAd = ThisRun().showAds && PlayerInfo::Instance()->Diamond() < cost;
  if (offerAd && GameAdManager::Available() && !GameAdManager::Instance()->IsRewardedLoaded()) {
    Log("no rewarded avail");
    GameAdManager::Instance()->loadAvailableRewardedVideos();
    offerAd = false;
  }
  if (RewardedAdButton) RewardedAdButton->SetActive(offerAd);
  if (DiamondButton) DiamondButton->SetActive(!offerAd);
}

void RacePrompt::OnDisable() {
  QvDialogMono::OnDisable();
  hold.Release();
}

void RacePrompt::Purchase() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const Product product = SoldProduct();
  if (player.Diamond() < cost) return PromptReports::OpenDiamondShop(product.name + "_diamond");
  player.SetDiamond(player.Diamond() - cost);
  paid = cost;
  Assets::Scripts::PlayerStat::Report("Search", {.counter = "currency_grant",
                                                 .type = product.name + "_diamond",
                                                 .game_mode = player.GetGenericGameModeInfo(),
                                                 .end_state = PromptGrant(product.currencyCount, cost)});
  OnRewarded();
}

void RacePrompt::RequestAdReward() {
  const Action<> failed(this, [this] {
    Log("w2e failed");
    // If this popup has been closed, the player is already driving again.
    if (object->Active()) ShowMessage(Say("Video Failed."), {this, &RacePrompt::OnCloseButton});
  });
  PromptReports::AskForAd({this, &RacePrompt::OnRewarded}, failed);
}

// Called after an ad and after a purchase. Purchases are reported twice, since Purchase() has already reported them
// with their price.
void RacePrompt::OnRewarded() {
  const Product product = SoldProduct();
  OnCloseButton();
  Assets::Scripts::PlayerStat::Report("Search", {.counter = "currency_grant",
                                                 .type = product.name + "_rewarded",
                                                 .game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo(),
                                                 .end_state = PromptGrant(product.currencyCount, 0)});
  product.use();
  ShowMessage(product.ready, product.afterReading);
}

void RacePrompt::ShowMessage(const std::string& message, Action<> then) {
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowOKMessagePopup(message, std::move(then));
  if (canvas.popupMessage) canvas.popupMessage->HoldTime();
}

void PopupAskNos::OnEnable() {
  RacePrompt::OnEnable();
  if (const VKX_CarControllerV3* car = CurrentCar(); car && car->useNOS) OnCloseButton();
}

bool PopupAskNos::LightNitro(VKX_CarControllerV3& car) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (car.unlimitedNos) {
    car.UseBoost(/*oneTimeCharge*/ false);
    if (player) player->OnNosValueChanged.Raise(-1, -1);  // tells the quests that a charge has been used
    return true;
  }
  if (!player) return false;
  const bool alreadyPaid = std::exchange(car.nosPaidFor, false);
  const bool mustBuy = !alreadyPaid && player->NosAmount(car.carId) < 1;
  if (mustBuy && !player->CanPurchaseNos(car.carId)) {
    if (CanvasManager* canvas = CanvasManager::IfAvailable())
      canvas->ShowGenericText(Say("Not Enough Diamonds!"), Say("Buy more in the shop!"), /*toast*/ true);
    return false;
  }
  if (mustBuy) player->PurchaseNos(car.carId);
  if (!alreadyPaid) player->ConsumeNos(car.carId);
  car.EnableNosOnVehicle();
  car.UseBoost(/*oneTimeCharge*/ true);
  return true;
}

void PopupAskNos::OfferNitro() {
  const GameplayManager& game = *GameplayManager::Instance();
  const SharedMission& mission = game.currentMissionData;
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const VKX_CarControllerV3* car = CurrentCar();
  const PopupAskNos* offer = canvas && canvas->popupAskNos ? canvas->popupAskNos->Get<PopupAskNos>() : nullptr;
  if (!offer || !mission || !car || car->liveRaceStatus != LiveRaceStatus::None) return;
  const bool racing = game.countdownStarted || car->canControl;
  if (!racing || game.IsJudged() || Attention::IsWindowOpen()) return;
  constexpr float almostStanding = 5;  // mph
  if (!mission->AllowNOS() || car->GetMPHSpeed() > almostStanding) {
    AudioManager::PlayPresetSFX(AudioManager::Cancel);
    if (canvas->genericInfoManager) canvas->genericInfoManager->ShowNow("", Say("You're out of nitro."));
    return;
  }
  const bool adAvailable =
      ThisRun().showAds && GameAdManager::Available() && GameAdManager::Instance()->IsRewardedLoaded();
  if (adAvailable || PlayerInfo::Instance()->Diamond() >= offer->cost) return CanvasManager::Instance()->ShowNosPopup();
  CanvasManager::Instance()->ShowGenericText(Say("Not Enough Diamonds!"), Say("Buy more in the shop!"), /*toast*/ true);
}

RacePrompt::Product PopupAskNos::SoldProduct() {
  const auto fitNitro = [] {
    VKX_CarControllerV3* car = CurrentCar();
    if (!car) return;
    car->nosEnabled = car->nosPaidFor = true;
    car->NoS = 100;
    car->EnableNosOnVehicle();
  };
  return {.name = "nos", .currencyCount = 7, .ready = Say("Nitro Ready."), .use = {this, fitNitro}};
}

RacePrompt::Product PopupAskRewind::SoldProduct() {
  const auto rewind = [this] {
    const bool rewound = GameplayManager::Instance()->RewindGame();
    if (rewound) return;
    // It was too late for a rewind, so give the diamonds back.
    PlayerInfo& player = *PlayerInfo::Instance();
    player.SetDiamond(player.Diamond() + paid);
  };
  return {.name = "rewind", .currencyCount = 4, .ready = Say("Rewind Ready."), .afterReading = {this, rewind}};
}
