#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/player/missions/MissionData.h"

class MissionInfoPanel;
class MissionMapZoneScroller;
class MissionSpot;
class TutorialEventCallbakcs;

// The map on which the player selects missions, with a page for each zone. There is one marker (MissionSpot) for each
// MissionMarkerType. It shows one mission at a time, called its stage.
class MissionScreen : public Component {
 public:
  std::vector<Ref<MissionSpot>> missionSpots;
  Ref<MissionInfoPanel> missionInfoPanel;
  Ref<MissionMapZoneScroller> mapImageController;
  Ref<Text> zoneNameText;
  Ref<SceneObject> zoneLockedImage, missionAcceptArrow, missionAcceptFinger, nextZoneText, nextZoneFinger,
      prevZoneSelect, nextZoneSelect;
  Ref<Image> zoneOverlayColor;  // dims a locked zone

  Ref<MissionSpot> currentMissionSpot;
  SharedMission currentMission;

  void UpdateScreenStatus(TutorialEventCallbakcs* callbacks);
  void UpdateZone(bool tutorialZone);
  void OnNextZoneClick();
  void OnPreviousZoneClick();
  void OnTouched(bool isSelected, MissionSpot* spot);
  void HighlightMissionMarker(MissionMarkerType type);  // as if the player had touched its marker
  void SelectMission(MissionMarkerType type);           // the same, but without highlighting the marker
  void OnPrevMissionStageButtonClick();
  void OnNextMissionStageButtonClick();
  void EnableDebugButtons();
  void UpdateMissionAcceptGuide(bool show);
  void ShowNextZoneTutorialArrow(bool show);
  void BackToGarage();

  SharedMission GetCurrentCycledEventMission() const;  // a different one every day
  void UpdateDailyEvent(MissionSpot& spot);            // shows the next event after midnight

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(MissionScreen, Component, missionSpots, missionInfoPanel, mapImageController, zoneNameText, zoneLockedImage,
          missionAcceptArrow, missionAcceptFinger, nextZoneText, nextZoneFinger, prevZoneSelect, nextZoneSelect,
          zoneOverlayColor, OnNextZoneClick, OnPreviousZoneClick, OnPrevMissionStageButtonClick,
          OnNextMissionStageButtonClick, BackToGarage)

 private:
  MissionMarkerType TypeToSelect(int zone) const;  // when the page of this zone opens
  void FillSpot(MissionSpot& spot, int zone, bool unlocked);
  void RenewEventMission(MissionSpot& spot);
  void LayOutTutorialSpots();
  MissionSpot* SpotOf(MissionMarkerType type) const;
  void ShowCurrentMission();
  void OnLanguageChanged();
  static void JoinLobby();

  TutorialEventCallbakcs* tutorialEventCallbacks = nullptr;
  bool isTutorial = false, isMissionSelected = false;
};

// Slides the map to the page of the current zone, and hides names of districts that would be partly covered.
class MissionMapZoneScroller : public Component {
 public:
  std::vector<Ref<SceneObject>> zonePages;
  float timeOfTravel = 0.5f;  // seconds
  Ref<Rect> nameArea;         // area in which no panel covers the names of districts
  std::vector<Ref<Rect>> spots;
  Ref<Rect> map;           // contains pages and spots
  Ref<SceneObject> panel;  // panel of the selected mission
  void SlideToCurrentZone();
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(MissionMapZoneScroller, Component, zonePages, timeOfTravel, nameArea, spots, map, panel)

 private:
  size_t CurrentPage() const;  // the page of the current zone
  void Show(float at);
  void FillFreeSpace();
  size_t currentPage = 0;     // the page that is shown, or to which the map slides
  float filledFraction = -1;  // how much of the panel's space the map has filled; negative before the first frame
  RoutineHandle slide;
};
