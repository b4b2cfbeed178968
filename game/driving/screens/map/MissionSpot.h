#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/player/missions/MissionData.h"

class MissionScreen;

// The marker on the map for one kind of mission. It shows the next mission of that kind.
class MissionSpot : public Component {
 public:
  MissionMarkerType markerType = MissionMarkerType::Boss;
  Ref<Button> missionButton;
  Ref<Image> gameModeIcon, oneTimeRewardImage;           // a car that can be won replaces the icon
  OrderedMap<MissionType, std::string> gameModeSprites;  // icons of the theme
  Ref<SceneObject> selectedEffect, fingerGuide, PlayableMissionUnselectedEffect;
  std::vector<Ref<SceneObject>> PlayableMissionEffect;
  Ref<Text> progressText, coinAmount, diamondAmount, oneTimeRewardText, timerText, carTierText;
  Ref<SceneObject> progressTag, rewardBG, coinRewardObj, diamondRewardObj, winOneTimeRewardsObject, carTier,
      eventBanner, timerObject;
  std::vector<Ref<SceneObject>> freeTryObject;
  // Positions on the map, one for each mission in turn. If empty, the marker doesn't move.
  std::vector<vec2> places;
  bool missionEndScreen = false;  // part of a result screen
  bool isLiveRace = false;

  std::vector<SharedMission> missions;
  int currentStage = 0;  // index of the next mission to play
  SharedMission missionInfo;
  Ref<MissionScreen> missionScreen;
  bool isSelected = false, isLocked = false;

  void OnTouch();
  void OnSelect(bool selected);
  void SetMissions(std::vector<SharedMission> list, int stage);
  void PrevStage();
  void NextStage();
  void UpdateMissionInfo();              // shows the mission of `currentStage`
  SharedMission GetMissionInfo() const;  // null after the last one
  void SetMissionInfo(const SharedMission& mission, bool isComplete);

  void OnUpdate() override;
  MEMBERS(MissionSpot, Component, markerType, missionButton, gameModeIcon, oneTimeRewardImage, gameModeSprites,
          selectedEffect, fingerGuide, PlayableMissionUnselectedEffect, PlayableMissionEffect, progressTag,
          progressText, coinAmount, diamondAmount, oneTimeRewardText, timerText, carTierText, rewardBG, coinRewardObj,
          diamondRewardObj, winOneTimeRewardsObject, carTier, eventBanner, timerObject, freeTryObject, places,
          missionEndScreen, isLiveRace, OnTouch)

 private:
  void ShowRewards();
  void ShowCarToWin(const Rewards& nextRewards, const Rewards& otherRewards, bool won);
  void ShowEventTimer();
  std::string ModeIcon(bool isComplete) const;
  bool PlayableMissionBool = false;  // a boss that the player's car is good enough for
};

// The markers of a result screen, which shows only one of them.
class MissionMarkerAll : public Component {
 public:
  std::vector<Ref<MissionSpot>> missionMarkers;
  void SetMissionInfo(const SharedMission& mission, bool isComplete);
  MEMBERS(MissionMarkerAll, Component, missionMarkers)
};
