// Steps for scripts that play the game:
//   new player [4]              begins with the first steps, or behind so many; as the first step of the script
//   story 2                     every story of the first zone before this one counts as won
//   light night                 the city by that light, until something changes it
//   quality 0                   draws for a weak device; 1 and 2 are the other choices of the settings
//   drive 90s                   follows the course, or fetches and brings passengers, as a decent driver does, with the
//                               keys of a keyboard, until the mission is over or that time has passed
//   drive stop 90s              until somebody gets in or out
//   near 40m                    puts the car so far before the place where it has to go now, as if it had come there
#include "engine/draw/View.h"
#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/city/guidance/WayPointTracker.h"
#include "game/city/map/MapController.h"
#include "game/gameplay/GameplayManager.h"
#include "game/gameplay/PaceDriver.h"
#include "game/missions/Mission.h"
#include "game/missions/RacingMode.h"
#include "game/missions/track/RacingTrack.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// Drives with the keys of a keyboard to where the player has to go now.
class KeyDriver {
 public:
  // False when there is nothing to drive, or no longer.
  bool FindWay() {
    GameplayManager* game = GameplayManager::IfAvailable();
    if (!game || game->gameState != GameState::IN_PLAYING) return false;
    car = game->GetCurrentCar();
    if (!car) return false;
    std::optional<vec3> wanted;
    if (const auto ride = game->RideAhead())
      wanted = ride->GetTargetPoint();
    else if (const MapController* map = MapController::IfAvailable())
      wanted = map->CustomGpsGoal();
    if (wanted) {  // rides lead elsewhere with each step, and may begin with a wrong turn
      if (driver && goal == wanted && !driver->Astray()) return true;
      goal = wanted;
      const vec3 here = car->transform->WorldPosition();
      driver.emplace(*car, PaceDriver::Way{Spline(car->Get<WayPointTracker>()->GenerateDirectPathToGoal(here, *goal))},
                     pace);
      return true;
    }
    const RacingTrack* track = game->CurrentTrack();
    if (car->liveRaceStatus == LiveRaceStatus::InRace && game->racingMode) track = game->racingMode->currentTrack.Get();
    if (!track || !track->wayPointsContainer) return false;
    if (!driver || std::exchange(goal, {})) driver.emplace(*car, PaceDriver::Course(*track, *car), pace);
    return true;
  }

  bool Held() const { return car && !car->canControl; }

  void Drive(float seconds) {
    const PaceDriver::Pedals wish = driver->Drive(seconds);
    const float turn = wish.steer - car->steerInput;
    Hold(turn<-tolerance, turn> tolerance, wish.gas > 0, wish.brake > 0.5f);
  }

  void LetGo() { Hold(false, false, false, false); }

 private:
  static constexpr float pace = 0.85f;       // of what the tyres allow
  static constexpr float tolerance = 0.05f;  // of the steering

  static void Hold(bool left, bool right, bool gas, bool brake) {
    Input::SetKey("Left", left);
    Input::SetKey("Right", right);
    Input::SetKey("W", gas);
    Input::SetKey("S", brake);
  }

  Ref<VKX_CarControllerV3> car;
  std::optional<vec3> goal;  // of a ride
  std::optional<PaceDriver> driver;
};

const PlayVerb driveVerb("drive", [](PlayStep& step) {
  static KeyDriver driver;
  if (step.frame == 0) {
    driver = {};
    if (!step.OrGiveUp(driver.FindWay())) return false;
    step.frame = 1;
    step.spent = 0;
  }
  const bool driving = driver.FindWay(), oneLeg = step.words.size() > 1 && step.words[1] == "stop";
  const bool over = !driving || (driver.Held() && oneLeg) || step.spent >= step.Seconds().value_or(60);
  if (over || driver.Held())
    driver.LetGo();
  else
    driver.Drive(1 / 60.f);
  return over;
});

const PlayVerb nearVerb("near", [](PlayStep& step) {
  GameplayManager* game = GameplayManager::IfAvailable();
  VKX_CarControllerV3* car = game ? game->GetCurrentCar() : nullptr;
  if (!step.OrGiveUp(car && game->gameState == GameState::IN_PLAYING)) return false;
  const float metres = std::stof(step.Need(1)), aboveRoad = 0.5f;
  auto& tracker = *car->Get<WayPointTracker>();
  vec3 place, ahead;
  if (const auto ride = game->RideAhead()) {
    const Spline way(tracker.GenerateDirectPathToGoal(car->transform->WorldPosition(), ride->GetTargetPoint()));
    place = way.At(way.Length() - metres);
    ahead = way.Direction(way.Length() - metres);
  } else {
    const RacingTrack* track = game->CurrentTrack();
    if (!track || !track->goalPoint) throw std::runtime_error("there is no goal");
    place = track->goalPoint->ToWorld({0, 0, -metres});
    ahead = track->goalPoint->Forward();
    if (tracker.MaxWayPoints() > 0) tracker.SetCurrentWaypoint(tracker.MaxWayPoints() - 1);
  }
  car->teleportedThisUpdate = true;
  car->transform->SetWorldPose(place + vec3(0, aboveRoad, 0), LookRotation(vec3(ahead.x, 0, ahead.z)));
  return true;
});

const PlayVerb newVerb("new", [](PlayStep& step) {
  GameplayManager::playFirstSteps = true;
  if (step.words.size() < 3) return true;
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData, 30)) return false;
  player->userData->playerTutorialLevel = std::stoi(step.words[2]);
  if (!player->OwnsAnyCar()) player->GrantFreeCar({0});
  return true;
});

const PlayVerb storyVerb("story", [](PlayStep& step) {
  const int wanted = std::stoi(step.Need(1)), kind = int(MissionMarkerType::Story);
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  player->userData->gameProgress.Change([&](GameProgressData& progress) {
    while (progress.GetMissionProgress(0, kind) < wanted - 1) progress.MissionComplete(0, kind);
  });
  return true;
});

const PlayVerb lightVerb("light", [](PlayStep& step) {
  View::SetEnvironment(step.Need(1));
  return true;
});

const PlayVerb qualityVerb("quality", [](PlayStep& step) {
  View::SetQuality(std::stoi(step.Need(1)));
  return true;
});

}  // namespace
