#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// What the first steps ask of the game flow.
class TutorialCallbacks {
 public:
  virtual ~TutorialCallbacks() = default;
  virtual void OnGetGasInput() = 0;
};

// What the screens tell the first steps.
class TutorialEventCallbakcs {
 public:
  virtual ~TutorialEventCallbakcs() = default;
  virtual void OnMissionSelected() = 0;
  virtual void OnGarageOpened() = 0;
  virtual void OnMissionMapOpened() = 0;
  virtual void OnMissionStarted() = 0;
};

// One of the first missions, with its guide.
class TutorialMission : public Component, public TutorialEventCallbakcs {
 public:
  virtual void StartTutorial() = 0;
  virtual void SetCallBacks(TutorialCallbacks* listener) = 0;
  virtual void StartInGameTutorial(VKX_CarControllerV3* car) = 0;
  virtual void OnMissionComplete() = 0;
  virtual void OnTutorialMilestone(int milestone) = 0;
  virtual void OnMissionFailed() = 0;
  virtual void SetActiveOnScreenText(bool active) = 0;
  virtual void Reset() = 0;
  MEMBERS(TutorialMission, Component)
};

// Leads a new player through his first missions.
class TutorialManager : public Component {
 public:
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
  MEMBERS(TutorialManager, Component, tutorialMissions)
};
