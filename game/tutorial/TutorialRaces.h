/*
 * Declares four missions built on GuidedMission that share one pattern: a stage moved on by the
 * menu hooks, by the start of the race and by the frame update. The boss derives from the generic
 * mission and so uses its stage, its start, its update and its Reset. The drag race keeps extra
 * flags, since it can be started again without a Reset.
 */
#pragma once
#include "game/tutorial/GuidedMission.h"

// The other races of the first steps.

// The same rival again, against a better engine.
class TutorialMissionFour : public GuidedMission {
 public:
  enum class TutorialStages { None, SelectMissionType, AcceptMission, TakeGasInput, TrackGasInput };
  // The first is the stage the hooks set. The second goes with it to ReportStage on each frame of
  // the drive; Reset sets only the first back.
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override { UpdateText("Upgrade your engine first!", true); }
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionFour, GuidedMission)
};

// Any mission that only has to be driven.
class TutorialMissionGeneric : public GuidedMission {
 public:
  // Driving is the end of the line: nothing is awaited there, and only Reset or a menu hook leads
  // out of it.
  enum class TutorialStages { None, SelectMissionType, AcceptMission, TakeGasInput, Driving };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  // The boss replaces this with a popup.
  void OnGarageOpened() override { UpdateText(selectMission, false); }
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionGeneric, GuidedMission)
};

// Who beats him has the city before him, and the first steps behind.
class TutorialMissionBoss : public TutorialMissionGeneric {
 public:
  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  // Raises the stored boss level by one, after the inherited completion has run.
  void OnMissionComplete() override;
  MEMBERS(TutorialMissionBoss, TutorialMissionGeneric)
};

// A drag race.
class TutorialMissionTwoDrag : public GuidedMission {
 public:
  // Racing is reached by a second start without a Reset, not by pressing the gas.
  enum class TutorialStages { None, SelectMissionType, AcceptMission, TakeGasInput, Racing };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  // Reset clears the first and the last of these but not missionComplete, which OnMissionComplete
  // sets after its own Reset and an accepted start takes back.
  bool isCarHitPickupPoint = false, missionComplete = false, hasHandledGasInput = false;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwoDrag, GuidedMission)
};
