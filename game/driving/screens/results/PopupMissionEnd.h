#pragma once
#include "engine/interface/Text.h"
#include "game/driving/missions/MissionEnd.h"
#include "game/shared/ui/QvDialogMono.h"

class BossCard;
class EntryPanel;
class MissionMarkerAll;
class RewardsPanel;

// Shows the result of a mission.
class PopupMissionEnd : public QvDialogMono {
 public:
  MissionEnd end;  // the result that is shown
  bool isAnimationOver = false;
  Ref<SceneObject> raceAgainButton, fingerGuide, positionPanel;
  Ref<SceneObject> carSection;  // the player's car
  Ref<Text> titleText, positionText, goalTitle1, goalContent1, resultTitle1, resultContent1, carUpgradeLevel;
  Ref<MissionMarkerAll> currentMissionMarker;
  Ref<SceneObject> panel;  // takes one side of the screen; title and place share the rest

  virtual void SetData(const MissionEnd& shown);
  static std::string GetGoalTitleText(MissionType type);
  std::string GetGoalContentText() const;
  static std::string GetResultTitleText(MissionType type);
  std::string GetResultContentText() const;
  static std::string GetPositionString(int place);
  void OnReturnToFreeRoamClick();
  void OnRaceAgainButtonClick();  // searches for another live race
  void OnRetyButtonClick();       // restarts this mission
  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override { LayOutPlace(); }
  MEMBERS(PopupMissionEnd, QvDialogMono, raceAgainButton, fingerGuide, positionPanel, titleText, positionText,
          goalTitle1, goalContent1, resultTitle1, resultContent1, carUpgradeLevel, currentMissionMarker, panel,
          carSection, OnReturnToFreeRoamClick, OnRaceAgainButtonClick, OnRetyButtonClick)

 protected:
  bool WasClose() const;  // whether `end.gap` is only a few seconds
  void WriteGoalAndResult();
  bool WasLiveRace() const;
  bool placeIsBelowTitle = false;  // otherwise the place is next to the title

 private:
  void LayOutPlace();
  Routine ShowFingerLater();
};

class PopupMissionComplete : public PopupMissionEnd {
 public:
  Ref<Text> missionTypeText, missionProgressText, rewardedText;
  Ref<Text> placeShare;  // why a lower place pays less than the map promised
  Ref<Text> gapText;     // how close the race was
  Ref<Text> nextText;    // what to drive for next
  Ref<Text> wonText;     // the total that the panel counts up to, shown before the panel appears
  Ref<SceneObject> confetti;
  Ref<BossCard> bossCard;
  Ref<RewardsPanel> rewardsPanel;
  std::vector<Ref<SceneObject>> enabledWhileCountingUp;
  Ref<SceneObject> rewardedVideoButton;

  void SetData(const MissionEnd& shown) override;
  void OnLateUpdate() override;
  void OnRewardedButtonClick();
  void OnNextButtonClick();
  void OnMissionCompleteAnimationDone();
  void OnAndroidBackButtonPressed() override;
  MEMBERS(PopupMissionComplete, PopupMissionEnd, missionTypeText, missionProgressText, rewardedText, placeShare,
          gapText, nextText, wonText, confetti, bossCard, rewardsPanel, enabledWhileCountingUp, rewardedVideoButton,
          OnRewardedButtonClick, OnNextButtonClick, OnMissionCompleteAnimationDone)

 private:
  void ShowMission(const MissionData& mission);
  void ShowPlace();
  void ShowRewards();
  std::string GapWords() const;
  std::string NextWords() const;
  void OfferDoubleReward();
  int rewardAmount = 0;        // coins for watching an ad
  bool shownRewarded = false;  // the player chose that ad, so no other one follows
};

class PopupMissionFail : public PopupMissionEnd {
 public:
  Ref<Text> tutorialMissionFailResult, returnToLobbyText;
  Ref<Text> tutorialReason;  // how narrowly the race was lost, and what would help
  Ref<SceneObject> tipText, upgradeButton, informationPanel, playerTimePanel, mainMenuButton, tutorialInformationPanel,
      tutorialUpgradeButton, tutorialContinueButton, tutorialRetryButton, continueFreeRoamButton;
  Ref<EntryPanel> retryCost;

  void SetData(const MissionEnd& shown) override;
  void SetTutorialData(const MissionEnd& shown);  // instead of SetData(), during the tutorial
  void OnMainMenuBtnClicked();
  void OnUpgradeButtonClick();
  void OnTutorialMainMenuBtnClicked();
  void OnAndroidBackButtonPressed() override;
  MEMBERS(PopupMissionFail, PopupMissionEnd, tutorialMissionFailResult, returnToLobbyText, tutorialReason, tipText,
          upgradeButton, informationPanel, playerTimePanel, mainMenuButton, tutorialInformationPanel,
          tutorialUpgradeButton, tutorialContinueButton, tutorialRetryButton, continueFreeRoamButton, retryCost,
          OnMainMenuBtnClicked, OnUpgradeButtonClick, OnTutorialMainMenuBtnClicked)

 private:
  Routine IgnoreEarlyInput();
  void ShowCarAdvice();
  std::string Advice(bool suggestUpgrade) const;
  void ShowPlaceOrTime();
};
