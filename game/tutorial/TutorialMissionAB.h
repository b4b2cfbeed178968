#pragma once
#include "game/tutorial/GuidedMission.h"

// A first drive without lessons: from here to there, by the map.
class TutorialMissionAB : public GuidedMission {
 public:
  enum class TutorialStages {
    None,
    SelectMissionType,
    AcceptMission,
    Intro,
    TakeGasInput,
    TrackGasInput,
    TrackSteer,
    ShowMiniMap,
    StopInZone
  };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  bool miniMapShowing = true;
  int miniMapFlash = 0;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override { UpdateText(selectMission, false); }
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionAB, GuidedMission)

 private:
  Routine FlashMap();
  RoutineHandle miniMapFlashRoutine;
};
