// How hard the computer drivers of a race are, and what watches over them.
#include "game/city/guidance/WayPointTracker.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/track/RacingTrack.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/VKX_AICarController.h"
#include "game/vehicles/ai/race/AITelemetry.h"
#include "game/vehicles/ai/race/PitySystem.h"
#include "game/vehicles/ai/race/SlipstreamController.h"
#include "game/vehicles/ai/race/VKX_AIRacingEnhancements.h"
#include "game/vehicles/sound/AIAudioPriorityManager.h"

namespace {

using Config = AIDifficultyConfig;

// Pairs each condition with the float it sets, through a pointer to member, so one loop in
// GetPerNpcConfig can serve them all. A new float setting needs only a row here. Settings that are
// whole numbers, or that fill two fields from one value, don't fit and are handled there by hand.
constexpr struct {
  ConditionType key;
  float Config::* value;
} numbers[] = {
    {ConditionType::AISpeedMod, &Config::speedMultiplier},
    {ConditionType::AIAccelMod, &Config::accelerationMultiplier},
    {ConditionType::AIHandlingMod, &Config::handlingMultiplier},
    {ConditionType::AICatchUpBoost, &Config::catchUpBoost},
    {ConditionType::AILeadSlowdown, &Config::leadSlowdown},
    {ConditionType::AILeadSlowdownStartDistance, &Config::leadSlowdownStartDistance},
    {ConditionType::AILeadSlowdownMaxDistance, &Config::leadSlowdownMaxDistance},
    {ConditionType::AICatchUpTorqueMult, &Config::catchUpTorqueMultiplier},
    {ConditionType::AITorqueBoostDistance, &Config::torqueBoostDistance},
    {ConditionType::AIMinCatchUpSpeed, &Config::minCatchUpSpeedMPH},
    {ConditionType::AIMaxCatchUpSpeed, &Config::maxCatchUpSpeedMPH},
    {ConditionType::AIDistanceForMaxBoost, &Config::distanceForMaxBoost},
    {ConditionType::AICatchUpLightDistance, &Config::catchUpLightDistance},
    {ConditionType::AICatchUpModerateDistance, &Config::catchUpModerateDistance},
    {ConditionType::AICatchUpAggressiveDistance, &Config::catchUpAggressiveDistance},
    {ConditionType::AICatchUpEmergencyDistance, &Config::catchUpEmergencyDistance},
    {ConditionType::AICatchUpLightIntensity, &Config::catchUpLightIntensity},
    {ConditionType::AICatchUpModerateIntensity, &Config::catchUpModerateIntensity},
    {ConditionType::AICatchUpAggressiveIntensity, &Config::catchUpAggressiveIntensity},
    {ConditionType::AIBoostChance, &Config::boostChance},
    {ConditionType::AIBoostCooldown, &Config::boostCooldown},
    {ConditionType::AIMistakeReduction, &Config::mistakeReduction},
    {ConditionType::AIBaseAggression, &Config::baseAggressionOverride},
    {ConditionType::AIRiskTolerance, &Config::riskToleranceOverride},
    {ConditionType::AIBlockingTendency, &Config::blockingTendencyOverride},
    {ConditionType::AIOffensiveBoost, &Config::offensiveBoostOverride},
    {ConditionType::AIDefensiveBoost, &Config::defensiveBoostOverride},
    {ConditionType::AICornerSpeed, &Config::cornerSpeedOverride},
    {ConditionType::AIMistakeChance, &Config::mistakeChanceOverride},
    {ConditionType::AISlipstreamSeeking, &Config::slipstreamSeekingOverride},
    {ConditionType::AIOvertakeAggression, &Config::overtakeAggressionOverride},
    {ConditionType::AIPatience, &Config::patienceOverride},
    {ConditionType::AIBumpingTendency, &Config::bumpingTendencyOverride},
    {ConditionType::AITeleportDistance, &Config::teleportDistance},
    {ConditionType::AIEmergencyBoost, &Config::emergencySpeedBoost},
    {ConditionType::AISlipstreamBonus, &Config::slipstreamBonus},
    {ConditionType::AIRaceStartHandicap, &Config::raceStartHandicap},
    {ConditionType::AIRaceStartGracePeriod, &Config::raceStartGracePeriod},
    {ConditionType::AIRaceStartEqualAccel, &Config::raceStartEqualAccel},
    {ConditionType::AICatchUpActivationDelay, &Config::catchUpActivationDelay},
};

// The same for on and off. Conditions carry floats, so GetPerNpcConfig takes anything above 0.5 as
// on: 1 is on, 0.5 is off.
constexpr struct {
  ConditionType key;
  bool Config::* value;
} switches[] = {
    {ConditionType::AISmartBoost, &Config::useSmartBoost},
    {ConditionType::AIReduceSpeedOnTurns, &Config::reduceSpeedOnTurns},
    {ConditionType::AICompetition, &Config::enableAICompetition},
    {ConditionType::AIPositionBehavior, &Config::enablePositionBasedBehavior},
    {ConditionType::AIDefensiveDriving, &Config::enableDefensiveDriving},
    {ConditionType::AIEmergencyCatchUp, &Config::enableEmergencyCatchUp},
    {ConditionType::AISlipstream, &Config::enableSlipstream},
    {ConditionType::AIOverrideTurnBraking, &Config::overrideTurnBraking},
};

}  // namespace

// The settings for all drivers of the current mission, or nothing when there is no manager, no
// mission or none of the keys below.
std::optional<AIDifficultyConfig> RacingTrack::GetMissionDifficultyConfig() {
  const SharedMission mission =
      GameplayManager::Available() ? GameplayManager::Instance()->currentMissionData : nullptr;
  if (!mission) return {};
  // These keys only decide whether the mission has settings at all; FromMissionConditions then
  // gets every condition. A mission with AICornerSpeed alone gives nothing, as that key isn't
  // among them.
  for (const ConditionType key : {ConditionType::AIDifficulty, ConditionType::AISpeedMod, ConditionType::AIBoostChance,
                                  ConditionType::AIMistakeReduction, ConditionType::AIAggression})
    if (mission->conditions.count(key)) return Config::FromMissionConditions(mission->conditions);
  return {};
}

// Lays one driver's own conditions over the mission's settings. Without a mission, or without an
// entry for this index, the base comes back as it is, even when empty. With an entry but no base,
// the Normal level is the ground to build on.
std::optional<AIDifficultyConfig> RacingTrack::GetPerNpcConfig(const MissionData* missionData, int npcIndex,
                                                               const std::optional<AIDifficultyConfig>& baseConfig) {
  if (!missionData) return baseConfig;
  const auto own = missionData->npcAIConfigs.find(npcIndex);
  if (own == missionData->npcAIConfigs.end()) return baseConfig;

  const Conditions& settings = own->second;
  Config config = baseConfig.value_or(Config(Config::DifficultyLevel::Normal));
  // Calls take only for a condition that is present, so the rest keep the value from the base or
  // the preset.
  const auto each = [&](ConditionType key, auto&& take) {
    if (const auto found = settings.find(key); found != settings.end()) take(found->second);
  };
  // The preset comes before the single values, so that those laid over it below have the last
  // word. The level is cut to a whole number: 2.9 gives 2.
  each(ConditionType::AIDifficulty, [&](float level) { config.ApplyPreset(Config::DifficultyLevel(int(level))); });
  for (const auto& number : numbers) each(number.key, [&](float value) { config.*number.value = value; });
  for (const auto& option : switches) each(option.key, [&](float value) { config.*option.value = value > 0.5f; });
  each(ConditionType::AIWaypointsBehindForMaxBoost,
       [&](float value) { config.waypointsBehindForMaxBoost = int(value); });
  // One value sets both ends of a range, with the upper end capped at 1: 0.5 gives 0.5 to 0.65,
  // and 0.95 gives 0.95 to 1.
  each(ConditionType::AIAggression, [&](float value) {
    config.minAggression = value;
    config.maxAggression = std::min(value + 0.15f, 1.f);
  });
  // Set last, over any level left by the base or the preset. Even a single condition of its own
  // makes a driver Custom.
  config.difficulty = Config::DifficultyLevel::Custom;
  return config;
}

// Gets the computer drivers ready for a race against the player's car. CarManager must exist by
// now. Without a current car it returns at once, so telemetry, slipstream and sound aren't set up
// either.
void RacingTrack::InitializeAIEnhancements() {
  VKX_CarControllerV3* player = CarManager::Instance()->currentCar.Get();
  if (!player) return;
  const std::optional<Config> base = GetMissionDifficultyConfig();
  const SharedMission mission =
      GameplayManager::Available() ? GameplayManager::Instance()->currentMissionData : nullptr;
  // The index is also the key into npcAIConfigs, so the order of carAIControllers decides who gets
  // which settings. A driver without the enhancements is skipped but still uses up his number.
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    auto* layer = carAIControllers[i]->Get<VKX_AIRacingEnhancements>();
    if (!layer) continue;
    layer->Initialize(player->transform, player->Get<WayPointTracker>(), player);
    // A copy for each driver, so changes made to it don't reach the shared base or the next
    // driver.
    Config own = GetPerNpcConfig(mission.get(), int(i), base).value_or(Config(Config::DifficultyLevel::Normal));
    // Comes after the driver's own settings are merged, so it works on the final figures, and
    // before they are handed to the layer.
    if (mission) PitySystem::ApplyPityReduction(*mission, own);
    layer->ApplyDifficultyConfig(own);
  }
  InitializeTelemetry();
  InitializeSlipstream(player);
  InitializeAudioPriority(player);
}

void RacingTrack::InitializeTelemetry() {
  AITelemetry* telemetry = AITelemetry::Instance();
  // Made only when there is none yet; a later race uses the same one. Drivers are entered by the
  // name of their object.
  if (!telemetry) telemetry = (new SceneObject("AITelemetry"))->Add<AITelemetry>();
  for (const auto& driver : carAIControllers) telemetry->RegisterAI(driver->object->name);
}

void RacingTrack::InitializeSlipstream(VKX_CarControllerV3* playerCar) {
  // The player's car heads the list, followed by the drivers in their order. One without a car
  // controller is logged and left out, and the others still take part.
  std::vector<Ref<VKX_CarControllerV3>> cars{playerCar};
  for (const auto& driver : carAIControllers)
    if (auto* car = driver->Get<VKX_CarControllerV3>())
      cars.push_back(car);
    else
      LogWarning("[RacingTrack] AI controller {} has no VKX_CarControllerV3!", driver->object->name);
  playerSlipstream = playerCar->Get<SlipstreamController>();
  // Added only when missing, so setting up a second race on the same car doesn't give it two.
  if (!playerSlipstream) playerSlipstream = playerCar->object->Add<SlipstreamController>();
  // A track without a prefab of its own leaves the controller's as it was.
  if (slipstreamVFXPrefab) playerSlipstream->slipstreamVFXPrefab = slipstreamVFXPrefab;
  playerSlipstream->Initialize(playerCar);
  playerSlipstream->SetTargets(cars);
}

void RacingTrack::InitializeAudioPriority(VKX_CarControllerV3* playerCar) {
  // One already in the scene is used again, and only otherwise is a new one made.
  audioManager = Find<AIAudioPriorityManager>();
  if (!audioManager) audioManager = (new SceneObject("AIAudioPriorityManager"))->Add<AIAudioPriorityManager>();
  std::vector<VKX_AICarController*> drivers;
  // Initialize is given plain pointers, so the Refs are unwrapped first. Unlike the slipstream
  // list, this one keeps every driver, and the player is passed separately.
  for (const auto& driver : carAIControllers) drivers.push_back(driver.Get());
  audioManager->Initialize(playerCar->object, drivers);
}
