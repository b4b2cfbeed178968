#include "game/shared/shop/ads/GameAdManager.h"

#include "game/shared/core/Experiments.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "services/Settings.h"

REGISTER(GameAdManager)

void GameAdManager::OnCreate() {
  QvGameAdManager::OnCreate();
  if (AdNetworkType(Remote().adNetwork) == AdNetworkType::ApplovinMax) UseApplovinAdIds();
}

void GameAdManager::UseApplovinAdIds() {
  const auto use = [](UnitTable& table, const char* setting) {
    if (const std::string unit = Settings::Text(setting); !unit.empty()) table[networkName] = {unit};
  };
  use(_interstitialDict, "ads.interstitial");
  use(_rewardedDict, "ads.rewarded");
}

bool GameAdManager::AdsAllowed() {
  const bool payer = Purchaser::instance && Purchaser::IsPayer();
  return ThisRun().showAds && !hasPass() && !ThisRun().isVip && !ThisRun().isVipPremium && !payer;
}

void GameAdManager::showLoadedInterstitials(int gameState) {
  if (!AdsAllowed() || !QvPrefs::GetBool(answeredOfferKey)) return;
  const bool maySkip = ExperimentValue("shouldShowAdSkip") == 1 && gameState == inGarage;
  if (maySkip && offersToSkip()) return;
  QvGameAdManager::showLoadedInterstitials(gameState);
}

void GameAdManager::_showInterstitialOnCallback() { QvGameAdManager::showLoadedInterstitials(0); }

// Rewarded ads

bool GameAdManager::ShowRewardedVideo(Action<> success, Action<> fail, const StandardModule::PlayerStat* info) {
  if (rewardedVideoState != RewardedVideoState::Idle || !IsRewardedLoaded()) {
    fail();
    return false;
  }
  rewardedVideoState = RewardedVideoState::Showing;
  rewardedAdSuccess = std::move(success);
  rewardedAdFail = std::move(fail);
  if (showLoadedRewarded(0, info) == AdCheckResult::ShowAds) return true;
  TakeRewardedVideoCallback(false)();
  return false;
}

// Ends the request first, so that the callback can start the next one.
Action<> GameAdManager::TakeRewardedVideoCallback(bool success) {
  const Action<> taken = success ? rewardedAdSuccess : rewardedAdFail;
  rewardedAdSuccess = rewardedAdFail = {};
  rewardedVideoState = RewardedVideoState::Idle;
  rewardCallbackWait.Stop();
  return taken;
}

void GameAdManager::OnRewardedVideoReceivedReward() {
  Action<> callback;
  if (rewardedVideoState == RewardedVideoState::WaitingForReward)
    callback = TakeRewardedVideoCallback(true);
  else if (rewardedVideoState == RewardedVideoState::Showing)
    rewardedVideoState = RewardedVideoState::Rewarded;
  QvGameAdManager::OnRewardedVideoReceivedReward();
  callback();
}

void GameAdManager::OnRewardedVideoDismissed() {
  Action<> callback;
  if (rewardedVideoState == RewardedVideoState::Rewarded)
    callback = TakeRewardedVideoCallback(true);
  else if (rewardedVideoState == RewardedVideoState::Showing)
    rewardedVideoState = RewardedVideoState::WaitingForReward;
  QvGameAdManager::OnRewardedVideoDismissed();
  callback();
  if (rewardedVideoState == RewardedVideoState::WaitingForReward && !rewardCallbackWait)
    rewardCallbackWait = Run(WaitForRewardCallback());
}

Routine GameAdManager::WaitForRewardCallback() {
  constexpr float REWARD_CALLBACK_GRACE_SECONDS = 5;
  co_await RealSeconds(REWARD_CALLBACK_GRACE_SECONDS);
  if (rewardedVideoState == RewardedVideoState::WaitingForReward) TakeRewardedVideoCallback(false)();
}

void GameAdManager::OnRewardedAdFailedToDisplay() {
  const Action<> callback = TakeRewardedVideoCallback(rewardedVideoState == RewardedVideoState::Rewarded);
  QvGameAdManager::OnRewardedAdFailedToDisplay();
  callback();
}
