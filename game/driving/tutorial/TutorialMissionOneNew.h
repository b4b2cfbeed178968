#pragma once
#include "game/driving/tutorial/DrivingLesson.h"

// The first drive, to the garage in a borrowed car. Milestones along the route teach the player to steer, to read the
// map and to stop in a ring. GuidePlaces.cpp in tools/city places them on the course, and makes sure that the first
// bend, where the player learns to steer, goes to the left.
class TutorialMissionOneNew : public Staged<LessonStages, DrivingLesson> {
 public:
  Ref<Text> guideTitleText;
  Ref<SceneObject> guideCharacterImage, garageImage;
  bool miniMapShowing = false, isPopupDismissed = false;
  int miniMapFlash = 0, currentMilestone = -1;  // nothing reads `miniMapFlash` and `miniMapShowing` so far

  void OnGarageOpened() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnTutorialMilestone(int milestone) override;
  void SetActiveOnScreenText(bool active) override;
  void Reset() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionOneNew, DrivingLesson, guideTitleText, guideCharacterImage, garageImage)

 protected:
  void SetGuideText(const std::string& words, bool shown) override;

 private:
  void UpdateText(const std::string& title, const std::string& text, bool isActive);
  void ShowTitle(bool shown);
  void ShowGaragePicture(bool shown);  // otherwise that of the character
  Routine Intro();
  void OnHit(VKX_CarControllerV3* car, const Collision& hit);
  void EndSteeringLesson();
  Routine HelpRoundFirstBend();
  RoutineHandle helping;
};
