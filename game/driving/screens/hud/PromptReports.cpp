#include "game/driving/screens/hud/PromptReports.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

void PromptReports::OpenDiamondShop(const std::string& product) {
  CanvasManager::Instance()->SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Diamond, /*paused*/ true);
  Assets::Scripts::PlayerStat::Report("Registration Complete",
                                      {.counter = "pinch", .type = product, .end_state = "out_of_diamonds"});
}

std::string PromptReports::OpenShopFor(ResourceType kind) {
  using ShopPanel = CurrencyShopPopup::ShopPanel;
  CanvasManager& canvas = *CanvasManager::Instance();
  switch (kind) {
    case ResourceType::Coin:
      canvas.SwitchToMoneyPurchase(ShopPanel::Coin, /*paused*/ false);
      return "out_of_coins";
    case ResourceType::Diamond:
      canvas.SwitchToMoneyPurchase(ShopPanel::Diamond, /*paused*/ false);
      return "out_of_diamonds";
    case ResourceType::Gas:
      canvas.ShowAdRewardPopup(/*watchAdButtonEnabled*/ true);
      return "gas_empty";
    case ResourceType::EventAttempt:
      canvas.SwitchToPurchaseEventAttemptsPopup();
      return "out_of_event_attempts";
    default:
      return "";
  }
}

void PromptReports::AskForAd(Action<> success, Action<> failure) {
  const GameplayManager* game = GameplayManager::IfAvailable();
  // During the ad, an opponent could accept the player's live race, and would start alone.
  if (game && game->photonManager) game->photonManager->WithdrawOffer();
  const bool started = GameAdManager::Available() &&
                       GameAdManager::Instance()->ShowRewardedVideo(std::move(success), std::move(failure));
  if (!started) ShowNoAdAvailable();
}

void PromptReports::ShowNoAdAvailable() {
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Please try again momentarily."));
}
