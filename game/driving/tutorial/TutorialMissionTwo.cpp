#include "game/driving/tutorial/TutorialMissionTwo.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/controls/VKX_MobileButtons.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(TutorialMissionTwo)

namespace {

constexpr const char *stopInBlueRing =
                         ToSay("Stop inside the <color=#2da9d3>Blue Ring</color> <br> to Pick Up a Passenger"),
                     *driveToYellowRing =
                         ToSay("Drive to the <color=#FFE258>Yellow Ring</color> <br> to Drop Off your Passenger"),
                     *stopInYellowRing = ToSay("Stop inside the <color=#FFE258>Yellow Ring</color> <br>"),
                     *waitForPassenger = ToSay("Wait for your passenger");
constexpr float nearRing = 30;     // metres from its centre, where the guide tells the player to brake or stop
constexpr float insideRing = 13;   // metres from its centre; closer cars are in the ring
constexpr float stoppedBelow = 1;  // km/h; a slower car counts as stopped

}  // namespace

void TutorialMissionTwo::StartInGameTutorial(VKX_CarControllerV3* car) {
  if (!Begin(car)) return;
  tutorialStages = TutorialStages::TakeGasInput;
  UpdateText(pressGas, true);
  Highlight(Control::Gas, true);
}

bool TutorialMissionTwo::IsStanding() const { return currentCar && std::abs(currentCar->speed) < stoppedBelow; }

float TutorialMissionTwo::DistanceToTarget() const {
  const auto& ride = GameplayManager::Instance()->currentMission;
  return ride && currentCar ? glm::distance(currentCar->transform->WorldPosition(), ride->GetTargetPoint()) : INFINITY;
}

void TutorialMissionTwo::OnUpdate() {
  if (!isInGameTutorialStarted || !currentCar) return;
  HideObjective();
  const float toTarget = DistanceToTarget();
  switch (tutorialStages) {
    case TutorialStages::TakeGasInput:
      if (!StartOnGas()) return;
      UpdateText(stopInBlueRing, true);
      tutorialStages = TutorialStages::CheckDistanceFromPickupPoint;
      return;
    case TutorialStages::CheckDistanceFromPickupPoint:
      if (toTarget >= nearRing) return;
      tutorialStages = TutorialStages::TakeBrakeInput;
      Highlight(Control::Brake, true);
      return;
    case TutorialStages::TakeBrakeInput:
      return WaitForBrake();
    case TutorialStages::GotBrakeInput:
      if (IsStanding()) OnStopped();
      return;
    case TutorialStages::CheckIsCarStopsInsidePickCircle:
      if (toTarget >= insideRing) return;
      UpdateText(waitForPassenger, true);
      tutorialStages = TutorialStages::CheckIsPassengerPicked;
      return;
    case TutorialStages::CheckIsPassengerPicked: {
      const auto ride = std::dynamic_pointer_cast<PassengerMission>(GameplayManager::Instance()->currentMission);
      if (!ride || ride->missionState != PassengerMission::MissionState::STARTED || !currentCar->canControl) return;
      UpdateText(driveToYellowRing, true);
      tutorialStages = TutorialStages::CheckDistanceFromDropPoint;
      return;
    }
    case TutorialStages::CheckDistanceFromDropPoint:
      if (toTarget >= nearRing) return;
      tutorialStages = TutorialStages::None;
      UpdateText(stopInYellowRing, true);
      return;
    case TutorialStages::None:
    case TutorialStages::SelectMissionType:
    case TutorialStages::AcceptMission:
      return;
  }
}

// Slows down time until the player brakes. The trigger of a gamepad counts, too.
void TutorialMissionTwo::WaitForBrake() {
  if (GameplayManager::IsIn(GameState::GAME_PAUSE)) return;
  // With Custom controls the game can't tell whether the player brakes, so the guide goes no further.
  if (VKX_Settings::Instance().controllerType == ControllerType::Custom) return;
  const VKX_MobileButtons* controls = Find<VKX_MobileButtons>();
  if (CanvasManager::Instance()->IsBrakeUIPress() || (controls && controls->brakeInput > 0)) {
    SlowDown(false);
    Highlight(Control::Brake, false);
    tutorialStages = TutorialStages::GotBrakeInput;
    if (IsStanding()) CanvasManager::Instance()->ShowGasControls(true);
    return;
  }
  SlowDown(true);
  UpdateText(stopInBlueRing, true);
  Highlight(Control::Brake, true);
  if (IsStanding()) OnStopped();
}

void TutorialMissionTwo::OnStopped() {
  SlowDown(false);
  CanvasManager::Instance()->ShowGasControls(true);
  Highlight(Control::Brake, false);
  tutorialStages = TutorialStages::CheckIsCarStopsInsidePickCircle;
  if (!isCarHitPickupPoint) return;
  tutorialStages = TutorialStages::CheckIsPassengerPicked;
  UpdateText(waitForPassenger, true);
}

void TutorialMissionTwo::Reset() {
  GuidedMission::Reset();
  if (CanvasManager::Available()) CanvasManager::Instance()->ShowGasControls(true);
  isCarHitPickupPoint = false;
}
