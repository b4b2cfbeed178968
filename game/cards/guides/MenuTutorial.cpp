#include "game/cards/guides/MenuTutorial.h"

#include "engine/interface/Control.h"
#include "engine/platform/Input.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/record/player/UserData.h"

MenuTutorial::MenuTutorial(MenuTutorialController& controller, std::shared_ptr<TutorialDB> asset, int startStep)
    : controller(controller), tutorial(std::move(asset)), stepIndex(startStep) {
  tutorial->Init();
  if (startStep < StepCount()) isVisual = tutorial->tutorialSteps[startStep].VisualStep;
}

void MenuTutorial::Store(int step) {
  if (UserData::Instance) UserData::Instance->userDataInfo.tutorialProgress.UpdateTutorialCompletion(ID(), step);
}

bool MenuTutorial::Running() const {
  return std::ranges::any_of(controller.activeTutorials, [this](const auto& running) { return running.get() == this; });
}

void MenuTutorial::StopRunning() {
  std::erase_if(controller.activeTutorials, [this](const auto& running) { return running.get() == this; });
}

// Callbacks that are added while these run belong to the next step.
void MenuTutorial::TriggerCallbacks() {
  Event<> due = std::exchange(onAdvanceTutorialE, {});
  due();
}

void MenuTutorial::AdvanceTutorial(const Objects& tutorialObjects) {
  const auto self = shared_from_this();
  currentStep = nullptr;  // so that the old step doesn't react when its own speech bubble closes now
  TriggerCallbacks();
  autoContinueTriggered = false;
  tapDelayTimer = 0;
  if (stepIndex >= StepCount()) {
    Store(TutorialProgress::finished);
    return StopRunning();  // otherwise it would keep other guides from starting
  }
  currentStep = &tutorial->tutorialSteps[stepIndex];
  if (currentStep->TutorialCheckpoint) Store(stepIndex);
  ++stepIndex;
  if (PopupManager* popups = PopupManager::IfAvailable(); popups && currentStep->VisualStep) popups->Tutorial(0);
  currentStep->InitEvents();
  RunAutomaticEvents(tutorialObjects);
}

void MenuTutorial::RunEvents() {
  if (!currentStep) return;
  currentStep->InitEvents();
  RunAutomaticEvents({});
}

void MenuTutorial::RunAutomaticEvents(const Objects& objects) {
  for (TutorialDB::TutorialEvent& event : currentStep->tutorialEvents)
    if (Running() && event.requiredAction == MenuTutorialStep::Automatic) Fire(event, objects);
}

void MenuTutorial::Fire(TutorialDB::TutorialEvent& event, const Objects& objects) {
  if (event.triggersCallbacks) TriggerCallbacks();
  event.triggered = !event.repeatable;
  if (event.eventDelay == 0) {
    Log("Tutorial Event Triggered (no delay): {}", NameOf(event.eventType));
    return HandleEventParameters(event, objects);
  }
  Log("Tutorial Event Triggered: {}", NameOf(event.eventType));
  controller.Run([self = shared_from_this(), this, event, objects]() -> Routine {
    co_await Seconds(event.eventDelay);
    HandleEventParameters(event, objects);
  });
}

void MenuTutorial::ContinueAfter(float delay, const Objects& objects) {
  if (delay <= 0) return AdvanceTutorial(objects);
  controller.Run([self = shared_from_this(), this, delay, objects, step = currentStep]() -> Routine {
    co_await Seconds(delay);
    if (Running() && currentStep == step) AdvanceTutorial(objects);  // only once, even if the player repeats the action
  });
}

void MenuTutorial::CheckContinueAction(MenuTutorialStep action, const Objects& tutorialObjects) {
  if (!currentStep) return;
  const auto self = shared_from_this();
  TutorialDB::TutorialStep& step = *currentStep;  // an event may change currentStep
  for (TutorialDB::TutorialEvent& event : step.tutorialEvents) {
    const bool isDue = event.requiredAction == action && event.RequiredActionTaken();  // also counts the action
    if (isDue) Fire(event, tutorialObjects);
  }
  if (!Running()) return;  // an event has ended the guide

  if (action == step.continueAction) {
    if (step.EndTutorialSection) return EndTutorialSection();
    ContinueAfter(step.continueDelay, tutorialObjects);
  } else if (action == step.cancelAction) {
    CancelTutorial();
  }
}

void MenuTutorial::Update() {
  if (!currentStep) return;

  if (currentStep->continueAction == MenuTutorialStep::Tap) {
    tapDelayTimer += Time::delta;
    const bool tapped = Input::PointerPressed() || Control::ConfirmPressed();
    if (tapDelayTimer <= currentStep->tapDelay || !tapped) return;
    ContinueAfter(currentStep->continueDelay, {});  // EndTutorialSection doesn't apply to taps
  } else if (currentStep->continueAction == MenuTutorialStep::Automatic && !autoContinueTriggered) {
    autoContinueTriggered = true;
    if (currentStep->EndTutorialSection) return EndTutorialSection();
    ContinueAfter(currentStep->continueDelay, {});
  }
}

void MenuTutorial::EndTutorialSection() {
  const auto self = shared_from_this();
  if (stepIndex >= StepCount()) stepIndex = TutorialProgress::finished;
  Store(stepIndex);
  TriggerCallbacks();
  StopRunning();
  controller.CheckTutorialStart(TutorialDB::TriggerTiming::FollowUp, {ID()});
}

void MenuTutorial::CancelTutorial() {
  const auto self = shared_from_this();
  TriggerCallbacks();
  StopRunning();
}

int MenuTutorial::GetNextEndPoint() const {
  for (int i = stepIndex; i < StepCount(); ++i)
    if (tutorial->tutorialSteps[i].EndTutorialSection) return i + 1;
  return StepCount();
}

bool MenuTutorial::OutlivesMenu() const {
  if (!isVisual || !currentStep) return true;
  return currentStep->continueAction == MenuTutorialStep::SceneLoaded ||
         std::ranges::count(currentStep->triggerTimings, TutorialDB::TriggerTiming::StandardMenuUI,
                            &TutorialDB::TutorialTriggerTiming::timing) > 0;
}
