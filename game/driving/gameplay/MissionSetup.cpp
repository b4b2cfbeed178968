// Sets up each kind of mission.
#include "game/driving/city/lanes/LaneNetwork.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameScene.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/DistanceJumpMode.h"
#include "game/driving/missions/FloorJumpMode.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/ObstacleMode.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/PickDropOBJController.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/RacingMission.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/SpeedCameraMode.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/shop/ads/GameAdManager.h"

namespace {

constexpr float clearStartRadius = 35;  // metres without traffic around the player
constexpr float nearbyDistance = 150;   // metres; passengers within this distance count as near the car

void PrepareMap(bool routeTurnsArrow, WayPointTracker* tracker) {
  if (MapController::Available()) MapController::Instance()->OnPrepareRacing(routeTurnsArrow, tracker);
}

SceneObject* GoalOf(const RacingTrack& track) { return track.goalPoint ? track.goalPoint->object : nullptr; }

// Nearest by road, not as the crow flies.
void PutNearestFirst(std::vector<std::shared_ptr<Mission>>& rides, WayPointTracker& car) {
  const vec3 here = car.transform->WorldPosition();
  float shortest = INFINITY;
  for (auto& ride : rides) {
    const float metres = LengthOf(car.GenerateDirectPathToGoal(here, ride->GetTargetPoint()));
    if (metres >= shortest) continue;
    shortest = metres;
    std::swap(ride, rides.front());
  }
}

// Turns a car towards the first corner of a route. `ontoLane` also puts it on the correct side of the street.
void FaceRoute(Transform& car, const std::vector<vec3>& corners, bool ontoLane) {
  const vec3 carPosition = car.WorldPosition();
  for (const vec3& corner : corners) {
    const vec3 toCorner(corner.x - carPosition.x, 0, corner.z - carPosition.z);
    if (glm::length(toCorner) < 0.5f) continue;
    car.SetWorldRotation(LookRotation(toCorner));
    if (const auto lane = ontoLane ? LaneNetwork::OfCity().Beside(carPosition, toCorner) : std::nullopt)
      car.SetWorldPose({lane->position.x, carPosition.y, lane->position.z}, LookRotation(lane->direction));
    return;
  }
}

}  // namespace

void GameplayManager::StartGame(VKX_CarControllerV3* spawnedPlayerCar) {
  gameTime = initialGameTime;
  numPassengersDelivered = playerFinishPosition = 0;
  for (const auto& mission : missions) mission->CleanUp();
  missions.clear();
  currentMission = nullptr;
  countdownStarted = false;
  currentCar = spawnedPlayerCar;
  if (IsTutorialShown()) {  // the tutorial is completed
    PrepareGameMode();
    SpawnTrafficAfterPlayerPositioned();
    Run(IntroCameraSequence());
  } else {
    PrepareTutorialMode();
    SpawnTrafficAfterPlayerPositioned();
    BeginTutorialMission();
  }
  if (auto* traffic = TrafficAgentUpdateManager::Instance()) traffic->SetIsgameStarted(ShouldEnableMissionTraffic());
  CanvasManager::Instance()->OnMissionStart();
}

// Only races have a guide arrow, and obstacle courses and jumps have no minimap.
void GameplayManager::ShowGuidance(MissionType type) {
  using enum MissionType;
  showMinimap = !IsOneOf(type, {Obstacle, FloorJump, DistanceJump});
  showGuideArrow = showMinimap && !IsOneOf(type, {PickUp, Taxi, Speed, FreeRoam});
  if (MapController::Available()) MapController::Instance()->ShowMinimap(showMinimap);
}

void GameplayManager::PrepareGameMode() {
  const MissionData& mission = *currentMissionData;
  if (mission.conditions.count(ConditionType::Time)) gameTime = mission.Condition(ConditionType::Time);
  if (guideArrowControl) guideArrowControl->useWrongWayEffect = false;  // until there are waypoints to follow
  const auto loadAds = [](void (GameAdManager::*load)()) {
    if (GameAdManager::Available()) (GameAdManager::Instance()->*load)();
  };
  switch (mission.mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
      PrepareMap(/*routeTurnsArrow*/ true, nullptr);
      PreparePassenger();
      loadAds(&GameAdManager::loadAvailableRewardedVideos);
      break;
    case MissionType::Race:
    case MissionType::Boss:
    case MissionType::TutorialBoss:
      PrepareRacing();
      loadAds(&GameAdManager::loadAvailableInterstitials);
      break;
    case MissionType::Speed:
      PrepareSpeedCameraMode();
      break;
    case MissionType::Obstacle:
      ParepareObstacleMode();
      loadAds(&GameAdManager::loadAvailableInterstitials);
      break;
    case MissionType::FreeRoam:
      PrepareFreeRoam();
      loadAds(&GameAdManager::loadAvailableInterstitials);
      break;
    case MissionType::FloorJump:
      PrepareFloorJumpMode();
      break;
    case MissionType::DistanceJump:
      PrepareDistanceJumpMode();
      break;
    case MissionType::Completed:  // these two only describe the state of a mission
    case MissionType::Locked:
      break;
  }
  ShowGuidance(mission.mType);
  onMissionStartSingleCall.Raise();
  onMissionStartSingleCall.Clear();
  OnMissionStart.Raise(mission.markerType);
}

// Rivals get the front of the grid, and the player starts behind them.
void GameplayManager::SetCarPositions(MissionMode& mode) {
  mode.currentTrack->PrepareNPCPositions();
  if (!currentCar) return;
  const auto [position, rotation] = mode.currentTrack->GetPlayerGridPosition();
  currentCar->teleportedThisUpdate = true;
  currentCar->transform->SetWorldPose(position, rotation);
}

// The setup that all missions on a course share. Returns null if the course doesn't exist.
RacingTrack* GameplayManager::PrepareTrack(MissionMode* mode) {
  if (!currentMissionData || !mode) return nullptr;
  if (racingMode && mode != racingMode.Get())
    racingMode->HideCurrentTrack();  // its laps and places are still those of the last race
  mode->SetTrackLevel(int(currentMissionData->Condition(ConditionType::TrackId)));
  if (!mode->currentTrack) return nullptr;
  SetCarPositions(*mode);
  currentMission = std::make_shared<RacingMission>(mode->currentTrack.Get());
  missions.push_back(currentMission);
  if (mode != racingMode.Get()) UpdateMissionObjective();  // shows the required speed or distance from the start
  return mode->currentTrack.Get();
}

WayPointTracker* GameplayManager::Tracker() const { return currentCar ? currentCar->Get<WayPointTracker>() : nullptr; }

// Leads the player along the waypoints of the course. If it has none, the map finds the route.
void GameplayManager::FollowWaypoints(const RacingTrack& track) {
  WayPointTracker* tracker = Tracker();
  const bool hasWaypoints = track.wayPointsContainer && tracker;
  if (hasWaypoints) tracker->Init(guideArrowControl.Get(), track.wayPointsContainer.Get());
  if (guideArrowControl) guideArrowControl->useWrongWayEffect = hasWaypoints;
  PrepareMap(!hasWaypoints, hasWaypoints ? tracker : nullptr);
}

void GameplayManager::PrepareRacing() {
  if (!IsTutorialShown()) return;
  RacingTrack* track = PrepareTrack(racingMode.Get());
  if (!track) return;
  if (track->wayPointsContainer && !track->carAIControllers.empty() && MapController::Available())
    MapController::Instance()->InitAIOpponentMarkers(track->carAIControllers);
  SetupWayPoints(*track);
}

void GameplayManager::SetupWayPoints(RacingTrack& track) {
  FollowWaypoints(track);
  Run([this, track = Ref<RacingTrack>(&track)]() -> Routine {
    co_await FixedStep();  // the car is on the grid by now
    if (WayPointTracker* tracker = Tracker(); tracker && track) tracker->CreatePathLineOnGround(GoalOf(*track));
  });
}

void GameplayManager::ParepareObstacleMode() {
  const RacingTrack* track = PrepareTrack(obstacleMode.Get());
  WayPointTracker* tracker = Tracker();
  if (!track || !tracker) return;
  if (track->wayPointsContainer) tracker->Init(guideArrowControl.Get(), track->wayPointsContainer.Get());
  tracker->DestroyPathLineOnGround();
}

void GameplayManager::PrepareSpeedCameraMode() {
  const RacingTrack* track = PrepareTrack(speedCameraMode.Get());
  if (!track) return;
  FollowWaypoints(*track);
  if (WayPointTracker* tracker = Tracker()) tracker->CreatePathLineOnGround(GoalOf(*track));
}

void GameplayManager::PrepareFloorJumpMode() {
  if (const RacingTrack* track = PrepareTrack(floorJumpMode.Get())) FollowWaypoints(*track);
}

void GameplayManager::PrepareDistanceJumpMode() {
  if (const RacingTrack* track = PrepareTrack(distanceJumpMode.Get())) FollowWaypoints(*track);
}

void GameplayManager::PrepareFreeRoam() {
  if (!freeRoamMode) return;
  const bool resumes = currentMissionData->IsMultiplayer && freeRoamMode->object->ActiveSelf();
  freeRoamMode->object->SetActive(true);
  freeRoamMode->Setup(resumes);
}

void GameplayManager::PreparePassenger() {
  const MissionType type = currentMissionData->mType;
  if (type == MissionType::Taxi) PrepareTaxiTour();
  if (type == MissionType::PickUp) PrepareRide();
}

// Adds waiting passengers, and leads the player to the nearest one.
void GameplayManager::PrepareTaxiTour() {
  PickDropOBJController& passengers = *PickDropOBJController::Instance();
  const int newPassengers = std::min(maxMissionsNearBy - GetMissionsNearBy(), maxMissions - int(missions.size()));
  for (int i = 0; i < newPassengers; ++i)
    if (auto ride = passengers.GetNewMission(int(MissionType::Taxi), numPassengersDelivered))
      missions.push_back(std::move(ride));
  WayPointTracker* tracker = Tracker();
  if (!tracker) return;
  PutNearestFirst(missions, *tracker);
  const auto nearest = std::dynamic_pointer_cast<PassengerMission>(CurrentRide());
  if (nearest && nearest->start) tracker->CreatePathLineOnGround(nearest->start->object);
}

void GameplayManager::PrepareRide() {
  PickDropOBJController& passengers = *PickDropOBJController::Instance();
  const auto ride = IsTutorialShown() ? passengers.GetNewMission(int(MissionType::PickUp), numPassengersDelivered)
                                      : passengers.GetNewPickupTutorialMission();
  if (!ride) return;
  currentMission = ride;
  missions.push_back(ride);
  ride->Show(true);
  if (!currentCar) return;
  FaceRoute(*currentCar->transform, ride->GetTargetCorners(currentCar->transform->WorldPosition()),
            /*ontoLane*/ numPassengersDelivered == 0);
  Transform* pickup = ride->GetPickupTransform();
  if (WayPointTracker* tracker = Tracker()) tracker->CreatePathLineOnGround(pickup ? pickup->object : nullptr);
}

int GameplayManager::GetMissionsNearBy() const {
  if (!currentCar) return 0;
  const vec3 carPosition = currentCar->transform->WorldPosition();
  return int(std::count_if(missions.begin(), missions.end(), [&](const auto& mission) {
    return mission->IsTargetCloseEnough(carPosition, nearbyDistance);
  }));
}

bool GameplayManager::ShouldEnableMissionTraffic() const {
  return currentMissionData && !currentMissionData->IsMultiplayer && GameScene::GraphicsAllowTraffic() &&
         !Remote().IsTrafficDisabled && currentMissionData->Condition(ConditionType::Traffic) > 0;
}

void GameplayManager::SpawnTrafficAfterPlayerPositioned() {
  TrafficSystem* traffic = TrafficSystem::Instance();
  auto* agents = TrafficAgentUpdateManager::Instance();
  if (!currentCar || !ShouldEnableMissionTraffic()) {
    if (traffic) traffic->ResetTrafficVehicles();
    if (agents) agents->SetIsgameStarted(false);
    return;
  }
  // The last race course stays the current one until a mission on another course starts, so later rides use it, too.
  std::vector<Ref<SceneObject>> course;
  std::optional<vec3> goal;
  const RacingTrack* track = racingMode && racingMode->object->Active() ? racingMode->currentTrack.Get() : nullptr;
  if (track) {
    if (track->wayPointsContainer) course = track->wayPointsContainer->waypoints;
    if (track->goalPoint) goal = track->goalPoint->WorldPosition();
  } else if (const WayPointTracker* tracker = Tracker(); tracker && tracker->waypointsContainer) {
    course = tracker->waypointsContainer->waypoints;
  }
  const float density = currentMissionData->Condition(ConditionType::Traffic, 1);
  if (agents) return agents->SpawnTrafficForMission(currentCar->object, course, goal, clearStartRadius, density);
  if (!traffic) return;
  traffic->ResetTrafficVehicles();
  traffic->SpawnTrafficVehicles();
  traffic->ClearTrafficNearPosition(currentCar->transform->WorldPosition(), clearStartRadius);
}

std::vector<MissionMode*> GameplayManager::Modes() const {
  std::vector<MissionMode*> modes;
  for (size_t type = 0; type < CountUpTo<MissionType::DistanceJump>(); ++type)
    if (MissionMode* mode = ModeOf(MissionType(type)); mode && !Contains(modes, mode)) modes.push_back(mode);
  return modes;
}

MissionMode* GameplayManager::CurrentMode() const {
  return currentMissionData ? ModeOf(currentMissionData->mType) : nullptr;
}

MissionMode* GameplayManager::ModeOf(MissionType type) const {
  switch (type) {
    case MissionType::Race:
    case MissionType::Boss:
    case MissionType::TutorialBoss:
      return racingMode.Get();
    case MissionType::Speed:
      return speedCameraMode.Get();
    case MissionType::Obstacle:
      return obstacleMode.Get();
    case MissionType::FloorJump:
      return floorJumpMode.Get();
    case MissionType::DistanceJump:
      return distanceJumpMode.Get();
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
      break;
  }
  return nullptr;
}

RacingTrack* GameplayManager::CurrentTrack() const {
  const MissionMode* mode = InOnlineRace() ? racingMode.Get() : CurrentMode();
  return mode ? mode->currentTrack.Get() : nullptr;
}

const Transform* FinishLine() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  const RacingTrack* track = game ? game->CurrentTrack() : nullptr;
  return track ? track->goalPoint.Get() : nullptr;
}

void GameplayManager::SetTracksParents(RacingMode* racing, SpeedCameraMode* speed, FreeRoamMode* freeRoam,
                                       ObstacleMode* obstacle, FloorJumpMode* floorJump,
                                       DistanceJumpMode* distanceJump) {
  racingMode = racing;
  speedCameraMode = speed;
  freeRoamMode = freeRoam;
  obstacleMode = obstacle;
  floorJumpMode = floorJump;
  distanceJumpMode = distanceJump;
  for (MissionMode* mode : Modes()) mode->HideAllTracks();
  if (freeRoam) freeRoam->object->SetActive(false);
}
