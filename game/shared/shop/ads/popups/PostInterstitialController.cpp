#include "game/shared/shop/ads/popups/PostInterstitialController.h"

#include "game/shared/core/Experiments.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/GameAdManager.h"

namespace Assets::standardmodules::Analytics::Ads {

REGISTER(PostInterstitialController)

bool PostInterstitialController::CanShowPostInterstitialPopups() {
  return ExperimentValue("showPostInterstitialPopups") == 1;
}

void PostInterstitialController::OnAdSdkInit() {
  using Me = PostInterstitialController;
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads || !ThisRun().showAds || !CanShowPostInterstitialPopups()) return;
  ads->OnInterstitialDismissedCallback.Add(this, &Me::OnInterstitialDismissed);
  Purchaser* purchaser = Purchaser::instance.Get();
  if (!purchaser) return;
  purchaser->onItemPurchased.Add(this, &Me::OnPurchaseSuccess);
  purchaser->onPurchaseFailed.Add(this, &Me::OnPurchaseFailed);
}

void PostInterstitialController::OnInterstitialDismissed() {
  constexpr const char* watchedKey = "totalInterstitialsWatched";
  const int watched = QvPrefs::GetInt(watchedKey) + 1;
  QvPrefs::SetInt(watchedKey, watched);
  CheckForDismissedInterstitialCondition(watched);
}

void PostInterstitialController::OnDisable() {
  using Me = PostInterstitialController;
  if (GameAdManager* ads = GameAdManager::IfAvailable())
    ads->OnInterstitialDismissedCallback.Remove(this, &Me::OnInterstitialDismissed);
  Purchaser* purchaser = Purchaser::instance.Get();
  if (!purchaser) return;
  purchaser->onItemPurchased.Remove(this, &Me::OnPurchaseSuccess);
  purchaser->onPurchaseFailed.Remove(this, &Me::OnPurchaseFailed);
}

}  // namespace Assets::standardmodules::Analytics::Ads
