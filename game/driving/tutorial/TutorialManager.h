#pragma once
#include "game/driving/gameplay/TutorialMission.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/tutorial/TutorialMissionThree.h"

// Leads a new player through his first missions: a borrowed car, a passenger, a race, a better engine if he loses
// it, the same rival again, and the boss who opens the city. Each has a guide of its own; the level that the player has
// reached is saved.
class TutorialManager : public Component {
 public:
  static constexpr int lastLevel = FirstSteps::Boss;
  std::vector<Ref<TutorialMission>> tutorialMissions;  // by tutorial level
  Ref<TutorialMission> currentMissionObject;

  void StartTutorial();
  void SetCallBacks(TutorialCallbacks* listener);
  void UpdateMissionObject();
  void StartInGameTutorial(VKX_CarControllerV3* car);
  void OnMissionComplete();
  void OnMissionFailed();
  void Reset();
  void OnTutorialMilestone(int milestone);
  void SetActiveOnScreenText(bool active);
  void CarHitsPassengerPickupPoint();
  void ChangeState(TutorialMissionThree::TutorialStages stage);  // of the race that asks for a better engine
  static bool AsksForFirstStar();                                // in the garage, until his car has one

  void OnQuit() override;
  MEMBERS(TutorialManager, Component, tutorialMissions)

 private:
  void Advance();
  TutorialMissionThree* RaceForTheEngine() const;  // none at any other level
};

// A place on the way of the first drive.
class TutorialMilestone : public Component {
 public:
  int milestone = 0;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TutorialMilestone, Component, milestone)
};
