#pragma once
#include "game/driving/gameplay/TutorialMission.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/tutorial/TutorialMissionThree.h"

// Leads a new player through the first missions: a drive in a borrowed car, a passenger, a race, a better engine if the
// player loses it, a rematch, and the boss who opens the city. Each mission has its own guide, and the level that the
// player has reached is saved.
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
  void ChangeState(TutorialMissionThree::TutorialStages stage);  // only in the race that asks for a better engine
  static bool AsksForFirstStar();  // whether the garage asks for the first star, because the car has none

  void OnUpdate() override;
  void OnResize() override;
  void OnQuit() override;
  MEMBERS(TutorialManager, Component, tutorialMissions)

 private:
  void Advance();
  TutorialMissionThree* EngineRace() const;  // the race that asks for a better engine; null at any other level
};

// A point on the route of the first drive.
class TutorialMilestone : public Component {
 public:
  int milestone = 0;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(TutorialMilestone, Component, milestone)
};
