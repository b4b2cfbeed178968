// Live races: the new car after a lost connection, the start, the finish, and the return to free roaming.
#include "engine/physics/RigidBody.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/CheckpointSystem.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/driving/vehicles/kit/VKX_SceneManager.h"
#include "game/shared/core/RemoteValues.h"
#include "services/rooms/NetView.h"

namespace {

constexpr float spawnTimeout = 2, physicsDelay = 0.5f;  // seconds
constexpr float fallbackLift = 0.5f;  // metres by which the car is lifted if there is no valid start point

}  // namespace

// --- After a lost connection

void GameplayManager::GameStateReconnect() { Run(InitializeCarAfterPhotonView()); }

// Spawns the player's car again in the same place, so that the others in the room can see it.
Routine GameplayManager::InitializeCarAfterPhotonView() {
  VKX_PhotonManager::Rooms().SetNickname(PlayerInfo::Instance()->Nickname());
  for (float left = spawnTimeout; !CurrentCar(); left -= Time::delta) {
    if (left <= 0) {
      ChangeState(GameState::GAME_BEGIN);
      co_return;
    }
    co_await NextFrame();
  }
  CanvasManager::Instance()->SwitchToGameplay();
  CarManager& cars = *CarManager::Instance();
  const vec3 carPosition = CurrentCar()->transform->WorldPosition();
  const quat heading = CurrentCar()->transform->WorldRotation();
  const float played = CurrentCar()->timePlayed;  // needed by a quest that counts the minutes
  VKX_CarControllerV3* newCar = cars.ReplaceCar(PlayerInfo::Instance()->CurrentCarId(), carPosition, heading);
  if (!newCar) co_return;
  newCar->transform->SetWorldPosition(carPosition);  // ReplaceCar() took this height for the road's
  newCar->timePlayed = played;
  VKX::RegisterPlayerVehicle(newCar);
  currentCar = newCar;
  // The line to the player's pin disappeared with the old car.
  if (MapController* map = MapController::IfAvailable())
    if (const auto pin = map->CustomGpsPin()) map->SetCustomGpsPin(*pin);
}

// --- The start

void GameplayManager::PrepareOnlineRace(int trackId, VKX_CarControllerV3* opponentCar) {
  const auto* mine = currentCar ? currentCar->Get<VKX_PhotonNetwork>() : nullptr;
  const auto* other = opponentCar ? opponentCar->Get<VKX_PhotonNetwork>() : nullptr;
  if (!racingMode || !racingMode->HasTrack(trackId) || !mine || !other) return;
  playerFinishPosition = 0;
  racingMode->object->SetActive(true);
  racingMode->SetTrackLevel(trackId);
  const bool onRightSide = other->ViewID() < mine->ViewID();  // on the opponent's device, this is the other way round
  SetOnlineCarPositions(*racingMode, onRightSide);
  CarManager::Instance()->TrackCarPosition();  // restarts tracking, so that a rewind doesn't lead back to the city
  PlayerInfo::Instance()->OnOnlineRaceStarted(currentCar->liveRaceTrackId, opponentCar->carId);
  if (racingMode->currentTrack) SetupWayPoints(*racingMode->currentTrack);
  Run(IntroCameraSequence());
}

bool GameplayManager::InOnlineRace() const {
  const RacingTrack* track = racingMode ? racingMode->currentTrack.Get() : nullptr;
  return currentCar && currentCar->liveRaceTrackId >= 0 && track && track->object->Active();
}

// Activates the track again, since the car may have rolled across the finish line while the connection was lost.
void GameplayManager::ResumeOnlineRace(int trackId, int waypoint) {
  if (!racingMode || !currentCar) return;
  racingMode->SetTrackLevel(trackId);
  if (racingMode->currentTrack) SetupWayPoints(*racingMode->currentTrack);
  if (WayPointTracker* tracker = Tracker()) tracker->ResumeFrom(waypoint);
  CarManager::Instance()->TrackCarPosition();  // restarts tracking, so that a rewind doesn't lead back to waypoint 0
  currentCar->SetCanControl(true);
}

void GameplayManager::SetOnlineCarPositions(MissionMode& mode, bool onRightSide) {
  if (!currentCar || !mode.startingPoint()) return;
  auto [carPosition, heading] = mode.GetOnlineStartPosition(currentCar.Get(), onRightSide);
  // That is two metres up, and the countdown would show both cars falling onto the road.
  carPosition.y = mode.startingPoint()->WorldPosition().y + TrackData::aboveRoad;
  if (currentCar->rigid) {
    currentCar->rigid->SetKinematic(true);
    Run(EnablePhysicsAfterDelay(currentCar->rigid));
  }
  currentCar->ResetCar(carPosition, heading);
  if (auto* checkpoints = currentCar->Get<CheckpointSystem>()) checkpoints->InitCheckpointSystemCoordinates();
}

Routine GameplayManager::EnablePhysicsAfterDelay(Ref<RigidBody> body) {
  co_await Seconds(physicsDelay);
  if (body) body->SetKinematic(false);
}

// --- The finish

// Only the cars of the player and the opponent can finish, and only while the player is in a live race.
void GameplayManager::OnOnlineRaceFinished(VKX_CarControllerV3* car, const VKX_PhotonNetwork* network) {
  if (!network && car) network = car->Get<VKX_PhotonNetwork>();
  const VKX_CarControllerV3* playersCar = CarManager::Instance()->currentCar.Get();
  const auto* playersNetwork = playersCar ? playersCar->Get<VKX_PhotonNetwork>() : nullptr;
  if (!car || !network || network->ViewID() <= 0 || !playersNetwork || !photonManager || !currentMissionData) return;
  if (playersCar->liveRaceStatus != LiveRaceStatus::InRace) return;
  const std::optional<int> opponentCar = photonManager->GetOpponentsCarId();
  if (network->ViewID() == VKX_PhotonManager::MyPhotonViewID()) return EndOnlineRace(true, opponentCar);
  if (!playersNetwork->IsMatchedOpponent(network)) return;
  if (network->raceStatus == LiveRaceStatus::Won || opponentCar == car->carId)
    EndOnlineRace(false, opponentCar.value_or(car->carId));
}

void GameplayManager::EndOnlineRace(bool won, std::optional<int> opponentCar) {
  VKX_CarControllerV3* playersCar = CarManager::Instance()->currentCar.Get();
  const LevelComplete report{.type2 = std::to_string(playersCar->liveRaceTrackId),
                             .gameMode2 = opponentCar ? std::to_string(*opponentCar) : "N/A",
                             .isOnlineRace = true};
  // The result only shows the reward for the race, which LiveRaceRewardsSystem pays. Coins and gems found in the city
  // are paid when the player leaves it.
  const auto shownMission = std::make_shared<MissionData>(*currentMissionData);
  shownMission->rewards[ResourceType::Coin] = won ? Remote().OnlineRaceCoinsReward : 0;
  shownMission->rewards[ResourceType::Diamond] = 0;
  Rewards& rewards = currentMissionData->rewards;  // only set for the listeners that End() calls; cleared below
  if (freeRoamMode) {
    rewards[ResourceType::Coin] = freeRoamMode->starsCollected;
    rewards[ResourceType::Diamond] = freeRoamMode->gemsCollected;
  }
  playerFinishPosition = won ? 1 : 2;
  End({.mission = shownMission, .reason = won ? GameEndReason::OnlineRaceWon : GameEndReason::OnlineRaceLost}, report);
  playersCar->liveRaceStatus = won ? LiveRaceStatus::Won : LiveRaceStatus::Lost;
  SetActiveGuideArrow(false);
  photonManager->CleanupRace(VKX_PhotonManager::MyPhotonViewID());
  rewards[ResourceType::Coin] = rewards[ResourceType::Diamond] = 0;
  if (racingMode) racingMode->ResetCurrentTrack();
  CanvasManager::Instance()->SearchingForRace(false);
  playersCar->liveRaceTrackId = -1;
}

// --- Back to free roaming

void GameplayManager::RespawnOnlineCar() {
  if (racingMode) racingMode->ResetCurrentTrack();
  VKX_CarControllerV3* car = currentCar.Get();
  const auto start = CarManager::Instance()->DetermineValidStartPoint();
  if (!start) LogError("[GameplayManager] RespawnOnlineCar: No valid start point found, using fallback");
  if (!car) {  // despite this text the player returns to the garage
    Log("[GameplayManager] RespawnOnlineCar: No car or start point - returning to mission screen");
    CanvasManager::Instance()->SwitchToGameplay();
    return ChangeState(GameState::GAME_END, GameStateData::ToGarage());
  }
  if (start)
    car->ResetCar(start->position, start->rotation);
  else
    car->ResetCar(car->transform->WorldPosition() + vec3(0, fallbackLift, 0), car->transform->WorldRotation());
  car->liveRaceTrackId = -1;
  if (auto* checkpoints = car->Get<CheckpointSystem>()) Destroy(checkpoints);
  car->liveRaceStatus = LiveRaceStatus::None;
  CanvasManager::Instance()->SwitchToGameplay();
  PrepareGameMode();
  car->SetCanControl(true);
  CarManager::Instance()->TrackCarPosition();  // ended with the race

  // Show the races that other players have offered in the meantime.
  for (const services::rooms::NetView* view : VKX_PhotonManager::Rooms().Views())
    if (auto* other = view->object->Get<VKX_PhotonNetwork>(); other && VKX_PhotonManager::IsRaceOpen(*other))
      photonManager->NotifyNewRaceAvailable(other->carController.Get());
}
