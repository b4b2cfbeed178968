#pragma once
#include "game/cards/season/DailyCheckIn.h"
#include "game/cards/season/rewards/TwoFaceRewardPrefab.h"
#include "game/cards/windows/QvWindow.h"

class DailyCheckInRewardPrefab;

// The window with the presents of the month.
class DailyCheckInController : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // the day's place

  Ref<SceneObject> rewardContainer;
  Ref<DailyCheckInRewardPrefab> rewardPrefab;
  Ref<Text> checkInDescription, checkInResetText;

  static bool IsEnabled();
  static DailyCheckInRewardsHandler& RewardsHandler();  // loaded when first asked for
  void OnRewardBtnClicked(int index);

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(DailyCheckInController, QvWindow, rewardContainer, rewardPrefab, checkInDescription, checkInResetText)

 private:
  void PopulateContainer();
  void SetDisplayInfo();
  void LeadKeys();
  std::vector<Ref<DailyCheckInRewardPrefab>> days;
  bool waits = true;  // the day's present
};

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
  bool RecordHoldsClaim() const override;

 private:
  void Claimed();
  DailyCheckInController::RequestRewardHandler rewardHandler;
  int uniqueID = -1;
};

// The home page's button for that window. It names the day whose present comes next.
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
