/*
 * Declares the component that ties the mission markers to the panel describing the chosen mission.
 * The current spot and mission are held beside them but are not named in MEMBERS. Panel and spot
 * are only forward declared, so users include those headers themselves.
 */
#pragma once
#include "game/missions/MissionData.h"

class MissionInfoPanel;
class MissionSpot;
class TutorialEventCallbakcs;

// The map from which missions are chosen, a page for each zone.
class MissionScreen : public Component {
 public:
  std::vector<Ref<MissionSpot>> missionSpots;
  Ref<MissionSpot> currentMissionSpot;
  SharedMission currentMission;
  Ref<MissionInfoPanel> missionInfoPanel;

  void UpdateScreenStatus(TutorialEventCallbakcs* callbacks);
  void UpdateZone(bool tutorialZone);
  void OnNextZoneClick();
  void OnPreviousZoneClick();
  void OnTouched(bool isSelected, MissionSpot* spot);
  void HighlightMissionMarker(MissionMarkerType type);
  void SelectMission(MissionMarkerType type);
  void EnableDebugButtons();
  SharedMission GetCurrentCycledEventMission() const;
  MEMBERS(MissionScreen, Component, missionSpots, missionInfoPanel, OnNextZoneClick, OnPreviousZoneClick)
};
