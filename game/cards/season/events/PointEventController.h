#pragma once
#include "game/cards/season/events/PointEventInfo.h"
#include "game/cards/season/rewards/TwoFaceRewardPrefab.h"
#include "game/cards/windows/QvWindow.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

class PointEventRewardPrefab;

// The window of the current point event (see PointEventInfo), with all its rewards.
class PointEventController : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // index of the reward

  Ref<Text> eventName, descriptionText, totalRewardsText, eventEndsInText, pointsText;
  Ref<Image> eventBanner, eventIcon;
  Ref<Image> allRewardProgressImage;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<Rect> rewardProgressBarContainer, rewardContainer;
  Ref<PointEventRewardPrefab> rewardPrefab;

  static PointEventInfoHandler& InfoHandler();  // loaded on first use
  static void LoadInfo();                       // loads the event again
  static int LastPoints();                      // the player's points when they were last shown
  static void SetLastPoints(int points);
  // The progress bar for all rewards: start and end of its animation, from 0 to 1.
  static std::pair<float, float> BarValue(const PointEventInfoHandler& event);

  void OnRewardBtnClicked(int index);  // claims all reached rewards, whichever one was tapped
  void OnEnable() override;
  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(PointEventController, QvWindow, eventName, descriptionText, totalRewardsText, eventEndsInText, pointsText,
          eventBanner, eventIcon, allRewardProgressImage, scrollSnap, rewardProgressBarContainer, rewardContainer,
          rewardPrefab)

 private:
  void ScrollToProgress();
  void ShowRewards();
  void ShowTexts();
  void SetAllRewardsProgress();
  std::vector<Ref<PointEventRewardPrefab>> tiles;
};

// One reward of the event.
class PointEventRewardPrefab : public TwoFaceRewardPrefab {
 public:
  Ref<Text> pointsRequiredText;
  Ref<Image> pointsMark;
  Ref<Image> eventIcon;
  Tint reachedMark, aheadMark, reachedText, aheadText;  // "ahead": not reached yet

  void SetRewardInfo(const PointEventRewardInfo& rewardInfo, bool received, bool receivable,
                     PointEventController::RequestRewardHandler requestListener, int index);
  void RewardRequestHandler() override { rewardHandler(rewardIndex); }
  std::string CannotReceive() const override;
  MEMBERS(PointEventRewardPrefab, TwoFaceRewardPrefab, pointsRequiredText, pointsMark, eventIcon, reachedMark,
          aheadMark, reachedText, aheadText)

 protected:
  bool IsClaimSaved() const override;

 private:
  PointEventController::RequestRewardHandler rewardHandler;
  int uniqueID = -1;
};

// The button that opens the window of the point event.
class PointEventButtonPrefab : public Component {
 public:
  Ref<Text> eventNameText, eventEndsInText;
  bool capitals = false;            // shows the name in capitals, like the tiles beside it
  Ref<SceneObject> claimContainer;  // shown while a reward can be claimed

  void SetNotification();
  void OnButtonClick();
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(PointEventButtonPrefab, Component, eventNameText, eventEndsInText, capitals, claimContainer, OnButtonClick)

 private:
  void Show();  // if there is an event
};

// Shows the progress to the next reward.
class PointEventProgressBar : public Component {
 public:
  Ref<Image> eventIcon, nextRewardProgressImage;
  Ref<Text> nextRewardProgressText;
  Ref<PointEventRewardPrefab> nextRewardPrefab;

  void SetNextRewardProgress();
  void OnEnable() override;
  MEMBERS(PointEventProgressBar, Component, eventIcon, nextRewardProgressImage, nextRewardProgressText,
          nextRewardPrefab)
};
