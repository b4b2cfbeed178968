#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// What the tutorial needs from the game flow.
class TutorialCallbacks {
 public:
  virtual ~TutorialCallbacks() = default;
  virtual void OnGetGasInput() = 0;  // the player presses the throttle for the first time, which starts the mission
};

// What the screens report to the tutorial.
class TutorialEventCallbakcs {
 public:
  virtual ~TutorialEventCallbakcs() = default;
  virtual void OnMissionSelected() = 0;
  virtual void OnGarageOpened() = 0;
  virtual void OnMissionMapOpened() = 0;
  virtual void OnMissionStarted() = 0;
};

// A mission of the tutorial, with its guide.
class TutorialMission : public Component, public TutorialEventCallbakcs {
 public:
  virtual void StartTutorial() = 0;  // brings the player to the mission
  virtual void SetCallBacks(TutorialCallbacks* listener) = 0;
  virtual void StartInGameTutorial(VKX_CarControllerV3* car) = 0;  // the mission is set up, and the car is ready
  virtual void OnMissionComplete() = 0;
  virtual void OnTutorialMilestone(int milestone) = 0;
  virtual void OnMissionFailed() = 0;
  virtual void SetActiveOnScreenText(bool active) = 0;
  virtual void Reset() = 0;
  MEMBERS(TutorialMission, Component)
};
