#include "game/driving/tutorial/TutorialMissionOne.h"

#include "engine/platform/Input.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/controls/VKX_MobileButtons.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/core/text/Say.h"

REGISTER(TutorialMissionOne)

void TutorialMissionOne::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  HoldCar(*car);
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ShowBrakeControls(false);
  UpdateText(getToTheGoal, false);
  tutorialStages = TutorialStages::Intro;
  canvas.ShowOKImagePopup(Say("Can you lose the cops?\n Get my car to the garage! ..."),
                          {this, [this] { Run(Intro()); }}, CanvasManager::Imagetype::GuideA);
}

Routine TutorialMissionOne::Intro() {
  co_await Seconds(2);
  ReleaseCar(/*showSteering*/ false);
  tutorialStages = TutorialStages::TakeGasInput;
  UpdateText(pressGas, true);
  co_await NextFrame();
  Highlight(Control::Gas, true);
}

void TutorialMissionOne::SetCopsDriving(bool drive) {
  for (const auto& cop : cops)
    if (cop) {
      cop->object->SetActive(drive);
      cop->SetEnabled(drive);
    }
}

void TutorialMissionOne::OnUpdate() {
  if (!isInGameTutorialStarted || !currentCar) return;
  ReportStage(1);  // level 1 in analytics
  if (tutorialStages == TutorialStages::TakeGasInput && StartOnGas()) {
    CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
    SetCopsDriving(true);
    tutorialStages = TutorialStages::TrackGasInput;
  } else if (tutorialStages == TutorialStages::TrackGasInput) {
    KeepOnTheGas();
  } else if (tutorialStages == TutorialStages::TrackSteer && currentCar->steerInput > 0 && IsSlow()) {
    SlowDown(false);
    ClearText();
    Highlight(Control::Right, false);
  }
}

// Slows down time and highlights the pedal while the player isn't pressing it. The car accelerates by itself meanwhile,
// so its own input doesn't show what the player does.
void TutorialMissionOne::KeepOnTheGas() {
  const ControllerType type = VKX_Settings::Instance().controllerType;
  if (type == ControllerType::Custom) return;  // the game can't read these controls
  const VKX_MobileButtons* controls = Find<VKX_MobileButtons>();
  const float pedal = controls ? controls->gasInput : 0;
  const float gas = type == ControllerType::Keyboard ? Input::Axis("Vertical") : pedal;
  const bool letGo = gas <= 0;
  SlowDown(letGo);
  currentCar->permanentGas = letGo;
  UpdateText(letGo ? ToSay("Keep Holding to Speed Up") : "", letGo);
  Highlight(Control::Gas, letGo);
}

// Milestones are triggers along the route, numbered by content. Number 3 doesn't explain anything.
void TutorialMissionOne::OnTutorialMilestone(int milestone) {
  if (!isInGameTutorialStarted) return;
  SendWaypoint(milestone);
  CanvasManager& canvas = *CanvasManager::Instance();
  switch (milestone) {
    case 0:
      tutorialStages = TutorialStages::TrackJump;
      CarManager::Instance()->ChangeCamera(CameraMode::WHEEL, false);
      SlowDown(true);
      Highlight(Control::Gas, false);
      if (currentCar) currentCar->permanentGas = false;
      return;
    case 1:
      tutorialStages = TutorialStages::TrackAir;
      CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
      Highlight(Control::Gas, false);
      canvas.ShowSteeringControls(true);
      SetCopsDriving(false);
      return SlowDown(false);
    case 2:
      canvas.ShowBrakeControls(true);
      tutorialStages = TutorialStages::TrackLand;
      return;
    case 4:
      tutorialStages = TutorialStages::TrackSteer;
      UpdateText(ToSay("Press the <b>Arrows</b> to <b>Steer</b>"), true);
      Highlight(Control::Right, true);
      return SlowDown(true);
    default:
      return;
  }
}

void TutorialMissionOne::Reset() {
  DrivingLesson::Reset();
  if (currentCar) currentCar->permanentGas = false;
}
