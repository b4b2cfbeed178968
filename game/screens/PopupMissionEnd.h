/*
 * Declares the popups that present the outcome of a mission. The abstract base keeps the result
 * and the shared texts and buttons; one subclass presents completed missions and online races, the
 * other failures. Callers activate the popup's object and then call SetData, or ShowResult for a
 * race with a place. Each subclass overrides the eight-argument SetData and adds an overload that
 * also takes the place.
 */
#pragma once
#include "engine/interface/Text.h"
#include "game/missions/MissionData.h"
#include "game/ui/QvDialogMono.h"

class EntryPanel;
class MissionMarkerAll;
class RewardsPanel;

// The result of a mission.
class PopupMissionEnd : public QvDialogMono {
 public:
  GameEndReason gameEndReason = GameEndReason::Success;
  // May be empty: GetGoalContentText, GetResultContentText and the retry test it first.
  SharedMission missionData;
  float timeSpent = 0, finalSpeed = 0;  // seconds, mph
  int numPassengers = 0, finalFloor = 0, finalDistance = 0;
  // SetData clears isAnimationOver for each result; the end of the animation sets it in
  // PopupMissionComplete.
  bool isShowRateDialog = false, isAnimationOver = false;
  Ref<SceneObject> raceAgainButton, fingerGuide, positionPanel;
  Ref<Text> positionText, goalTitle1, goalContent1, resultTitle1, resultContent1, carUpgradeLevel;
  Ref<MissionMarkerAll> currentMissionMarker;

  // Through a base pointer only this form can be called; the overloads with a place belong to the
  // subclasses.
  virtual void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                       int floor, int distance, bool showRateDialog);
  // The result of a race, with the place.
  virtual void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                          int playerPosition) = 0;
  static std::string GetGoalTitleText(MissionType type);
  std::string GetGoalContentText() const;
  static std::string GetResultTitleText(MissionType type);
  std::string GetResultContentText() const;
  static std::string GetPositionString(int position);
  void OnReturnToFreeRoamClick();
  void OnRaceAgainButtonClick();
  void OnRetyButtonClick();
  // Names the scene parts and button handlers. The values of the result are left out, since
  // SetData fills them each time.
  MEMBERS(PopupMissionEnd, QvDialogMono, raceAgainButton, fingerGuide, positionPanel, positionText, goalTitle1,
          goalContent1, resultTitle1, resultContent1, carUpgradeLevel, currentMissionMarker, OnReturnToFreeRoamClick,
          OnRaceAgainButtonClick, OnRetyButtonClick)

 protected:
  static void Show(const Ref<SceneObject>& part, bool shown);
  static void Write(const Ref<Text>& text, const std::string& words);
  // Needs missionData to be set, as it reads the mission type without a test; PopupMissionComplete
  // calls it inside its own check.
  void WriteGoalAndResult();

 private:
  // Started by SetData only when fingerGuide is set.
  Routine OfferRetryFinger();
};

// Also serves a lost online race: CanvasManager keeps a second popup of this type for it and picks
// between them by the reason.
class PopupMissionComplete : public PopupMissionEnd {
 public:
  Ref<Text> missionTypeText, missionProgressText, rewardedText;
  Ref<RewardsPanel> rewardsPanel;
  // Handed to the rewards panel together with the rewards.
  std::vector<Ref<SceneObject>> enabledWhileCountingUp;
  Ref<SceneObject> rewardedVideoButton;
  // Keeps its value until the overload with a place sets it. Before that, a result counts as first
  // place, both in the text and in the share of the reward.
  int playerPosition = 1;

  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog) override;
  // Not virtual; it stores the place and then goes through the override above.
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog, int playerPosition);
  void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                  int playerPosition) override {
    // Floor and distance are 0, as a race is measured by time and place, and no rating dialog is
    // asked for.
    SetData(mission, reason, time, passengers, speed, 0, 0, false, playerPosition);
  }
  void OnRewardedButtonClick();
  void OnNextButtonClick();
  void OnMissionCompleteAnimationDone();
  void OnAndroidBackButtonPressed() override;
  MEMBERS(PopupMissionComplete, PopupMissionEnd, missionTypeText, missionProgressText, rewardedText, rewardsPanel,
          enabledWhileCountingUp, rewardedVideoButton, OnRewardedButtonClick, OnNextButtonClick,
          OnMissionCompleteAnimationDone)

 private:
  void OfferDoubleReward();
  // Reads missionData without a test, so it may only be called once a mission is stored.
  Rewards PaidRewards() const;
  // Coins for watching a video, worked out by OfferDoubleReward and booked by
  // OnRewardedButtonClick.
  int rewardAmount = 0;
  // True from the press of the video button until SetData brings the next result.
  bool shownRewarded = false;
};

// Shown by CanvasManager when the reason selects no completion popup. Tutorial missions have
// panels and buttons of their own here, so that their failure can offer other ways on.
class PopupMissionFail : public PopupMissionEnd {
 public:
  Ref<Text> titleText, tutorialMissionFailResult, returnToLobbyText;
  Ref<SceneObject> carSection, tipText, upgradeButton, informationPanel, playerTimePanel, mainMenuButton,
      tutorialInformationPanel, tutorialUpgradeButton, tutorialContinueButton, tutorialRetryButton,
      continueFreeRoamButton;
  Ref<EntryPanel> retryCost;
  int playerPosition = -1;  // −1: none yet

  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog) override;
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog, int playerPosition);
  void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                  int playerPosition) override {
    SetData(mission, reason, time, passengers, speed, 0, 0, false, playerPosition);
  }
  // Takes the place of SetData for a failed tutorial mission, and has no rating dialog to pass on.
  void SetTutorialData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                       int floor, int distance);
  void OnMainMenuBtnClicked();
  void OnUpgradeButtonClick();
  void OnTutorialMainMenuBtnClicked();
  // The back key does the same as the main menu button, so a change to that handler changes both.
  void OnAndroidBackButtonPressed() override { OnMainMenuBtnClicked(); }
  MEMBERS(PopupMissionFail, PopupMissionEnd, titleText, tutorialMissionFailResult, returnToLobbyText, carSection,
          tipText, upgradeButton, informationPanel, playerTimePanel, mainMenuButton, tutorialInformationPanel,
          tutorialUpgradeButton, tutorialContinueButton, tutorialRetryButton, continueFreeRoamButton, retryCost,
          OnMainMenuBtnClicked, OnUpgradeButtonClick, OnTutorialMainMenuBtnClicked)

 private:
  void ShowCarAdvice();
  void ShowPlaceOrTime();
};
