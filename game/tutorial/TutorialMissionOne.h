#pragma once
#include "game/tutorial/FirstDrive.h"

// Another first drive, for a course with a jump: away from the police, who wait until the player gives gas.
class TutorialMissionOne : public FirstDrive {
 public:
  enum class TutorialStages {
    None,
    SelectMissionType,
    AcceptMission,
    Intro,
    TakeGasInput,
    TrackGasInput,
    TrackJump,
    TrackAir,
    TrackLand,
    TrackSteer
  };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;

  void OnGarageOpened() override {}
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnTutorialMilestone(int milestone) override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionOne, FirstDrive)

 protected:
  void SetStage(int stage) override { tutorialStages = TutorialStages(stage); }

 private:
  Routine Intro();
  void LetCopsDrive(bool drive);
  void KeepOnTheGas();
};
