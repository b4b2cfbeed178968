#include "game/cards/store/ShopAd.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/shop/ads/GameAdManager.h"

void ShopAd::Show(Action<> onWatched, const std::string& placement, const std::string& offer, Action<> onFailed) {
  if (!GameAdManager::Available()) return;
  if (!onFailed) onFailed = [] { LogWarning("Reward is not available, please try next time."); };
  // In this report, `price` is the frame rate.
  const StandardModule::PlayerStat report({.counter = "display_ad_rewarded_shown",
                                           .game_mode = placement,
                                           .game_mode_2 = offer,
                                           .price = FrameRateController::CurrentFrameRate()});
  const bool started = GameAdManager::Instance()->ShowRewardedVideo(
      [onWatched = std::move(onWatched)] {
        GameStatTracker::AdRewarded();
        onWatched();
      },
      std::move(onFailed), &report);
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!started && menus) menus->ShowAdNotReady();
}
