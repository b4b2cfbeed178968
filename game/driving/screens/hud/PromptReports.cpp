#include "game/driving/screens/hud/PromptReports.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

std::string PromptReports::Car() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  return fmt::format("{}_{}", player.CurrentCarId(), player.GetCurrentCarLevel());
}

std::string PromptReports::CarAndSkin() {
  const Skins::SkinDb* paints = Skins::SkinDb::Instance();
  const auto* chosen = paints ? paints->GetSelectedSkinByCarID(PlayerInfo::Instance()->CurrentCarId()) : nullptr;
  return fmt::format("{}_{}", Car(), chosen ? chosen->guid : "");
}

void PromptReports::LeadToDiamonds(const std::string& product) {
  CanvasManager::Instance()->SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Diamond, true);
  Assets::Scripts::PlayerStat::Report(
      "Registration Complete",
      {.counter = "pinch", .type = product, .game_mode = Car(), .end_state = "out_of_diamonds"});
}

void PromptReports::AskForAd(Action<> success, Action<> failure) {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (game && game->photonManager) game->photonManager->WithdrawOffer();
  const bool started = GameAdManager::Available() &&
                       GameAdManager::Instance()->ShowRewardedVideo(std::move(success), std::move(failure));
  if (!started) TellToTryAgain();
}

void PromptReports::TellToTryAgain() {
  CanvasManager::Instance()->ShowOKMessagePopup(Say("Please try again momentarily."));
}
