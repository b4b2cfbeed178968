#pragma once
#include <deque>

#include "game/Game.h"
#include "game/tutorial/menu/TutorialDB.h"

class MenuTutorialController;
class StatsWindow;

// A guide on its way through its steps. Its controller owns it and tells it what the player does.
class MenuTutorial : public Object, public std::enable_shared_from_this<MenuTutorial> {
 public:
  using MenuTutorialStep = ::MenuTutorialStep;
  using Objects = std::vector<Ref<Object>>;  // what a report is about: the card window, the quests window

  MenuTutorial(MenuTutorialController& controller, TutorialDB& tutorial, int startStep);

  void AdvanceTutorial(const Objects& tutorialObjects = {});
  void CheckContinueAction(MenuTutorialStep step, const Objects& tutorialObjects = {});
  void Update();
  void RunEvents();  // those of the present step, once more
  void EndTutorialSection();
  void CancelTutorial();  // it comes again from where it was stored last
  void TriggerCallbacks();

  const TutorialDB& Asset() const { return tutorial; }
  const std::string& ID() const { return tutorial.TutorialID; }
  TutorialDB::TutorialStep* CurrentStep() const { return currentStep; }  // none before the first one
  int GetNextEndPoint() const;  // the step behind the next one that ends a section

  bool isVisual = false;
  // Clears what the present step has put on the screen: called once, when the guide moves on, ends or is given up.
  Event<> onAdvanceTutorialE;

 private:
  using Event_ = TutorialDB::TutorialEvent;

  void Fire(Event_& event, const Objects& objects);
  void HandleEventParameters(const Event_& event, const Objects& objects);
  void ContinueAfter(float delay, const Objects& objects);

  MenuTutorialController& controller;
  TutorialDB& tutorial;
  TutorialDB::TutorialStep* currentStep = nullptr;
  int stepIndex = 0;  // of the next step; 999 once there is none
  bool autoContinueTriggered = false, touchReleased = false;
  float tapDelayTimer = 0;  // seconds that the present step has been shown
};
