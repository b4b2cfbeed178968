#pragma once
#include "game/missions/MissionData.h"

class MissionScreen;

// The marker of one kind of mission on the map.
class MissionSpot : public Component {
 public:
  MissionMarkerType markerType = MissionMarkerType::Boss;
  std::vector<SharedMission> missions;
  int currentStage = 0;  // the next one to play

  void OnTouch();
  void OnSelect(bool selected);
  void SetMissions(std::vector<SharedMission> missions, int stage);
  SharedMission GetMissionInfo() const;  // none after the last one
  void SetMissionInfo(const SharedMission& mission, bool isComplete);
  MEMBERS(MissionSpot, Component, markerType, OnTouch)
};

// The same markers on a result, where only one is shown.
class MissionMarkerAll : public Component {
 public:
  std::vector<Ref<MissionSpot>> missionMarkers;  // by kind
  void SetMissionInfo(const SharedMission& mission, bool isComplete);
  MEMBERS(MissionMarkerAll, Component, missionMarkers)
};
