#pragma once
#include "game/shared/shop/ads/QvGameAdManager.h"

// Shows the game's ads, and rewards players for watching them. ShowRewardedVideo() calls exactly one of its callbacks:
//
//   GameAdManager::Instance()->ShowRewardedVideo({this, &GasPopup::AddGas}, {this, &GasPopup::TellThatNothingCame});
class GameAdManager : public QvGameAdManager {
 public:
  int numUpgradesBeforeInterstitialsStart = 10;
  // Stored once the player has answered the offer to remove ads. There are no interstitials before that.
  static constexpr const char* answeredOfferKey = "noads-prompt-shown";
  static constexpr int inGarage = 1;  // equals GameState::IN_GARAGE, see AdsBetweenRaces.cpp

  static bool AdsAllowed();  // for interstitials: players who have ever paid see none
  // Returns false if no ad starts, after calling `fail`.
  bool ShowRewardedVideo(Action<> success, Action<> fail, const StandardModule::PlayerStat* info = nullptr);
  void showLoadedInterstitials(int gameState) override;
  void _showInterstitialOnCallback();  // called when the player doesn't pay for skipping the ad
  int GetGameProgress() const override { return progress(); }

  // Set by the game that shows interstitials between its races
  static inline std::function<bool()> hasPass = [] { return false; };       // players with a pass see no interstitials
  static inline std::function<int()> progress = [] { return 0; };           // the player's progress, for reports
  static inline std::function<bool()> offersToSkip = [] { return false; };  // true: asks the player to pay instead

  void OnRewardedVideoReceivedReward() override;
  void OnRewardedVideoDismissed() override;
  void OnRewardedAdFailedToDisplay() override;
  void OnCreate() override;
  MEMBERS(GameAdManager, QvGameAdManager, numUpgradesBeforeInterstitialsStart)

 private:
  // The network reports the reward and the end of an ad separately, in any order. The reward may be missing.
  enum class RewardedVideoState { Idle, Showing, Rewarded, WaitingForReward };
  Action<> TakeRewardedVideoCallback(bool success);
  Routine WaitForRewardCallback();
  void UseApplovinAdIds();

  RewardedVideoState rewardedVideoState = RewardedVideoState::Idle;
  Action<> rewardedAdSuccess, rewardedAdFail;
  RoutineHandle rewardCallbackWait;
};
