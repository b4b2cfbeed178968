// Sets up the rivals of a race: difficulty, telemetry, slipstream and engine sounds.
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/missions/rivals/PitySystem.h"
#include "game/driving/missions/rivals/SlipstreamController.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/sound/AIAudioPriorityManager.h"

using Config = AIDifficultyConfig;

// A mission only changes the difficulty of all rivals if it has one of the five conditions below. Otherwise the default
// applies, and its other AI conditions are ignored. Settings for single rivals always count.
std::optional<Config> RacingTrack::GetMissionDifficultyConfig(const MissionData* mission) {
  if (!mission) return {};
  for (const ConditionType key : {ConditionType::AIDifficulty, ConditionType::AISpeedMod, ConditionType::AIBoostChance,
                                  ConditionType::AIMistakeReduction, ConditionType::AIAggression})
    if (mission->conditions.count(key)) return Config::FromMissionConditions(mission->conditions);
  for (const auto& [key, value] : mission->conditions)
    if (key >= ConditionType::AIDifficulty && key < ConditionType::PositionRewardsEnabled)
      LogWarning("[RacingTrack] {} of mission {} only counts beside AIDifficulty", NameOf(key), mission->MissionNumber);
  return {};
}

std::optional<Config> RacingTrack::GetPerNpcConfig(const MissionData* missionData, int npcIndex,
                                                   const std::optional<Config>& baseConfig) {
  if (!missionData) return baseConfig;
  const auto rivalConfig = missionData->npcAIConfigs.find(npcIndex);
  if (rivalConfig == missionData->npcAIConfigs.end()) return baseConfig;

  Config config = baseConfig.value_or(Config(Config::DifficultyLevel::Normal));
  config.ApplyDriverConditions(rivalConfig->second);
  return config;
}

void RacingTrack::InitializeAIEnhancements() {
  VKX_CarControllerV3* player = CarManager::Instance()->currentCar.Get();
  if (!player) return;
  const SharedMission mission = ThisDrive().currentMissionData;
  const std::optional<Config> base = GetMissionDifficultyConfig(mission.get());
  const bool againstBoss = mission && IsBoss(mission->markerType);
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    auto* enhancements = carAIControllers[i]->Get<VKX_AIRacingEnhancements>();
    if (!enhancements) continue;
    enhancements->Initialize(player->transform, player->Get<WayPointTracker>(), player);
    enhancements->isBoss = againstBoss && i == 0;
    enhancements->withBoss = againstBoss && i > 0;
    Config rivalConfig = GetPerNpcConfig(mission.get(), int(i), base).value_or(Config(Config::DifficultyLevel::Normal));
    if (mission) PitySystem::ApplyPityReduction(*mission, rivalConfig);
    enhancements->ApplyDifficultyConfig(rivalConfig);
  }
  InitializeTelemetry();
  InitializeSlipstream(player);
}

void RacingTrack::InitializeTelemetry() {
  AITelemetry* telemetry = AITelemetry::Instance();
  if (!telemetry) telemetry = (new SceneObject("AITelemetry"))->Add<AITelemetry>();
  telemetry->aiData.clear();  // from the last race
  for (const auto& driver : carAIControllers) telemetry->RegisterAI(driver->object->name);
}

void RacingTrack::InitializeSlipstream(VKX_CarControllerV3* playerCar) {
  std::vector<Ref<VKX_CarControllerV3>> cars{playerCar};
  for (const auto& driver : carAIControllers)
    if (auto* car = driver->Get<VKX_CarControllerV3>())
      cars.push_back(car);
    else
      LogWarning("[RacingTrack] AI controller {} has no VKX_CarControllerV3!", driver->object->name);
  playerSlipstream = playerCar->Get<SlipstreamController>();
  if (!playerSlipstream) playerSlipstream = playerCar->object->Add<SlipstreamController>();
  if (slipstreamVFXPrefab) playerSlipstream->slipstreamVFXPrefab = slipstreamVFXPrefab;
  // Red like brake lights, because white is lost on a bright road.
  playerSlipstream->trailColor = {1, 0.3f, 0.22f, 0.6f};
  playerSlipstream->Initialize(playerCar);
  playerSlipstream->SetTargets(cars);
}

// Called at the start signal, because a new car has no engine sound until the next frame.
void RacingTrack::InitializeAudioPriority() {
  const VKX_CarControllerV3* player = CarManager::Instance()->currentCar.Get();
  if (!player) return;
  audioManager = Find<AIAudioPriorityManager>();
  if (!audioManager) audioManager = (new SceneObject("AIAudioPriorityManager"))->Add<AIAudioPriorityManager>();
  std::vector<VKX_AICarController*> drivers;
  for (const auto& driver : carAIControllers) drivers.push_back(driver.Get());
  audioManager->Initialize(player->object, drivers);
}
