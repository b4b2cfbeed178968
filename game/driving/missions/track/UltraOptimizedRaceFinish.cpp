#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"
#include "game/shared/save/QvPrefs.h"

namespace {

bool isProcessing = false;

// When a mission was last won. Nothing reads this so far. Missions with the same number share a key, even if they are
// in different zones.
struct FinishRecord {
  int missionNumber = 0, zoneId = 0;
  int64_t timestamp = 0;
};
FIELDS(FinishRecord, missionNumber, zoneId, timestamp)

void SaveFinishRecord(const MissionData& mission) {
  const FinishRecord record{mission.MissionNumber, mission.zoneId, GameClock::UtcNowTicks()};
  PerformanceOptimizationManager::Instance()->EnqueueMainThreadAction(
      [record] { QvPrefs::SetString(fmt::format("Mission_{}", record.missionNumber), JsonText(ToJson(record))); });
}

// Whether the place decides who has won. All other missions have rules of their own, see MissionMode::Judge().
bool IsDecidedByPlace(MissionType type) {
  switch (type) {
    case MissionType::Race:
    case MissionType::Boss:
    case MissionType::TutorialBoss:
      return true;
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Speed:
    case MissionType::Obstacle:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
    case MissionType::FloorJump:
    case MissionType::DistanceJump:
      break;
  }
  return false;
}

Routine FinishRace(Ref<VKX_CarControllerV3> car, int playerPosition) {
  const Finally resetFlags([] { isProcessing = GoalLine::raceFinishProcessing = false; });
  GameplayManager& game = *GameplayManager::Instance();
  const SharedMission mission = game.currentMissionData;
  if (game.gameState == GameState::MISSION_FAIL || !mission) co_return;
  game.playerFinishPosition = std::max(playerPosition, 0);
  co_await NextFrame();

  if (playerPosition < 1) playerPosition = 2;  // a player without a place counts as second
  const bool qualifies = PositionRewardConfig::FromMissionData(*mission).QualifiesForProgression(playerPosition);
  const GameEndReason reason = qualifies ? GameEndReason::Success : GameEndReason::OpponentWon;
  if (!GameplayManager::IsTutorialShown()) {  // the tutorial isn't completed
    game.OnRaceFinished(reason);
    co_return;
  }
  if (!IsDecidedByPlace(mission->mType)) {
    game.OnFinishLineCrossed(car.Get(), nullptr);
    co_return;
  }
  co_await NextFrame();

  MissionEnd end = game.Judge(reason);
  end.place = playerPosition;
  game.End(end);
  if (end.Won()) SaveFinishRecord(*mission);
  co_await Seconds(0.1f);
  // Only raises the event and doesn't change the game state, because the player may already have moved on.
  PerformanceOptimizationManager::RaiseLater(Tandrel::EventType::GameStateChanged);
}

}  // namespace

bool UltraOptimizedRaceFinish::IsProcessing() { return isProcessing; }

void UltraOptimizedRaceFinish::TriggerRaceFinish(VKX_CarControllerV3* car, int playerPosition) {
  if (isProcessing) return;
  isProcessing = true;
  GameplayManager::Instance()->Run(FinishRace(car, playerPosition));
}

float UltraOptimizedRaceFinish::CalculateMissionTime() {
  const GameplayManager& game = *GameplayManager::Instance();
  const float defaultTime = game.initialGameTime;
  const float limit =
      game.currentMissionData ? game.currentMissionData->Condition(ConditionType::Time, defaultTime) : defaultTime;
  return limit - std::max(game.gameTime, 0.f);
}
