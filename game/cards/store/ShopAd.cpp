#include "game/cards/store/ShopAd.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/shop/ads/GameAdManager.h"

void ShopAd::Show(Action<> watched, const std::string& place, const std::string& offer, Action<> failed) {
  if (!GameAdManager::Available()) return;
  if (!failed) failed = [] { LogWarning("Reward is not available, please try next time."); };
  const StandardModule::PlayerStat report({.counter = "display_ad_rewarded_shown",
                                           .game_mode = place,
                                           .game_mode_2 = offer,
                                           .price = FrameRateController::CurrentFrameRate()});
  const bool begins = GameAdManager::Instance()->ShowRewardedVideo(
      [watched = std::move(watched)] {
        GameStatTracker::AdRewarded();
        watched();
      },
      std::move(failed), &report);
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!begins && menus) menus->ShowAdNotReady();
}
