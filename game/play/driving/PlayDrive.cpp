// Steps for play scripts in the driving game:
//   new player [4]              starts with the tutorial, or after this many of its steps; only as the first step
//   story 2 [1]                 counts all story missions before this one as won, in zone 0 or the given one
//   mission "Dry Feet"          starts this mission from the map, with the first car of its tier, whatever has been won
//   road                        fails if the street can't be seen
//   light night                 sets the lighting of the city, until something changes it
//   quality 0                   draws for a weak device; 1 and 2 are the other choices of the settings
//   drive 90s                   follows the course, or picks up passengers and drops them off, like a decent driver.
//                               Uses the keyboard. Ends with the mission, or after this time, 60 s by default.
//   drive stop 90s              the same, but also ends when a passenger gets in or out
//   drive pad 90s               the same, with the stick and triggers of a gamepad; also "drive pad stop"
//   near 40m                    moves the car to this distance before its current goal, as if it had driven there
//   at 85 520 0                 moves it to the street at this position in the city (x, z), with this heading
//                               (0 = north, 90 = east)
#include "engine/draw/View.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/gameplay/MissionDriver.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// Presses the driving keys of the keyboard. `turn` is how far the steering still has to move.
void HoldKeys(float turn, bool gas, bool brake) {
  constexpr float tolerance = 0.05f;  // fraction of full steering
  Input::SetKey("Left", turn < -tolerance);
  Input::SetKey("Right", turn > tolerance);
  Input::SetKey("W", gas);
  Input::SetKey("S", brake);
}

void HoldPad(float steer, bool gas, bool brake) {
  Input::SetAxis("Horizontal", steer);
  Input::SetKey("Pad RT", gas);
  Input::SetKey("Pad LT", brake);
}

void PlaceCar(VKX_CarControllerV3& car, vec3 onRoad, quat heading) {
  constexpr float pivot = 0.5f;  // metres above the road
  car.teleportedThisUpdate = true;
  car.transform->SetWorldPose(onRoad + vec3(0, pivot, 0), heading);
}

// Throws for unknown words: a misspelt "stop" would make the car drive on to the end.
void CheckDriveWords(const PlayStep& step) {
  const size_t end = step.words.size() - step.Seconds().has_value();  // without the time
  for (size_t i = 1; i < end; ++i)
    if (step.words[i] != "pad" && step.words[i] != "stop") throw std::runtime_error("nobody drives " + step.words[i]);
}

const PlayVerb driveVerb("drive", [](PlayStep& step) {
  constexpr float cityPace = 0.85f, racePace = 1;  // fractions of the speed that the tyres allow
  static MissionDriver driver(cityPace, racePace);
  if (step.frame == 0) {
    CheckDriveWords(step);
    driver = MissionDriver(cityPace, racePace);
    if (!step.WaitFor(driver.FindRoute())) return false;
    step.frame = 1;
    step.spent = 0;
  }
  const auto hasWord = [&](const char* word) { return std::ranges::count(step.words, word) > 0; };
  const bool hasRoute = driver.FindRoute(), byPad = hasWord("pad");
  const auto hold = byPad ? HoldPad : HoldKeys;
  const bool over = !hasRoute || (driver.MustWait() && hasWord("stop")) || step.spent >= step.Seconds().value_or(60);
  if (over || driver.MustWait()) {
    hold(0, /*gas*/ false, /*brake*/ false);
    return over;
  }
  const PaceDriver::Pedals pedals = driver.Drive(Time::delta);
  const float steer = byPad ? pedals.steer : pedals.steer - driver.Car()->steerInput;
  hold(steer, pedals.gas > 0, pedals.brake > 0.5f);
  return false;
});

const PlayVerb nearVerb("near", [](PlayStep& step) {
  GameplayManager* game = GameplayManager::IfAvailable();
  VKX_CarControllerV3* car = game ? game->GetCurrentCar() : nullptr;
  if (!step.WaitFor(car && game->gameState == GameState::IN_PLAYING)) return false;
  const float metres = std::stof(step.Argument(1));
  auto& tracker = *car->Get<WayPointTracker>();
  Spline way;
  float metresAlong = 0;  // where the car is put
  if (const auto ride = game->CurrentRide()) {
    way = Spline(tracker.GenerateDirectPathToGoal(car->transform->WorldPosition(), ride->GetTargetPoint()));
    metresAlong = way.Length() - metres;
  } else {
    const RacingTrack* track = game->CurrentTrack();
    if (!track || !track->goalPoint) throw std::runtime_error("there is no goal");
    way = PaceDriver::Course(*track, *car).line;
    metresAlong = way.Nearest(track->goalPoint->WorldPosition()) - metres;
    int next = tracker.currentWaypoint();  // the first ahead of the new position
    const auto passed = [&](int waypoint) {
      return way.Nearest(tracker.waypointsContainer->waypoints[waypoint]->transform->WorldPosition()) < metresAlong;
    };
    while (next < tracker.MaxWayPoints() - 1 && passed(next)) ++next;
    if (tracker.MaxWayPoints() > 0) tracker.ResumeFrom(next);
  }
  const vec3 ahead = way.Direction(metresAlong);
  PlaceCar(*car, way.At(metresAlong), LookRotation(vec3(ahead.x, 0, ahead.z)));
  return true;
});

const PlayVerb atVerb("at", [](PlayStep& step) {
  VKX_CarControllerV3* car = GameplayManager::PlayersCar();
  if (!step.WaitFor(car && GameplayManager::IsIn(GameState::IN_PLAYING))) return false;
  constexpr float aboveHills = 130, belowStreets = 80;  // metres above sea level
  const vec3 above(std::stof(step.Argument(1)), aboveHills, std::stof(step.Argument(2)));
  Hit hits[16];
  Hit* end = hits + Physics::RayAll(above, {0, -1, 0}, aboveHills - belowStreets, hits);
  const Hit* street = std::find_if(hits, end, [](const Hit& hit) { return hit.collider->object->tag == "Road"; });
  if (street == end) throw std::runtime_error("there is no street");
  PlaceCar(*car, street->point, FromEuler({0, std::stof(step.Argument(3)), 0}));
  return true;
});

const PlayVerb newVerb("new", [](PlayStep& step) {
  GameplayManager::playFirstSteps = true;
  if (step.words.size() < 3) return true;
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player && player->userData, 30)) return false;
  player->userData->playerTutorialLevel = std::stoi(step.words[2]);
  if (!player->OwnsAnyCar()) player->GrantFreeCar({0});  // the first car
  return true;
});

const PlayVerb storyVerb("story", [](PlayStep& step) {
  const int wanted = std::stoi(step.Argument(1)), kind = int(MissionMarkerType::Story);
  const int zone = step.words.size() > 2 ? std::stoi(step.words[2]) : 0;
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player && player->userData)) return false;
  player->userData->gameProgress.Change([&](GameProgressData& progress) {
    // A zone opens when all bosses of the one before are beaten.
    for (int before = 0; before < zone; ++before) {
      const int bosses = MissionDataManager::Instance()->GetMaxMissionCount(before, MissionMarkerType::Boss);
      for (int i = 0; i < bosses; ++i) progress.MissionComplete(before, int(MissionMarkerType::Boss));
    }
    while (progress.GetMissionProgress(zone, kind) < wanted - 1) progress.MissionComplete(zone, kind);
  });
  return true;
});

SharedMission MissionNamed(const std::string& title) {
  for (const ZoneMissions& zone : MissionDataManager::Instance()->missionData)
    for (const auto& [marker, group] : zone)
      for (const SharedMission& mission : group.missions)
        if (mission->titleText == title) return mission;
  throw std::runtime_error("there is no mission " + title);
}

const PlayVerb missionVerb("mission", [](PlayStep& step) {
  constexpr float timeout = 60;  // seconds
  const LevelManager* levels = LevelManager::IfAvailable();
  const bool canStart = step.frame > 0 || (levels && (levels->isGarageLoaded || levels->LevelReady()));
  if (!step.WaitFor(canStart, timeout)) return false;
  const SharedMission mission = MissionNamed(WithoutQuote(step.Argument(1)));
  GameplayManager& game = *GameplayManager::Instance();
  // The city is loaded while the map is open. A current mission is ended first, or its lighting would stay.
  if (step.frame == 0 && game.gameState != GameState::IN_MISSION_SCREEN) {
    if (IsOneOf(game.gameState, {GameState::PRE_LOADING, GameState::IN_GARAGE}))
      game.ChangeState(GameState::IN_MISSION_SCREEN);
    else
      game.ChangeState(GameState::GAME_END, GameStateData::ToMap());
  }
  step.frame = 1;
  if (!step.WaitFor(levels->LevelReady(), timeout)) return false;
  PlayerInfo& player = *PlayerInfo::Instance();
  const int tier = LookupOr(mission->requires_, UpgradeType::Tier, 0);
  const auto cars = CarDataManager::Instance()->GetPlayableCarsOfTier(tier);
  player.userData->currentZoneId = mission->zoneId;
  player.GrantFreeCar({cars.front()->Id});
  player.SetCurrentCarId(cars.front()->Id);
  player.PlayMission(mission, MissionPlayableReason::Playable);
  game.ChangeState(GameState::GAME_LOADING);
  return true;
});

const PlayVerb roadVerb("road", [](PlayStep& step) { return step.WaitFor(Find<VKX_Camera>() && View::AwaitWorld()); });

const PlayVerb lightVerb("light", [](PlayStep& step) {
  View::SetEnvironment(step.Argument(1));
  return true;
});

const PlayVerb qualityVerb("quality", [](PlayStep& step) {
  View::SetQuality(std::stoi(step.Argument(1)));
  return true;
});

}  // namespace
