// The camera flights at the start of a mission, and the countdown.
#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/interface/Theme.h"
#include "engine/motion/Animator.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/FadeCamera.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/DistanceJumpMode.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/ObstacleMode.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/screens/CanvasManager.h"     // up: opens windows
#include "game/driving/tutorial/TutorialManager.h"  // up: tells the guide of the first steps
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr int countdownAfterFlight = 5;  // seconds
constexpr int trackWithoutFlight = 55;   // id of a track; at present there is no such track
// Seconds until the driving camera returns
constexpr float introDuration = TrackData::flightTime;
// Seconds for which a flight is shown. After that, from the countdown's "2" on, the camera is behind the player's car.
constexpr float shownFlight = 1;

}  // namespace

void GameplayManager::StartCountdown(int seconds) {
  Run(CountDown(seconds));
  if (RacingTrack* track = CurrentTrack()) track->StartCountDown(seconds);
}

Routine GameplayManager::CountDown(int time) {
  if (countdownStarted) co_return;
  countdownStarted = true;
  CanvasManager& canvas = *CanvasManager::Instance();
  SetActiveGuideArrow(false);
  if (currentCar) currentCar->SetCanControl(false);
  for (; time > 0; --time) {
    canvas.ShowCountDownText(std::to_string(time), 1, Theme::ColourNamed("red"));
    co_await Seconds(1);
    // After a rewind the rivals continue while the player waits, and one of them may have won.
    const bool lostLiveRace = currentCar && currentCar->liveRaceStatus == LiveRaceStatus::Lost;
    if (IsJudged() || lostLiveRace) {
      if (lostLiveRace) gameState = GameState::IN_PLAYING;  // free roaming goes on, and RewindGame() has paused it
      countdownStarted = false;
      co_return;
    }
  }
  const MissionData* mission = currentMissionData.get();
  if (mission && (mission->IsMultiplayer || mission->markerType == MissionMarkerType::FreeRoam)) showGuideArrow = false;
  if (currentCar) currentCar->SetCanControl(true);
  canvas.ShowCountDownText(Say("Let's Go"), 2, Theme::ColourNamed("nextTop"));
  gameState = GameState::IN_PLAYING;
  if (currentMission)
    currentMission->Show(true);  // while a passenger is on board, the others stay hidden
  else
    ShowAllMissions(true);
  SetActiveGuideArrow(showGuideArrow);
  if (InOnlineRace() && guideArrowControl) guideArrowControl->SetActive(true);  // there is no line on the road
  if (!IsTutorialShown() && tutorialManager) tutorialManager->StartInGameTutorial(currentCar.Get());
  countdownStarted = false;
}

// After the city has been entered, its lighting takes a few frames. The countdown waits for that behind a black screen.
Routine GameplayManager::IntroCameraSequence() {
  if (introFade) introFade->blackScreen = true;
  co_await NextFrame();
  if (currentCar) currentCar->canControl = false;
  constexpr float longestWait = 3;  // seconds
  // In a live race the opponent wouldn't wait.
  if (!InOnlineRace() && !View::AwaitWorld()) co_await Until(&View::AwaitWorld, longestWait);
  if (introFade) introFade->Reset();
  const MissionType type = currentMissionData ? currentMissionData->mType : MissionType::FreeRoam;
  const bool hasFlight =
      type == MissionType::Race || (type == MissionType::Obstacle &&
                                    int(currentMissionData->Condition(ConditionType::TrackId)) != trackWithoutFlight);
  // No scene has an introCam at present, so `cameraTest` has no effect.
  if (introCam && Remote().cameraTest == 1 && hasFlight)
    Run(ManualIntroCam());
  else if (SceneObject* camera = GetTrackIntroCam())
    Run(TrackIntroCam(camera));
  else
    Run(NormalIntroCam());
}

// Only some missions start with a flight. Races do so only against a boss, since there are so many of them.
SceneObject* GameplayManager::GetTrackIntroCam() const {
  const MissionMode* mode = CurrentMode();
  const bool boss = currentMissionData && IsBoss(currentMissionData->markerType);
  const bool hasFlight =
      mode && ((mode == racingMode.Get() && boss) || mode == obstacleMode.Get() || mode == distanceJumpMode.Get());
  return hasFlight && mode->currentTrack ? mode->currentTrack->IntroCam.Get() : nullptr;
}

// Returns to the driving camera, unless the player has another car by now.
Routine GameplayManager::BackToDrivingView(Ref<VKX_CarControllerV3> car) {
  if (car && car == currentCar) CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
  co_await EndOfFrame();
}

Routine GameplayManager::NormalIntroCam() {
  if (introFade) introFade->blackScreen = false;
  const Ref<VKX_CarControllerV3> car = currentCar;
  if (!car) co_return;
  CarManager::Instance()->ChangeCamera(CameraMode::WHEEL, true);
  const auto* wheelCamera = car->object->GetInChildren<VKX_WheelCamera>(Inactive::Include);
  if (Animator* clips = wheelCamera ? wheelCamera->Get<Animator>() : nullptr) {
    clips->SetTrigger("StartTrigger");
    // Lets the animator choose between several openings. At present there is only one.
    clips->SetNumber("Start", float(Random::Range(0, 5)));
  }
  StartCountdown();
  // A late ad may stop the game clock here, and the opponent could win in the meantime.
  if (InOnlineRace())
    co_await RealSeconds(introDuration);
  else
    co_await Seconds(introDuration);
  co_await BackToDrivingView(car);
  // A player who was matched during the city's intro isn't on the grid yet.
  if (car && car->liveRaceStatus == LiveRaceStatus::Matched && InOnlineRace())
    car->liveRaceStatus = LiveRaceStatus::InRace;
}

Routine GameplayManager::TrackIntroCam(Ref<SceneObject> trackIntroCam) {
  if (introFade) introFade->blackScreen = false;
  trackIntroCam->SetActive(true);
  const Ref<VKX_Camera> driving = CarManager::Instance()->carCam;
  const auto showDrivingView = [driving](bool shown) {
    if (driving) driving->isRendering = shown;
  };
  const Finally restoreCameras([&] {
    showDrivingView(true);
    if (trackIntroCam) trackIntroCam->SetActive(false);
  });
  showDrivingView(false);
  if (currentMissionData && IsBoss(currentMissionData->markerType))
    CanvasManager::Instance()->IntroduceBoss(*currentMissionData);
  const Animator* clip = trackIntroCam->GetInChildren<Animator>();
  const Ref<VKX_CarControllerV3> car = currentCar;
  StartCountdown(clip ? int(clip->Length()) : countDownTime);
  co_await Seconds(shownFlight);
  showDrivingView(true);
  co_await NextFrame();  // otherwise this frame would be empty: the driving camera is only enabled in its next update
  // Names and lights turn to the intro camera as long as it is active.
  if (trackIntroCam) trackIntroCam->SetActive(false);
  co_await Seconds(introDuration - shownFlight);
  co_await BackToDrivingView(car);
}

// Flies from the finish line back to the car, above the houses. Only runs if the scene has an introCam, which none has
// at present: the flights that players see come from Course::Flight() in tools/city.
Routine GameplayManager::ManualIntroCam() {
  const MissionMode* mode = CurrentMode();
  const Transform* goal = mode ? mode->goalPoint() : nullptr;
  if (!currentCar) co_return;
  Transform& eye = *introCam->transform;
  const Finally restoreCameras([this] {
    if (introCam) introCam->object->SetActive(false);
  });
  introCam->object->SetActive(true);
  vec3 origin = goal ? goal->WorldPosition() : vec3(0), target = currentCar->transform->WorldPosition();
  vec3 heightOffset(0, 5, 0);
  if (introFade) introFade->FadeCurve = Curve({{0, 1, {}, {}}, {0.7f, 0, {}, {}}});
  const auto lookAt = [&](vec3 point) {
    const vec3 direction = point - eye.WorldPosition();
    if (glm::length(direction) > 0.01f) eye.SetWorldRotation(LookRotation(direction));
  };
  eye.SetWorldPose(origin + heightOffset, eye.WorldRotation());
  lookAt(origin);
  constexpr float farthestInFlight = 450;  // view distance during the flight, in metres
  constexpr float farthestLanded = 300;    // view distance after it, in metres
  introCam->farthest = farthestInFlight;
  co_await Seconds(1);

  constexpr float flightTime = 5;      // seconds
  constexpr float landingTime = 2;     // seconds
  constexpr float revealAt = 0.025f;   // fraction of the flight after which the black screen disappears
  constexpr float descendFrom = 0.6f;  // fraction of the flight after which the camera descends
  for (float elapsed = 0.1f; elapsed < flightTime; elapsed += Time::delta) {
    const float t = elapsed / flightTime;
    if (t < revealAt && introFade) {
      introFade->blackScreen = false;
      introFade->Reset();
    }
    lookAt(origin);
    const vec3 pathPoint = glm::mix(origin, target, Clamp01(t));
    const float climb = 30 * Time::delta;  // 30 m/s
    if (t <= descendFrom) {
      eye.SetWorldPose(pathPoint + heightOffset, eye.WorldRotation());
      heightOffset.y += climb;
    } else if (gameCam && eye.WorldPosition().y >= gameCam->transform->WorldPosition().y + 5) {
      eye.SetWorldPose(pathPoint + heightOffset, eye.WorldRotation());
      heightOffset.y -= climb;
    }
    co_await NextFrame();
  }
  origin = target + heightOffset;
  StartCountdown(countdownAfterFlight);
  for (float elapsed = 0; elapsed < landingTime && gameCam; elapsed += Time::delta) {
    const float t = Clamp01(elapsed / landingTime);
    const Transform& driving = *gameCam->transform;
    eye.SetWorldPose(glm::mix(origin, driving.WorldPosition(), t),
                     glm::slerp(eye.WorldRotation(), driving.WorldRotation(), t));
    introCam->farthest = glm::mix(introCam->farthest, farthestLanded, t);
    co_await NextFrame();
  }
  co_await EndOfFrame();
  CarManager::Instance()->ChangeCamera(CameraMode::TPS, false);
}

// Starts the mission at the first throttle input. The race against the boss is already running by then.
void GameplayManager::OnGetGasInput() {
  if (gameState == GameState::IN_PLAYING) return;
  if (currentCar) currentCar->canControl = true;
  Run(CountDown(0));
  if (currentMissionData && currentMissionData->mType == MissionType::Race && racingMode) racingMode->StartCountDown(0);
}
