/*
 * Builds the text that names the player's car in reports, and leads a player who lacks diamonds to
 * the shop or shows a rewarded video.
 */
#include "game/screens/driving/PromptReports.h"

#include "game/analytics/PlayerStat.h"
#include "game/core/text/Say.h"
#include "game/garage/skins/SkinDb.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/shop/ads/GameAdManager.h"

std::string PromptReports::Car() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  return fmt::format("{}_{}", player.CurrentCarId(), player.GetCurrentCarLevel());
}

// Gives, for example, 12_3_ when car 12 at level 3 has no selected skin or the skin database
// doesn't exist; the last underscore stays.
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

// The callbacks are handed over only if an ad manager exists. Without one, neither is called here
// and the player just sees the message.
void PromptReports::AskForAd(Action<> success, Action<> failure) {
  const bool started = GameAdManager::Available() &&
                       GameAdManager::Instance()->ShowRewardedVideo(std::move(success), std::move(failure));
  if (!started) CanvasManager::Instance()->ShowOKMessagePopup(Say("Please try again momentarily."));
}
