#pragma once
#include "game/cards/season/DailyCheckIn.h"
#include "game/cards/season/rewards/TwoFaceRewardPrefab.h"
#include "game/cards/windows/QvWindow.h"

class DailyCheckInRewardPrefab;

// Shows the daily check-in rewards of the season.
class DailyCheckInController : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // index of the day

  Ref<SceneObject> rewardContainer;
  Ref<DailyCheckInRewardPrefab> rewardPrefab;
  Ref<Text> checkInDescription, checkInResetText;

  static bool IsEnabled();
  static DailyCheckInRewardsHandler& RewardsHandler();  // loaded on first use
  void OnRewardBtnClicked(int index);

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(DailyCheckInController, QvWindow, rewardContainer, rewardPrefab, checkInDescription, checkInResetText)

 private:
  void PopulateContainer();
  void SetDisplayInfo();
  void UpdateKeyFocus();
  std::vector<Ref<DailyCheckInRewardPrefab>> days;
  bool rewardAvailable = true;  // today's
};

// The tile for one day's reward.
class DailyCheckInRewardPrefab : public TwoFaceRewardPrefab {
 public:
  Ref<Text> dayNumber;

  void SetRewardInfo(const DailyCheckInRewardInfo& rewardInfo, bool received, bool receivable,
                     DailyCheckInController::RequestRewardHandler requestListener, int index);
  void RewardRequestHandler() override { rewardHandler(rewardIndex); }
  std::string CannotReceive() const override;
  void OnEnable() override;
  MEMBERS(DailyCheckInRewardPrefab, TwoFaceRewardPrefab, dayNumber)

 protected:
  bool IsClaimSaved() const override;

 private:
  void Claimed();
  DailyCheckInController::RequestRewardHandler rewardHandler;
  int uniqueID = -1;
};

// Opens the check-in window from the home page. Shows the day of today's reward.
class DailyCheckInButton : public Component {
 public:
  Ref<Text> day;
  Ref<SceneObject> alert;

  void Open();
  void Show();
  void OnEnable() override;
  void OnStart() override { Show(); }
  void OnUpdate() override;
  MEMBERS(DailyCheckInButton, Component, day, alert, Open)
};
