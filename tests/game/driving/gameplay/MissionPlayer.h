#pragma once
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "tests/game/driving/player/NewPlayer.h"

// Plays missions in the city, without rendering. The game flow starts them; tests move cars over the finish line.
struct MissionPlayer : NewPlayer {
  GameplayManager* game = nullptr;
  RacingTrack* track = nullptr;
  GoalLine* line = nullptr;
  int completed = 0, failed = 0;
  Object listener;

  void StartUp() {
    NewPlayer::StartUp();
    Scene::LoadNow("game_newroadnetwork", true);
    player->userData->playerTutorialLevel = FirstSteps::Done;
    player->GrantFreeCar({0});
    player->SetCurrentCarId(0);
    GameplayManager::OnMissionComplete.Add(&listener, [this] { ++completed; });
    GameplayManager::OnMissionFailed.Add(&listener, [this] { ++failed; });
  }

  std::shared_ptr<MissionData> Mission(int trackId, std::initializer_list<std::pair<ConditionType, float>> more = {}) {
    auto mission = std::make_shared<MissionData>();
    mission->zoneId = 0;
    mission->markerType = MissionMarkerType::Grind;  // pays without a catalogue of missions
    mission->mType = MissionType::Race;
    mission->MissionNumber = 1;
    mission->npcCarIds = {110, 112, 111};
    mission->conditions = {{ConditionType::Time, 70}, {ConditionType::TrackId, float(trackId)}};
    for (const auto& [key, value] : more) mission->conditions[key] = value;
    mission->rewards[ResourceType::Coin] = 1000;
    return mission;
  }

  // Free roaming: no track, no rivals.
  std::shared_ptr<MissionData> FreeRide() {
    auto ride = Mission(0, {{ConditionType::Time, 900}});
    ride->mType = MissionType::FreeRoam;
    ride->markerType = MissionMarkerType::FreeRoam;
    ride->npcCarIds.clear();
    return ride;
  }

  // Gives the player the first car of the mission's tier, or the one named, with the stars that the mission asks for.
  void TakeCar(const MissionData& mission, std::optional<int> named = {}) {
    const auto levelOf = [](const auto& levels, UpgradeType type) {
      const auto found = levels.find(type);
      return found == levels.end() ? 0 : found->second;
    };
    const int tier = levelOf(mission.requires_, UpgradeType::Tier);
    const int stars =
        std::max(levelOf(mission.requires_, UpgradeType::Upgrade), levelOf(mission.recommends, UpgradeType::Upgrade));
    const int first = CarDataManager::Instance()->GetPlayableCarsOfTier(tier).at(0)->Id;
    const int car = int(mission.Condition(ConditionType::PlayerCarId, float(named.value_or(first))));
    player->GrantFreeCar({car});
    player->SetCurrentCarId(car);
    while (player->GetCarLevel(car) < stars) player->UpgradeCarPart(car, player->CheapestPartName(car), true);
  }

  // Starts the mission and waits until the player may drive.
  void StartMission(const SharedMission& mission) {
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::LevelLoaded);  // leaves the garage
    game->currentMissionData = mission;
    game->ChangeState(GameState::GAME_BEGIN);
    for (int i = 0; i < 1000 && game->gameState != GameState::IN_PLAYING; ++i) app.Step();
  }
  void Begin(const SharedMission& mission) {
    game = GameplayManager::Instance();
    app.Step();
    StartMission(mission);
    track = game->racingMode->currentTrack.Get();
    line = track->goalPoint->Get<GoalLine>();
  }

  // Removes the zone walls, because a player who races behind them has opened them.
  static void OpenZones() {
    if (SceneObject* zones = FindByName("Zones")) zones->SetActive(false);
  }

  VKX_CarControllerV3* Player() { return CarManager::Instance()->currentCar.Get(); }
  VKX_CarControllerV3* Rival(size_t number) { return CarManager::Instance()->npcCars[number].Get(); }
  void PassWaypoints() {
    Player()->Get<WayPointTracker>()->SetCurrentWaypoint(track->wayPointsContainer->waypoints.size() - 1);
  }

  // Moves the car over the finish line, in the direction of the race.
  void Cross(VKX_CarControllerV3* car) {
    const quat heading = track->goalPoint->WorldRotation();
    for (float ahead = -6; ahead <= 6; ahead += 0.5f) {
      car->transform->SetWorldPose(track->goalPoint->WorldPosition() + heading * vec3(0, 0.6f, ahead), heading);
      app.Step();
    }
  }
};
