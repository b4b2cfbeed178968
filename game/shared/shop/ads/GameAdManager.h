#pragma once
#include "game/shared/shop/ads/QvGameAdManager.h"

// Advertisements in this game, and what the player gets for watching them. A caller that asks for one gets exactly one
// answer:
//
//   GameAdManager::Instance()->ShowRewardedVideo({this, &GasPopup::AddGas}, {this, &GasPopup::TellThatNothingCame});
class GameAdManager : public QvGameAdManager {
 public:
  int numUpgradesBeforeInterstitialsStart = 10;

  static bool AdsAllowed();  // between races: not for players who have paid for anything
  // False when no ad begins; `fail` has run then.
  bool ShowRewardedVideo(Action<> success, Action<> fail, const StandardModule::PlayerStat* info = nullptr);
  void showLoadedInterstitials(int gameState) override;
  int GetGameProgress() const override;

  void OnRewardedVideoReceivedReward() override;
  void OnRewardedVideoDismissed() override;
  void OnRewardedAdFailedToDisplay() override;
  void OnCreate() override;
  MEMBERS(GameAdManager, QvGameAdManager, numUpgradesBeforeInterstitialsStart)

 private:
  // The reward and the end of an advertisement are reported separately, in either order, and one may be missing.
  enum class RewardedVideoState { Idle, Showing, Rewarded, WaitingForReward };
  Action<> TakeRewardedVideoCallback(bool success);
  Routine WaitForRewardCallback();
  void UseApplovinAdIds();
  void _showInterstitialOnCallback();  // the player would not pay gas to skip it

  RewardedVideoState rewardedVideoState = RewardedVideoState::Idle;
  Action<> rewardedAdSuccess, rewardedAdFail;
  RoutineHandle rewardCallbackWait;
};
