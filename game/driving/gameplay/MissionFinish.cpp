// What is seen once a race is over, before its result.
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
#include "game/driving/screens/BossCard.h"        // up: says the last words of who is beaten
#include "game/driving/screens/CanvasManager.h"   // up: opens windows
#include "game/driving/screens/hud/DrivingHUD.h"  // up: tells places as the race does
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

// None has when the race ended otherwise.
bool SomebodyFinished(const RacingTrack* track) {
  return track && std::ranges::any_of(CarManager::Instance()->npcCars, [track](const auto& car) {
           return car && track->GetFinalPosition(car->object->name) > 0;
         });
}

// Or a taxi drives through it.
void ClearPictureOf(const VKX_CarControllerV3* car) {
  constexpr float seen = 90;  // metres
  TrafficAgentUpdateManager* traffic = TrafficAgentUpdateManager::Instance();
  if (traffic && car) traffic->ClearAgentsNearPosition(car->transform->WorldPosition(), seen);
}

bool WantsToGoOn() { return Input::PointerPressed() || Input::Pressed("Return") || Input::Pressed("Pad A"); }

// Who has the line right before him drives over it first.
Routine ReachLine(Ref<VKX_CarControllerV3> own, const Transform* goal) {
  constexpr float near = 2;  // seconds
  if (!own || !goal) co_return;
  const vec3 line = goal->WorldPosition();
  const auto before = [=] { return own ? own->transform->FromWorld(line).z : 0; };
  const float pace = own->rigid ? glm::length(own->rigid->Velocity()) : 0;
  if (before() <= 0 || glm::distance(own->transform->WorldPosition(), line) > near * pace) co_return;
  if (DrivingHUD* hud = CanvasManager::Instance()->DrivingHUD()) ShowPart(hud->rewindButton, false);
  co_await Until([=] { return before() <= 0; }, near);
}

// Nobody drives any more, but the car still follows the road until it stands, in a lost race before those who have won.
// One that backs out is held by its handbrake: in reverse the brake would be the gas.
Routine RollOut(Ref<VKX_CarControllerV3> own, Ref<RacingTrack> track, bool lost) {
  constexpr float stands = 5;                // km/h
  const float brakes = lost ? 0.6f : 0.25f;  // of the pedal
  co_await Until([=] { return !own || !own->canControl; });
  if (!own || !track || !track->wayPointsContainer) co_return;
  PaceDriver driver(*own, PaceDriver::Onwards(*track, *own), 1);
  for (; own && !own->canControl && own->direction == 1 && own->speed > stands; co_await NextFrame()) {
    own->steerInput = driver.Drive(Time::delta).steer;
    own->brakeInput = brakes;
    own->handbrakeInput = 0;  // with it the pedal would do nothing
  }
  if (own && !own->canControl) own->steerInput = own->brakeInput = 0;
}

// A lost race ends with the player's own car, as his result will show it.
Routine SeeLoss(MissionEnd end) {
  constexpr float seen = 0.8f, longest = 2.5f, fades = 12;  // seconds: he may still be tapping to steer
  CarManager& cars = *CarManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  cars.StopCar(false);
  ShowPart(canvas.inGameUI, false);
  ClearPictureOf(cars.currentCar.Get());
  if (cars.carCam) cars.carCam->Pose(true);
  std::string result = DrivingHUD::PlaceText(end.place);
  if (end.TellsGap()) result += "  +" + Say("{0:N2} sec", end.gap);
  canvas.ShowCountDownText(result, fades, Theme::ColourNamed("text"), true);
  co_await RealSeconds(seen);
  co_await Until(&WantsToGoOn, longest - seen);
  canvas.ShowCountDownText("", 0, Colour{});
}

// Wherever he still was: he rolls out before the line, beside the way that the player has taken.
void RollToLine(VKX_AICarController& boss, const Transform& goal, const Transform& winner) {
  constexpr float before = 6, aside = 2.5f, pivot = 0.5f;  // metres
  constexpr float pace = 13;                               // m/s
  const float sense = glm::dot(goal.Forward(), winner.Forward()) < 0 ? -1.f : 1.f;
  const vec3 ahead = sense * goal.Forward();
  const float side = glm::dot(winner.WorldPosition() - goal.WorldPosition(), goal.Right()) > 0 ? -aside : aside;
  vec3 place = goal.WorldPosition() - before * ahead + side * goal.Right();
  place.y = winner.WorldPosition().y + 1;
  const Hit road = Physics::Ray(place, {0, -1, 0}, 8, Layers::Mask({"Default"}));
  if (!road) return;
  boss.SetCarToPosition(road.point + vec3(0, pivot, 0), ToEuler(LookRotation(ahead)), true);
  if (boss.rigid) boss.rigid->SetVelocity(pace * ahead);
}

// A boss who is beaten is seen once more, and has the last word.
Routine SeeFall(Ref<VKX_AICarController> boss, const Transform* goal, SharedMission mission) {
  constexpr float slow = 0.5f;                                        // share of the clock's usual speed
  constexpr float crosses = 0.6f, seen = 1, longest = 3, fades = 12;  // seconds
  CarManager& cars = *CarManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  if (!boss || !goal || !cars.currentCar || !cars.carCam || !canvas.beatenBoss) co_return;
  TimeHold slowMotion;
  slowMotion.Hold(slow);
  cars.StopCar(false);
  ShowPart(canvas.inGameUI, false);
  co_await RealSeconds(crosses);
  if (!boss || !cars.currentCar) co_return;

  const Finally over([] {  // also when the game is closed meanwhile
    if (CarManager* left = CarManager::IfAvailable(); left && left->carCam && left->currentCar)
      left->carCam->SetTarget(left->currentCar.Get());
    CanvasManager* screens = CanvasManager::IfAvailable();
    if (!screens) return;
    ShowPart(screens->beatenBoss, false);
    screens->ShowCountDownText("", 0, Colour{});
  });
  RollToLine(*boss, *goal, *cars.currentCar->transform);
  ClearPictureOf(boss->carController.Get());
  cars.carCam->SetTarget(boss->carController.Get());
  cars.ChangeCamera(CameraMode::CINEMATIC, true);
  canvas.beatenBoss->Show(*mission, BossCard::LastWords(*mission));
  canvas.ShowCountDownText(Say("BEATEN!"), fades, Theme::ColourNamed("nextTop"));
  AudioManager::PlaySFX("Match_Applause");
  co_await RealSeconds(seen);
  co_await Until(&WantsToGoOn, longest - seen);
}

}  // namespace

// A frame later, so that the finish itself stays smooth.
Routine GameplayManager::DeferExpensiveOperations(MissionEnd end, LevelComplete report) {
  const bool lost = end.reason == GameEndReason::OpponentWon;
  if (lost && end.isTutorial) CarManager::Instance()->ChangeCamera(CameraMode::TPS, true);  // he may still be driving
  co_await NextFrame();
  Run(RollOut(currentCar, Ref<RacingTrack>(CurrentTrack()), lost));
  SendLevelCompleteEvent(report);
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool firstDrive = player.PlayerTutorialLevel() == FirstSteps::FirstFare && player.CurrentCarId() == -1;
  if (end.Won() && firstDrive) {                // it has no result: the garage opens
    constexpr float cheered = 2.6f, fades = 7;  // seconds
    CarManager::Instance()->StopCar(false);
    ClearPictureOf(currentCar.Get());
    CarManager::Instance()->ChangeCamera(CameraMode::CINEMATIC, true);
    ShowPart(CanvasManager::Instance()->inGameUI, false);
    CanvasManager::Instance()->ShowCountDownText(Say("GOAL"), fades, Theme::ColourNamed("nextTop"));
    co_await Seconds(cheered);
  }
  const RacingTrack* track = CurrentTrack();
  if (lost && SomebodyFinished(track)) {
    co_await ReachLine(currentCar, track->goalPoint.Get());
    co_await SeeLoss(end);
  }
  if (VKX_AICarController* boss = end.Won() && track ? track->Boss() : nullptr)
    co_await SeeFall(boss, track->goalPoint.Get(), end.mission);
  end.Won() ? CanvasManager::Instance()->ShowMissionSuccess(end) : CanvasManager::Instance()->ShowMissionFail(end);
}
