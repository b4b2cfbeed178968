#include "game/driving/tutorial/TutorialMissionOneNew.h"

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(TutorialMissionOneNew)

namespace {

constexpr const char* plainTitle = ToSay("Tutorial");
constexpr float introLength = 6.5f;  // seconds of game time
constexpr float introSpeed = 4;      // times normal speed, so that it ends while the player reads the welcome
constexpr float minSteer = 0.05f;    // fraction of full lock; a phone is never held quite straight

}  // namespace

void TutorialMissionOneNew::UpdateText(const std::string& title, const std::string& text, bool isActive) {
  SetText(guideTitleText, Say(title));
  ShowTitle(isActive);
  GuidedMission::UpdateText(text, isActive);
}

// Without a title, the text uses the full height.
void TutorialMissionOneNew::ShowTitle(bool shown) {
  ShowPart(guideTitleText, shown);
  Rect* words = guideText ? Rect::Of(guideText->object) : nullptr;
  if (!words) return;
  constexpr float margin = 14, belowTitle = 42;  // canvas units
  vec4 inset = words->Inset();
  inset.w = shown ? belowTitle : margin;
  words->SetInset(inset);
}

void TutorialMissionOneNew::SetActiveOnScreenText(bool active) {
  ShowTitle(active);
  ShowCurrentText(active);
}

void TutorialMissionOneNew::ShowGaragePicture(bool shown) {
  ShowPart(guideCharacterImage, !shown);
  ShowPart(garageImage, shown);
}

void TutorialMissionOneNew::SetGuideText(const std::string& words, bool shown) { UpdateText(plainTitle, words, shown); }

void TutorialMissionOneNew::OnGarageOpened() {
  if (HasCar()) return UpdateText(ToSay("Select Car"), selectCar, true);
  UpdateText(ToSay("Buy Car"), buyFirstCar, false);
}

void TutorialMissionOneNew::StartInGameTutorial(VKX_CarControllerV3* car) {
  const bool alreadyDriving = tutorialStages > TutorialStages::AcceptMission;  // the stages are in order
  if (alreadyDriving || !Begin(car)) return;
  HoldCar(*car);
  SetGuideText("", false);
  isPopupDismissed = false;
  tutorialStages = TutorialStages::Intro;
  CarManager::Instance()->ChangeCamera(CameraMode::CINEMATIC, true);  // shows the car until the player may drive it
  const Ref<VKX_Camera> view = CarManager::Instance()->carCam;
  if (view) view->besideWindow = true;
  const auto onDismissed = [this, view] {
    isPopupDismissed = true;
    if (view) view->besideWindow = false;
  };
  CanvasManager::Instance()->ShowOKImagePopup(Say("Welcome to Dur Idav!\n Drive to the <color=#FFE258>Garage</color>"),
                                              {this, onDismissed}, CanvasManager::Imagetype::TutorialGarage);
  if (const auto& welcome = CanvasManager::Instance()->popupMessage) welcome->ShadeLightly();
  Run(Intro());
}

Routine TutorialMissionOneNew::Intro() {
  {
    TimeHold timeLapse;
    timeLapse.Hold(introSpeed);
    co_await Seconds(introLength);
  }
  co_await Until([this] { return isPopupDismissed; });
  ReleaseCar(/*showSteering*/ true);
  tutorialStages = TutorialStages::TakeGasInput;
  SetGuideText(pressGas, true);
  co_await NextFrame();
  if (tutorialStages == TutorialStages::TakeGasInput) Highlight(Control::Gas, true);  // unless the player is driving
  miniMapFlash = 0;
  if (MapController::Available()) MapController::Instance()->ShowMinimap(true);
  miniMapShowing = true;
}

void TutorialMissionOneNew::OnEnable() {
  Subscribe(VKX_CarControllerV3::OnVKXPlayerCollision, &TutorialMissionOneNew::OnHit);
}

void TutorialMissionOneNew::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  if (tutorialStages == TutorialStages::TakeGasInput && StartOnGas()) {
    CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
    SetGuideText("", false);
    tutorialStages = TutorialStages::TrackGasInput;
  }
  const bool paused = GameplayManager::IsIn(GameState::GAME_PAUSE);
  if (currentCar && !paused && std::abs(currentCar->steerInput) > minSteer) EndSteeringLesson();
}

// Ends the steering lesson and the help if the car has hit a wall, not the ground or something that can move.
void TutorialMissionOneNew::OnHit(VKX_CarControllerV3*, const Collision& hit) {
  constexpr float groundNormal = 0.7f;  // vertical part of the normal from which the car has hit the ground
  if (hit.other->Body() || std::abs(hit.contacts[0].normal.y) > groundNormal) return;
  EndSteeringLesson();
  helping.Stop();
}

void TutorialMissionOneNew::EndSteeringLesson() {
  if (!IsSlow()) return;
  SlowDown(false);
  SetGuideText("", false);
  Highlight(Control::Left, false);
}

// New players can't know yet when to steer, and for how long. They steer into the bend themselves, and the help only
// keeps the car from missing it and from turning too far after it.
Routine TutorialMissionOneNew::HelpRoundFirstBend() {
  constexpr float helpRange = 60;          // metres from here in which the player gets help
  constexpr float steeringHelpRange = 90;  // the same while the player is still steering
  constexpr float maxExcess = 1;           // fraction of full lock by which the player may steer too far
  constexpr float minHelpSpeed = 20;       // km/h; slower cars get no help
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  const Ref<VKX_CarControllerV3> car = currentCar;
  if (!track || !car) co_return;
  const vec3 start = car->transform->WorldPosition();
  const auto steersLeft = [=] { return car && car->steerInput < -minSteer; };
  const auto within = [=](float metres) {
    return car && glm::distance(start, car->transform->WorldPosition()) < metres;
  };
  co_await Until([=] { return (steersLeft() && !GameplayManager::IsIn(GameState::GAME_PAUSE)) || !within(helpRange); });
  EndSteeringLesson();
  if (!within(helpRange)) co_return;
  PaceDriver driver(*car, PaceDriver::Course(*track, *car), /*pace*/ 1);
  for (; within(steersLeft() ? steeringHelpRange : helpRange); co_await NextFrame()) {
    if (car->brakeInput > 0 || car->speed < minHelpSpeed) continue;
    const float needed = driver.Drive(Time::delta).steer;  // negative: to the left
    car->steerInput = glm::clamp(car->steerInput, std::max(needed - maxExcess, -1.f), needed);
  }
}

void TutorialMissionOneNew::OnTutorialMilestone(int milestone) {
  if (!isInGameTutorialStarted || milestone == currentMilestone) return;
  currentMilestone = milestone;
  SendWaypoint(milestone);
  if (milestone == 0) {
    tutorialStages = TutorialStages::TrackSteer;
    UpdateText(ToSay("TURN"), ToSay("Press the <b>Arrows</b> to <b>Steer</b>"), true);
    Highlight(Control::Left, true);
    SlowDown(true);
    helping = Run(HelpRoundFirstBend());
  } else if (milestone == 1) {
    tutorialStages = TutorialStages::ShowMiniMap;
    UpdateText(ToSay("FOLLOW MAP"),
               ToSay(">>>> Follow the <b>map</b> to the <color=#ecb701><b>Garage!</b></color> >>>>"), true);
    ShowGaragePicture(true);
  } else if (milestone == 2) {
    tutorialStages = TutorialStages::StopInZone;
    UpdateText(ToSay("GOAL"), ToSay("Stop inside the <color=#FFE258>Yellow Ring</color> <br>"), true);
    ShowGaragePicture(false);
  }
}

void TutorialMissionOneNew::Reset() {
  DrivingLesson::Reset();
  UpdateText(ToSay("HEY ROOKIE!"), pressGas, false);
  ShowGaragePicture(false);
  currentMilestone = -1;
}
