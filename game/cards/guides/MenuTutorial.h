#pragma once
#include "game/Game.h"
#include "game/cards/guides/TutorialDB.h"

class MenuTutorialController;

// A running guide. The controller owns it, and reports to it what the player does.
//   MenuTutorial.cpp: the steps     GuideEvent.h: what their events do     MenuTutorialCleanUps.cpp: how that is undone
class MenuTutorial : public Object, public std::enable_shared_from_this<MenuTutorial> {
 public:
  using MenuTutorialStep = ::MenuTutorialStep;
  using Objects = std::vector<Ref<Object>>;  // what the player's action was about, such as the window of a card

  MenuTutorial(MenuTutorialController& controller, std::shared_ptr<TutorialDB> asset, int startStep);

  void AdvanceTutorial(const Objects& tutorialObjects = {});
  void CheckContinueAction(MenuTutorialStep action, const Objects& tutorialObjects = {});
  void Update();
  void RunEvents();  // runs the events of the current step again
  void EndTutorialSection();
  void CancelTutorial();  // it can start again at the last step that was stored
  void TriggerCallbacks();

  const std::string& ID() const { return tutorial->TutorialID; }
  TutorialDB::TutorialStep* CurrentStep() const { return currentStep; }  // null before the first one, and between two
  int GetNextEndPoint() const;  // finds the next step that ends a section, and returns the index after it
  int StepCount() const { return int(tutorial->tutorialSteps.size()); }
  bool OutlivesMenu() const;  // whether it goes on without the menu: it points at nothing, or waits for the next menu
  bool Running() const;       // it is in the controller's list

  bool isVisual = false;  // points at something or shows a message; no other such guide can start meanwhile
  // Cleans up what the current step has put on the screen. Raised when the guide moves on, ends or is cancelled, and
  // before events with `triggersCallbacks`. Each callback runs once.
  Event<> onAdvanceTutorialE;

  Ref<SceneObject> profileInstance;  // the name form that it has opened
  int savedTime = 0;                 // seconds until the chest that it points at is ready
  RoutineHandle unlockChestCoroutine;

  // Clean-ups
  void ClearPVPHighlight();
  void ClearCoopHighlight();
  void ClearCoopChestHighlight();
  void ClearChestHighlight();
  void ClearTrophyRoadHighlight();
  void ClearQuestHighlight();
  void ClearArenaRoadHighlight();
  void ClearMenuTabHighlight();
  void ClearCardHighlight();
  void ClearUpgradeHighlight();
  void ClearUIHighlight();
  void CloseTutorialMessage();
  void EndUnlockStartedCoroutine();
  void DestroyProfileInstance();
  void ClearForcedGame();
  void ClearBoostChance();
  void AllowInventoryScrolling();
  void EnableInventoryPrefabInteraction();
  void EnableStatsWindow();
  void EnableChestPurchaseButtons();

 private:
  void RunAutomaticEvents(const Objects& objects);
  void Fire(TutorialDB::TutorialEvent& event, const Objects& objects);
  void HandleEventParameters(const TutorialDB::TutorialEvent& event, const Objects& objects);
  void ContinueAfter(float delay, const Objects& objects);
  void Store(int step);
  void StopRunning();

  MenuTutorialController& controller;
  std::shared_ptr<TutorialDB> tutorial;
  TutorialDB::TutorialStep* currentStep = nullptr;
  int stepIndex = 0;  // of the next step
  bool autoContinueTriggered = false;
  float tapDelayTimer = 0;  // seconds since the current step started
};
