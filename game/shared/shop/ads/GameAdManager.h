#pragma once
#include "game/shared/shop/ads/QvGameAdManager.h"

// Advertisements in this game, and what the player gets for watching them. A caller that asks for one gets exactly one
// answer:
//
//   GameAdManager::Instance()->ShowRewardedVideo({this, &GasPopup::AddGas}, {this, &GasPopup::TellThatNothingCame});
class GameAdManager : public QvGameAdManager {
 public:
  int numUpgradesBeforeInterstitialsStart = 10;
  // Stored when the player has answered the offer of a game without advertisements: before that there are none between
  // races.
  static constexpr const char* answeredOfferKey = "noads-prompt-shown";
  static constexpr int inGarage = 1;  // GameState::IN_GARAGE, which lies further up; AdsBetweenRaces.cpp compares them

  static bool AdsAllowed();  // between races: not for players who have paid for anything
  // False when no ad begins; `fail` has run then.
  bool ShowRewardedVideo(Action<> success, Action<> fail, const StandardModule::PlayerStat* info = nullptr);
  void showLoadedInterstitials(int gameState) override;
  void _showInterstitialOnCallback();  // the player would not pay to skip it
  int GetGameProgress() const override { return progress(); }

  // What the game answers whose races they come between
  static inline std::function<bool()> hasPass = [] { return false; };       // who has paid for one sees none
  static inline std::function<int()> progress = [] { return 0; };           // how far the player is, for reports
  static inline std::function<bool()> offersToSkip = [] { return false; };  // true: he is asked to pay instead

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

  RewardedVideoState rewardedVideoState = RewardedVideoState::Idle;
  Action<> rewardedAdSuccess, rewardedAdFail;
  RoutineHandle rewardCallbackWait;
};
