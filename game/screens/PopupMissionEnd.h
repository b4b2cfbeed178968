#pragma once
#include "engine/interface/Text.h"
#include "game/missions/MissionData.h"

// The result of a mission.
class PopupMissionEnd : public Component {
 public:
  GameEndReason gameEndReason = GameEndReason::Success;
  SharedMission missionData;
  float timeSpent = 0, finalSpeed = 0;
  int numPassengers = 0, finalFloor = 0, finalDistance = 0;
  bool isShowRateDialog = false, isAnimationOver = false;
  Ref<SceneObject> raceAgainButton, fingerGuide;

  virtual void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                       int floor, int distance, bool showRateDialog);
  // The result of a race, with the place.
  virtual void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                          int playerPosition) = 0;
  static std::string GetGoalTitleText(MissionType type);
  std::string GetGoalContentText() const;
  std::string GetResultTitleText() const;
  std::string GetResultContentText(GameEndReason reason, float time, float speed, int passengers, int floor,
                                   int distance) const;
  static std::string GetPositionString(int position);
  void OnReturnToFreeRoamClick();
  void OnRaceAgainButtonClick();
  void OnRetyButtonClick();
  MEMBERS(PopupMissionEnd, Component, raceAgainButton, fingerGuide, OnReturnToFreeRoamClick, OnRaceAgainButtonClick,
          OnRetyButtonClick)
};

class PopupMissionComplete : public PopupMissionEnd {
 public:
  int playerPosition = 1;
  using PopupMissionEnd::SetData;
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog) override;
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog, int playerPosition);
  void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                  int playerPosition) override {
    SetData(mission, reason, time, passengers, speed, 0, 0, false, playerPosition);
  }
  void OnRewardedButtonClick();
  void OnNextButtonClick();
  void OnMissionCompleteAnimationDone();
  MEMBERS(PopupMissionComplete, PopupMissionEnd, OnRewardedButtonClick, OnNextButtonClick,
          OnMissionCompleteAnimationDone)
};

class PopupMissionFail : public PopupMissionEnd {
 public:
  int playerPosition = -1;
  using PopupMissionEnd::SetData;
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog) override;
  void SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed, int floor,
               int distance, bool showRateDialog, int playerPosition);
  void SetTutorialData(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                       int floor, int distance);
  void Reset();
  void ShowResult(const SharedMission& mission, GameEndReason reason, float time, int passengers, float speed,
                  int playerPosition) override {
    SetData(mission, reason, time, passengers, speed, 0, 0, false, playerPosition);
  }
  void OnMainMenuBtnClicked();
  void OnUpgradeButtonClick();
  void OnTutorialMainMenuBtnClicked();
  MEMBERS(PopupMissionFail, PopupMissionEnd, OnMainMenuBtnClicked, OnUpgradeButtonClick, OnTutorialMainMenuBtnClicked)
};
