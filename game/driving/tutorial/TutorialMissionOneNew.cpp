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
constexpr float introLength = 6.5f;  // seconds of the city's time
constexpr float hurries = 4;         // times as fast as usual: they are over when he has read the welcome

}  // namespace

void TutorialMissionOneNew::UpdateText(const std::string& title, const std::string& text, bool isActive) {
  Write(guideTitleText, Say(title));
  ShowTitle(isActive);
  GuidedMission::UpdateText(text, isActive);
}

// Without the title the words have the whole height.
void TutorialMissionOneNew::ShowTitle(bool shown) {
  ShowPart(guideTitleText, shown);
  Rect* words = guideText ? Rect::Of(guideText->object) : nullptr;
  if (!words) return;
  constexpr float margin = 14, below = 42;  // canvas units
  vec4 inset = words->Inset();
  inset.w = shown ? below : margin;
  words->SetInset(inset);
}

void TutorialMissionOneNew::SetActiveOnScreenText(bool active) {
  ShowTitle(active);
  ShowHeldText(active);
}

void TutorialMissionOneNew::ShowPicture(bool ofGarage) {
  ShowPart(guideCharacterImage, !ofGarage);
  ShowPart(garageImage, ofGarage);
}

void TutorialMissionOneNew::Tell(const std::string& words, bool shown) { UpdateText(plainTitle, words, shown); }

void TutorialMissionOneNew::OnGarageOpened() {
  if (HasCar()) return UpdateText(ToSay("Select Car"), selectCar, true);
  UpdateText(ToSay("Buy Car"), buyFirstCar, false);
}

void TutorialMissionOneNew::StartInGameTutorial(VKX_CarControllerV3* car) {
  const bool drives = tutorialStages > TutorialStages::AcceptMission;  // stages stand in their order
  if (drives || !Begin(car)) return;
  HoldCar(*car);
  Tell("", false);
  isPopupDismissed = false;
  tutorialStages = TutorialStages::Intro;
  CarManager::Instance()->ChangeCamera(CameraMode::CINEMATIC, true);  // shows the car until the player may drive it
  const Ref<VKX_Camera> view = CarManager::Instance()->carCam;
  if (view) view->besideWindow = true;
  CanvasManager::Instance()->ShowOKImagePopup(Say("Welcome to Dur Idav!\n Drive to the <color=#FFE258>Garage</color>"),
                                              {this,
                                               [this, view] {
                                                 isPopupDismissed = true;
                                                 if (view) view->besideWindow = false;
                                               }},
                                              CanvasManager::Imagetype::TutorialGarage);
  if (const auto& welcome = CanvasManager::Instance()->popupMessage) welcome->ShadeLightly();
  Run(Intro());
}

Routine TutorialMissionOneNew::Intro() {
  {
    TimeHold timeLapse;
    timeLapse.Hold(hurries);
    co_await Seconds(introLength);
  }
  co_await Until([this] { return isPopupDismissed; });
  GiveCar(true);
  tutorialStages = TutorialStages::TakeGasInput;
  Tell(pressGas, true);
  co_await NextFrame();
  if (tutorialStages == TutorialStages::TakeGasInput) Highlight(Control::Gas, true);  // he may be on the gas already
  miniMapFlash = 0;
  if (MapController::Available()) MapController::Instance()->ShowMinimap(true);
  miniMapShowing = true;
}

void TutorialMissionOneNew::OnUpdate() {
  if (!isInGameTutorialStarted) return;
  if (tutorialStages == TutorialStages::TakeGasInput && TakeFirstGas()) {
    CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
    Tell("", false);
    tutorialStages = TutorialStages::TrackGasInput;
  }
  if (tutorialStages > TutorialStages::TakeGasInput && FollowCourse()) LeadRoundBends();
  if (tutorialStages == TutorialStages::TrackSteer) TeachToSteer();
  if (IsOneOf(tutorialStages, {TutorialStages::TrackGasInput, TutorialStages::TrackSteer})) TeachToBrake();
}

bool TutorialMissionOneNew::FollowCourse() {
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  if (!track || !currentCar) return false;
  if (course.Empty())
    course = CoursePlan(PaceDriver::Course(*track, *currentCar).line, false, currentCar->maxspeed / 3.6f);
  along = course.Follow(along, currentCar->transform->WorldPosition());
  return true;
}

// Nobody can know yet when to steer, and for how long.
void TutorialMissionOneNew::LeadRoundBends() {
  constexpr float looksAhead = 12, near = 10;          // metres
  constexpr float straight = 0.966f, joined = 0.995f;  // cosines
  constexpr float leadsOut = 2;                        // seconds in which a key may still be held
  const Spline& line = course.line;
  const bool bends = glm::dot(line.Direction(along), line.Direction(along + looksAhead)) < straight;
  if (bends)
    lastBend = Time::now;
  else if (lastBend > -INFINITY)
    turnsIn = false;
  if (turnsIn && currentCar->steerInput <= 0) currentCar->ledSide = -1;
  const vec3 velocity = currentCar->rigid->Velocity(), ahead = line.At(along + near);
  const bool joins = glm::dot(velocity, line.Direction(along + near)) > joined * glm::length(velocity);
  const bool leads = bends || turnsIn || (Time::now < lastBend + leadsOut && (currentCar->steerInput != 0 || !joins));
  currentCar->ledTo = leads ? std::optional(ahead) : std::nullopt;
}

void TutorialMissionOneNew::TeachToSteer() {
  if (!currentCar || !IsSlow() || brakeLesson == BrakeLesson::Now) return;
  const bool steers = currentCar->steerInput < 0, crashed = currentCar->PullAfterCrash() < 1;
  const bool bendIsBehind = lastBend > -INFINITY && lastBend < Time::now;
  if (!steers && !crashed && !bendIsBehind) return;
  turnsIn = steers;
  SlowDown(false);
  Tell("", false);
  Highlight(Control::Left, false);
}

bool TutorialMissionOneNew::ComesTooFast() {
  constexpr float reacts = 0.4f, tolerated = 3;  // seconds, m/s
  if (!FollowCourse()) return false;
  const float speed = currentCar->speed / 3.6f;
  return speed > course.SpeedAt(along + reacts * speed) + tolerated;
}

// Only who would fly out of a bend is told of the brake, and the city waits a little for his foot.
void TutorialMissionOneNew::TeachToBrake() {
  constexpr float longest = 3;  // seconds
  const bool fast = ComesTooFast(), brakes = currentCar && currentCar->brakeInput > 0;
  if (brakeLesson == BrakeLesson::Now) patience -= Time::unscaledDelta;
  if (brakes || !fast || patience < 0) BrakeLessonOver();
  if (brakeLesson != BrakeLesson::Ahead || !fast || brakes || IsSlow() || currentCar->ledTo) return;
  constexpr float ahead = 12, straight = 0.94f;  // metres, cosine: in the bend it is too late to say so
  if (glm::dot(course.line.Direction(along), course.line.Direction(along + ahead)) < straight) return;
  brakeLesson = BrakeLesson::Now;
  patience = longest;
  UpdateText(ToSay("TURN"), ToSay("Brake before the bend, and accelerate out of it."), true);
  Highlight(Control::Brake, true);
  SlowDown(true);
}

void TutorialMissionOneNew::BrakeLessonOver() {
  if (brakeLesson != BrakeLesson::Now) return;
  brakeLesson = BrakeLesson::Over;
  SlowDown(false);
  Tell("", false);
  Highlight(Control::Brake, false);
}

void TutorialMissionOneNew::OnTutorialMilestone(int milestone) {
  if (!isInGameTutorialStarted || std::exchange(currentMilestone, milestone) == milestone) return;
  SendWaypoint(milestone);
  BrakeLessonOver();
  if (milestone == 0) {
    tutorialStages = TutorialStages::TrackSteer;
    UpdateText(ToSay("TURN"), ToSay("Press the <b>Arrows</b> to <b>Steer</b>"), true);
    Highlight(Control::Left, true);
    SlowDown(true);
  } else if (milestone == 1) {
    tutorialStages = TutorialStages::ShowMiniMap;
    UpdateText(ToSay("FOLLOW MAP"),
               ToSay(">>>> Follow the <b>map</b> to the <color=#ecb701><b>Garage!</b></color> >>>>"), true);
    ShowPicture(true);
  } else if (milestone == 2) {
    tutorialStages = TutorialStages::StopInZone;
    UpdateText(ToSay("GOAL"), ToSay("Stop inside the <color=#FFE258>Yellow Ring</color> <br>"), true);
    ShowPicture(false);
  }
}

void TutorialMissionOneNew::Reset() {
  DrivingLesson::Reset();
  UpdateText(ToSay("HEY ROOKIE!"), pressGas, false);
  ShowPicture(false);
  currentMilestone = -1;
  course = {};
  along = 0;
  lastBend = -INFINITY;
  turnsIn = false;
  if (currentCar) currentCar->ledTo.reset();
  brakeLesson = BrakeLesson::Ahead;
  patience = 0;
}
