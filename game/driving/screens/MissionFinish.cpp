// What the player sees between the end of a race and its result.
#include "engine/interface/Theme.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

bool AnyRivalFinished(const RacingTrack* track) {
  return track && std::ranges::any_of(CarManager::Instance()->npcCars, [track](const auto& car) {
           return car && track->GetFinalPosition(car->object->name) > 0;
         });
}

// Removes traffic that would drive through the picture.
void ClearTrafficAround(const VKX_CarControllerV3* car) {
  constexpr float visibleRange = 90;  // metres
  TrafficAgentUpdateManager* traffic = TrafficAgentUpdateManager::Instance();
  if (traffic && car) traffic->ClearAgentsNearPosition(car->transform->WorldPosition(), visibleRange);
}

bool SkipRequested() { return Input::PointerPressed() || Input::Pressed("Return") || Input::Pressed("Pad A"); }

// If the player's car is about to cross the finish line, waits until it has.
Routine WaitForFinish(Ref<VKX_CarControllerV3> playersCar, const Transform* goal) {
  constexpr float maxWait = 2;  // seconds
  if (!playersCar || !goal) co_return;
  const vec3 finishLine = goal->WorldPosition();
  const auto metresToLine = [=] { return playersCar ? playersCar->transform->FromWorld(finishLine).z : 0; };
  const float metresPerSecond = playersCar->rigid ? glm::length(playersCar->rigid->Velocity()) : 0;
  const bool tooFar = glm::distance(playersCar->transform->WorldPosition(), finishLine) > maxWait * metresPerSecond;
  if (metresToLine() <= 0 || tooFar) co_return;
  if (DrivingHUD* hud = CanvasManager::Instance()->DrivingHUD()) ShowPart(hud->rewindButton, false);
  co_await Until([=] { return metresToLine() <= 0; }, maxWait);
}

// Nobody controls the car any more, but it follows the road until it stops. After a lost race it brakes harder, to stop
// behind the cars that won. A car in reverse is left to its handbrake, because there the brake pedal accelerates.
Routine CoastToStop(Ref<VKX_CarControllerV3> playersCar, Ref<RacingTrack> track, bool lost) {
  constexpr float stopSpeed = 5;              // km/h
  const float braking = lost ? 0.6f : 0.25f;  // fraction of the pedal
  co_await Until([=] { return !playersCar || !playersCar->canControl; });
  if (!playersCar || !track || !track->wayPointsContainer) co_return;
  PaceDriver driver(*playersCar, PaceDriver::PastFinish(*track, *playersCar), 1);
  for (; playersCar && !playersCar->canControl && playersCar->direction == 1 && playersCar->speed > stopSpeed;
       co_await NextFrame()) {
    playersCar->steerInput = driver.Drive(Time::delta).steer;
    playersCar->brakeInput = braking;
    playersCar->handbrakeInput = 0;  // while it is pulled, the brake pedal has no effect
  }
  if (playersCar && !playersCar->canControl) playersCar->steerInput = playersCar->brakeInput = 0;
}

// After a lost race, shows the player's own car in the same view as the result screen.
Routine ShowLoss(MissionEnd end) {
  constexpr float minShowTime = 0.8f;  // seconds; taps are ignored until then, since the player may still be steering
  constexpr float maxShowTime = 2.5f;  // seconds
  constexpr float textDuration = 12;   // seconds; longer than the scene, which clears the text at its end
  CarManager& cars = *CarManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  cars.StopCar(false);
  ShowPart(canvas.inGameUI, false);
  ClearTrafficAround(cars.currentCar.Get());
  if (cars.carCam) cars.carCam->Pose(true);
  std::string result = DrivingHUD::PlaceText(end.place);
  if (end.ShowsGap()) result += "  +" + Say("{0:N2} sec", end.gap);
  canvas.ShowCountDownText(result, textDuration, Theme::ColourNamed("text"), true);
  co_await RealSeconds(minShowTime);
  co_await Until(&SkipRequested, maxShowTime - minShowTime);
  canvas.ShowCountDownText("", 0, Colour{});
}

// Puts the boss right in front of the finish line, wherever it was, and lets it roll on beside the player's path.
void PlaceBossAtFinish(VKX_AICarController& boss, const Transform& goal, const Transform& winner) {
  constexpr float metresToLine = 6;
  constexpr float aside = 2.5f;  // metres to the side, away from the player
  constexpr float pivot = 0.5f;  // metres from the road up to the car's pivot
  constexpr float metresPerSecond = 13;
  const bool goalFacesBackwards = glm::dot(goal.Forward(), winner.Forward()) < 0;
  const vec3 ahead = goalFacesBackwards ? -goal.Forward() : goal.Forward();
  const float side = glm::dot(winner.WorldPosition() - goal.WorldPosition(), goal.Right()) > 0 ? -aside : aside;
  vec3 position = goal.WorldPosition() - metresToLine * ahead + side * goal.Right();
  position.y = winner.WorldPosition().y + 1;
  const Hit road = Physics::Ray(position, {0, -1, 0}, 8, Layers::Mask({"Default"}));
  if (!road) return;
  boss.SetCarToPosition(road.point + vec3(0, pivot, 0), ToEuler(LookRotation(ahead)), true);
  if (boss.rigid) boss.rigid->SetVelocity(metresPerSecond * ahead);
}

// Shows a beaten boss once more, with its last words.
Routine ShowBeatenBoss(Ref<VKX_AICarController> boss, const Transform* goal, SharedMission mission) {
  constexpr float timeScale = 0.5f;
  constexpr float crossingTime = 0.6f;  // seconds in which the player's car rolls across the line
  constexpr float minShowTime = 1;      // seconds; taps are ignored until then
  constexpr float maxShowTime = 3;      // seconds
  constexpr float textDuration = 12;    // seconds; longer than the scene, which clears the text at its end
  CarManager& cars = *CarManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  if (!boss || !goal || !cars.currentCar || !cars.carCam || !canvas.beatenBoss) co_return;
  TimeHold slowMotion;
  slowMotion.Hold(timeScale);
  cars.StopCar(false);
  ShowPart(canvas.inGameUI, false);
  co_await RealSeconds(crossingTime);
  if (!boss || !cars.currentCar) co_return;

  const Finally restoreView([] {  // also if the game is closed meanwhile
    if (CarManager* manager = CarManager::IfAvailable(); manager && manager->carCam && manager->currentCar)
      manager->carCam->SetTarget(manager->currentCar.Get());
    CanvasManager* screens = CanvasManager::IfAvailable();
    if (!screens) return;
    ShowPart(screens->beatenBoss, false);
    screens->ShowCountDownText("", 0, Colour{});
  });
  PlaceBossAtFinish(*boss, *goal, *cars.currentCar->transform);
  ClearTrafficAround(boss->carController.Get());
  cars.carCam->SetTarget(boss->carController.Get());
  cars.ChangeCamera(CameraMode::CINEMATIC, true);
  canvas.beatenBoss->Show(*mission, BossCard::LastWords(*mission));
  canvas.ShowCountDownText(Say("BEATEN!"), textDuration, Theme::ColourNamed("nextTop"));
  AudioManager::PlaySFX("Match_Applause");
  co_await RealSeconds(minShowTime);
  co_await Until(&SkipRequested, maxShowTime - minShowTime);
}

}  // namespace

// Shows everything between the finish and the result. Starts a frame later, so that the finish itself stays smooth.
Routine GameplayManager::DeferExpensiveOperations(MissionEnd end, LevelComplete report) {
  const bool lost = end.reason == GameEndReason::OpponentWon;
  // The player may still be driving, and needs the usual view for that.
  if (lost && end.isTutorial) CarManager::Instance()->ChangeCamera(CameraMode::TPS, true);
  co_await NextFrame();
  CanvasManager::Instance()->ShowCountDownText("", 0, Colour{});  // clears the letter of the floor reached by a jump
  Run(CoastToStop(currentCar, Ref<RacingTrack>(CurrentTrack()), lost));
  SendLevelCompleteEvent(report);
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool firstDrive = player.PlayerTutorialLevel() == FirstSteps::FirstFare && player.CurrentCarId() == -1;
  if (end.Won() && firstDrive) {                         // there is no result screen: the garage opens
    constexpr float cheerTime = 2.6f, textDuration = 7;  // seconds
    CarManager::Instance()->StopCar(false);
    ClearTrafficAround(currentCar.Get());
    CarManager::Instance()->ChangeCamera(CameraMode::CINEMATIC, true);
    ShowPart(CanvasManager::Instance()->inGameUI, false);
    CanvasManager::Instance()->ShowCountDownText(Say("GOAL"), textDuration, Theme::ColourNamed("nextTop"));
    AudioManager::PlaySFX("Match_Applause");
    co_await Seconds(cheerTime);
  }
  const RacingTrack* track = CurrentTrack();
  if (lost && AnyRivalFinished(track)) {
    co_await WaitForFinish(currentCar, track->goalPoint.Get());
    co_await ShowLoss(end);
  }
  VKX_AICarController* beatenBoss = end.Won() && track ? track->Boss() : nullptr;
  if (beatenBoss) co_await ShowBeatenBoss(beatenBoss, track->goalPoint.Get(), end.mission);
  if (end.Won())
    CanvasManager::Instance()->ShowMissionSuccess(end);
  else
    CanvasManager::Instance()->ShowMissionFail(end);
}
