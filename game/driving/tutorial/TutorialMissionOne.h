#pragma once
#include "game/driving/tutorial/DrivingLesson.h"

enum class ChaseStages {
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

// Another version of the first drive, on a course with a jump. The player escapes from the police, who wait until the
// player accelerates. Not used so far.
class TutorialMissionOne : public Staged<ChaseStages, DrivingLesson> {
 public:
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnTutorialMilestone(int milestone) override;
  void SetActiveOnScreenText(bool active) override { ShowCurrentText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionOne, DrivingLesson)

 private:
  Routine Intro();
  void SetCopsDriving(bool drive);
  void KeepOnTheGas();
};
