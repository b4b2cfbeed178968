/*
 * Declares a first drive in nine stages, from the choice of a mission to the stop in a ring.
 * FirstDrive moves the stage through SetStage as a plain number, while the text hook passes on to
 * ShowHeldText.
 */
#pragma once
#include "game/tutorial/FirstDrive.h"

// A first drive without lessons: from here to there, by the map.
class TutorialMissionAB : public FirstDrive {
 public:
  // SetStage casts numbers to these, so their order counts: 6 is TrackSteer here, but TrackJump in
  // TutorialMissionOne.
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
  void OnGarageOpened() override { UpdateText(selectMission, false); }
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void OnUpdate() override;
  MEMBERS(TutorialMissionAB, FirstDrive)

 protected:
  void SetStage(int stage) override { tutorialStages = TutorialStages(stage); }

 private:
  Routine FlashMap();
  // Handle for the map's flashing, kept so that the routine can be reached after it has begun.
  RoutineHandle miniMapFlashRoutine;
};
