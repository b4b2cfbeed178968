#include "game/missions/track/UltraOptimizedRaceFinish.h"

#include "game/city/guidance/WayPointTracker.h"
#include "game/core/GameClock.h"
#include "game/device/performance/OptimizedUIManager.h"
#include "game/device/performance/PerformanceOptimizationManager.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/track/GoalLine.h"
#include "game/save/QvPrefs.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/PopupMissionEnd.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/race/PitySystem.h"

namespace {

bool isProcessing = false;

// When a mission was last finished.
struct FinishRecord {
  int missionNumber = 0, zoneId = 0;
  int64_t timestamp = 0;
};
FIELDS(FinishRecord, missionNumber, zoneId, timestamp)

void KeepRecord(const MissionData& mission) {
  const FinishRecord record{mission.MissionNumber, mission.zoneId, GameClock::UtcNowTicks()};
  PerformanceOptimizationManager::Instance()->EnqueueMainThreadAction(
      [record] { QvPrefs::SetString(fmt::format("Mission_{}", record.missionNumber), JsonText(ToJson(record))); });
}

void AnnounceState() {
  PerformanceOptimizationManager::Instance()->EnqueueMainThreadAction(
      [] { Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GameStateChanged); });
}

bool SkippedWaypoints(const VKX_CarControllerV3* car) {
  const WayPointTracker* tracker = car ? car->Get<WayPointTracker>() : nullptr;
  return tracker && !tracker->HasCoveredAllWayPoints();
}

// Elsewhere the line is only where it is judged how fast, how far or how high the player came.
bool IsAboutPlaces(MissionType type) {
  return type == MissionType::Race || type == MissionType::Boss || type == MissionType::TutorialBoss;
}

// The first missions have endings of their own.
void FinishFirstSteps(GameplayManager& game, const VKX_CarControllerV3* car, bool qualifies) {
  GameEndReason reason = qualifies ? GameEndReason::Success : GameEndReason::OpponentWon;
  if (qualifies && game.currentMissionData->mType == MissionType::Race && SkippedWaypoints(car)) {
    reason = GameEndReason::WrongRoute;
    game.playerFinishPosition = 0;
  }
  game.OnRaceFinished(reason);
}

Routine ReportLater(GameplayManager::LevelComplete report) {
  co_await Seconds(0.5f);
  GameplayManager::Instance()->SendLevelCompleteEvent(report);
}

Routine FinishRace(Ref<VKX_CarControllerV3> car, int playerPosition) {
  const Finally cleared([] { isProcessing = GoalLine::raceFinishProcessing = false; });
  GameplayManager& game = *GameplayManager::Instance();
  const SharedMission mission = game.currentMissionData;
  if (game.gameState == GameState::MISSION_FAIL || !mission) co_return;
  int reportedPosition = std::max(playerPosition, 0);
  game.playerFinishPosition = reportedPosition;
  co_await NextFrame();

  if (playerPosition < 1) playerPosition = 2;
  bool won = PositionRewardConfig::FromMissionData(*mission).QualifiesForProgression(playerPosition);
  if (!GameplayManager::IsTutorialShown()) {
    FinishFirstSteps(game, car.Get(), won);
    co_return;
  }
  if (!IsAboutPlaces(mission->mType)) {
    game.OnFinishLineCrossed(car.Get(), nullptr);
    co_return;
  }
  GameEndReason reason = won ? GameEndReason::Success : GameEndReason::OpponentWon;
  if (won && mission->mType == MissionType::Race) {
    co_await NextFrame();
    if (SkippedWaypoints(car.Get())) {
      won = false;
      reason = GameEndReason::WrongRoute;
      game.playerFinishPosition = reportedPosition = 0;
    }
  }
  co_await NextFrame();

  game.ChangeState(won ? GameState::MISSION_SUCCESS : GameState::MISSION_FAIL);
  won ? PitySystem::OnBossRaceWon(*mission) : PitySystem::OnBossRaceFailed(*mission);
  co_await NextFrame();

  if (CarManager::Available()) CarManager::Instance()->StopCar(false);
  co_await NextFrame();

  MissionEnd result{.mission = mission,
                    .reason = reason,
                    .timeSpent = UltraOptimizedRaceFinish::CalculateMissionTime(),
                    .speed = car ? car->GetMPHSpeed() : 0,
                    .passengers = game.numPassengersDelivered,
                    .place = playerPosition};
  GameplayManager::LevelComplete report;
  report.endState = won ? GameplayManager::MissionEndState::Success : GameplayManager::MissionEndState::Fail;
  report.missionData = mission;
  report.time = result.timeSpent;
  report.speed = result.speed;
  report.carUsedId = car ? car->carId : -1;
  report.raceFinishPosition = reportedPosition;
  co_await NextFrame();

  if (SceneObject* display = CanvasManager::Instance()->inGameUI.Get())
    OptimizedUIManager::Instance()->OptimizedSetActive(display, false, 0.05f);
  co_await NextFrame();

  if (won) {
    if (PlayerInfo::Instance()->MissionComplete(mission->zoneId, *mission, playerPosition))
      result.reason = GameEndReason::SuccessOneTimeReward;
    KeepRecord(*mission);
  }
  (won ? GameplayManager::OnMissionComplete : GameplayManager::OnMissionFailed).Raise(mission->markerType);
  co_await NextFrame();

  UltraOptimizedRaceFinish::ShowOptimizedUI(result);
  co_await Seconds(0.1f);
  AnnounceState();  // only told: the player may have gone on already
  co_await Seconds(0.2f);
  game.Run(ReportLater(report));
}

}  // namespace

bool UltraOptimizedRaceFinish::IsProcessing() { return isProcessing; }

void UltraOptimizedRaceFinish::TriggerRaceFinish(VKX_CarControllerV3* car, int playerPosition) {
  if (std::exchange(isProcessing, true)) return;
  GameplayManager::Instance()->Run(FinishRace(car, playerPosition));
}

float UltraOptimizedRaceFinish::CalculateMissionTime() {
  const GameplayManager& game = *GameplayManager::Instance();
  constexpr float usual = 60;  // seconds, where a mission sets no time
  const float time = game.currentMissionData ? game.currentMissionData->Condition(ConditionType::Time, usual) : usual;
  return time - std::max(game.gameTime, 0.f);
}

void UltraOptimizedRaceFinish::ShowOptimizedUI(const MissionEnd& end) {
  CanvasManager& canvas = *CanvasManager::Instance();
  PopupMissionEnd* popup = canvas.ResultFor(end.reason);
  if (!popup) return;
  OptimizedUIManager::Instance()->OptimizedSetActive(popup->object, true, 0.1f);
  canvas.Run([popup = Ref<PopupMissionEnd>(popup), end]() -> Routine {
    constexpr float patience = 1;  // seconds
    co_await Until([=] { return !popup || popup->object->Active(); }, patience);
    if (popup && popup->object->Active()) popup->SetData(end);  // in the same frame: nobody sees it empty
  });
}
