#include "game/shop/ads/GameAdManager.h"

REGISTER(GameAdManager)
bool GameAdManager::AdsAllowed() const {
  NotBuilt("GameAdManager::AdsAllowed");
  return {};
}
bool GameAdManager::IsRewardedLoaded() const {
  NotBuilt("GameAdManager::IsRewardedLoaded");
  return {};
}
bool GameAdManager::ShowRewardedVideo(Action<>, Action<>, const StandardModule::PlayerStat*) {
  NotBuilt("GameAdManager::ShowRewardedVideo");
  return {};
}
void GameAdManager::PreloadRewardedVideos() { NotBuilt("GameAdManager::PreloadRewardedVideos"); }
void GameAdManager::PreloadInterstitials() { NotBuilt("GameAdManager::PreloadInterstitials"); }
void GameAdManager::showLoadedInterstitials(int) { NotBuilt("GameAdManager::showLoadedInterstitials"); }

void GameAdManager::HideBanner(bool hide) {
  bannerShouldBeVisible = !hide;
  NotBuilt("GameAdManager::HideBanner");
}
