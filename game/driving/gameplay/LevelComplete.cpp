// Analytics reports on how missions ended.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"

namespace {

using EndState = GameplayManager::MissionEndState;

// The fraction of the distance to the target that the player has covered. Driving away from the target counts, too.
std::string Progress(const Mission& mission, const VKX_CarControllerV3* car) {
  const float missionDistance = mission.GetMissionDistance();
  const float remaining = car ? glm::distance(car->transform->WorldPosition(), mission.GetTargetPoint()) : 0;
  return fmt::format("{:.2f}", missionDistance > 0 ? std::abs(missionDistance - remaining) / missionDistance : 0);
}

const char* EndStateText(EndState state) {
  switch (state) {
    case EndState::Success:
      return "success";
    case EndState::Fail:
      return StandardModule::PlayerStat::lost;
    case EndState::Restart:
      return "restart";
    case EndState::Quit:
      return "quit";
  }
  return "";
}

bool WasPlayedToEnd(EndState state) { return state == EndState::Success || state == EndState::Fail; }

}  // namespace

std::string GameplayManager::GetLevelCompleteTypeWithRacePlacement(const std::string& type, const MissionData& mission,
                                                                   bool isOnlineRace, int finishPosition,
                                                                   EndState endState) {
  const bool race = isOnlineRace || mission.mType == MissionType::Race;
  if (!WasPlayedToEnd(endState) || !race || finishPosition < 1 || type.empty()) return type;
  return fmt::format("{}_{}", type, finishPosition);
}

// Fills in the report at once, since a restart may clear its data right after this call. Only the sending is deferred.
void GameplayManager::SendLevelCompleteEvent(const LevelComplete& report) {
  if (!report.missionData || !PlayerInfo::Available()) return;
  const MissionData& mission = *report.missionData;
  const VKX_CarControllerV3* car = CurrentCar();
  const int place = report.raceFinishPosition.value_or(playerFinishPosition);

  auto stat = std::make_shared<Assets::Scripts::PlayerStat>();
  stat->counter = "game_completion";
  // `type` is the progress, the time of a success, or "tutorial". In races, the place is appended to it.
  if (currentMission) stat->type = Progress(*currentMission, car);
  if (report.endState == EndState::Success) stat->type = fmt::format("{:.2f}", report.time);
  if (WasPlayedToEnd(report.endState) && InFirstSteps(mission.markerType)) stat->type = "tutorial";
  stat->type = GetLevelCompleteTypeWithRacePlacement(stat->type, mission, report.isOnlineRace, place, report.endState);
  stat->type_2 = report.type2;
  stat->end_state = EndStateText(report.endState);
  if (car && car->useNOS) stat->kingdom = "_nos";
  stat->game_mode = PlayerInfo::Instance()->GetGenericGameModeInfo();
  stat->game_mode_2 = report.gameMode2;
  PlayerInfo::Instance()->AddGeneralInfoToEvent(*stat, report.isOnlineRace);
  PerformanceOptimizationManager::Instance()->EnqueueMainThreadAction([stat] { stat->SendEvent("Level Complete"); });
}

void GameplayManager::SendLevelCompleteEvent(MissionEndState endState) {
  LevelComplete report;
  report.endState = endState;
  report.missionData = currentMissionData;
  report.time = UltraOptimizedRaceFinish::CalculateMissionTime();
  report.speed = CarSpeed();
  report.carUsedId = PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentCarId() : -1;
  SendLevelCompleteEvent(report);
}
