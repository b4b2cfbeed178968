#pragma once
#include "game/driving/tutorial/DrivingLesson.h"

// A first drive without lessons: the player only follows the map to the goal. Not used so far.
class TutorialMissionAB : public Staged<LessonStages, DrivingLesson> {
 public:
  bool miniMapShowing = true;
  int miniMapFlash = 0;  // how often the map has been shown or hidden

  void StartTutorial() override { GuidedMission::StartTutorial(); }
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void SetActiveOnScreenText(bool active) override { ShowCurrentText(active); }
  void OnUpdate() override;
  MEMBERS(TutorialMissionAB, DrivingLesson)

 protected:
  Briefing Lines() const override;

 private:
  Routine FlashMap();
  RoutineHandle miniMapFlashRoutine;
};
