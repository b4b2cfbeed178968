#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/vehicles/ai/AIArchetypeConfig.h"

// How hard one race is, or one of its drivers: a preset of content/vehicles/difficulty.json, a mission's conditions, or
// both. Times are seconds, distances metres. VKX_AIRacingEnhancements::ApplyDifficultyConfig keeps many of the values
// within limits: beyond those a change has no effect. A new value that makes rivals faster may also belong into
// PitySystem::ApplyPityReduction, which makes them slower for a player who keeps losing.
struct AIDifficultyConfig {
  enum class DifficultyLevel { Easy, Normal, Hard, Expert, Custom };  // missions name them by number: a new one is last

  DifficultyLevel difficulty = DifficultyLevel::Normal;

  AIArchetypeType archetype = AIArchetypeType::Random;
  bool enableDefensiveDriving = true;
  // Instead of the archetype's own values; −1: as the archetype has it.
  float cornerSpeedOverride = -1, mistakeChanceOverride = -1, patienceOverride = -1, bumpingTendencyOverride = -1;

  float speedMultiplier = 5, accelerationMultiplier = 0.8f, handlingMultiplier = 1.2f;

  // Keeps the field together: helps rivals who are behind, holds back those who lead.
  float catchUpBoost = 2.2f;
  float leadSlowdownStartDistance = 20, leadSlowdownMaxDistance = 80;

  // Nitro. The chance is drawn anew in each frame and soon comes true: the cooldown decides how often he uses it.
  float boostChance = 0.7f, boostCooldown = 3;
  bool useSmartBoost = true;
  float mistakeReduction = 0.5f;
  float steeringSensitivity = 1;
  bool enableAICompetition = true;

  bool enableSlipstream = true;
  float slipstreamBonus = 1.5f;
  float catchUpTorqueMultiplier = 6;

  float raceStartGracePeriod = 10, catchUpActivationDelay = 10;
  float raceStartHandicap = 0.65f;  // share of his car's values at the start signal: with less he is slower
  float raceStartEqualAccel = 11;   // seconds from there to his full speed and acceleration: with more he is slower

  float catchUpLightDistance = 20, catchUpModerateDistance = 40, catchUpAggressiveDistance = 60;
  float catchUpEmergencyDistance = 100;
  float catchUpLightIntensity = 0.25f, catchUpModerateIntensity = 0.5f, catchUpAggressiveIntensity = 0.75f;
  float speedTransitionSpeed = 0.4f;

  // Presets and missions may set these, but no driver heeds them so far.
  bool enablePositionBasedBehavior = true, reduceSpeedOnTurns = true;
  float leadSlowdown = 0.78f, sharpTurnSpeedMultiplier = 0.85f;
  float baseAggressionOverride = -1, riskToleranceOverride = -1, blockingTendencyOverride = -1;
  float offensiveBoostOverride = -1, defensiveBoostOverride = -1;
  float slipstreamSeekingOverride = -1, overtakeAggressionOverride = -1;
  float rubberBandSmoothing = 3, minAggression = 0.5f, maxAggression = 1;
  bool enableEmergencyCatchUp = false, overrideTurnBraking = true;
  float teleportDistance = 200, emergencySpeedBoost = 6, torqueBoostDistance = 15, distanceForMaxBoost = 120;
  float minCatchUpSpeedMPH = 140, maxCatchUpSpeedMPH = 170;
  int waypointsBehindForMaxBoost = 3;
  float torqueTransitionSpeed = 0.5f, brakeTransitionSpeed = 1;

  AIDifficultyConfig() = default;
  explicit AIDifficultyConfig(DifficultyLevel level) { ApplyPreset(level); }
  void ApplyPreset(DifficultyLevel level);
  AIDifficultyConfig Clone() const { return *this; }
  static AIDifficultyConfig FromMissionConditions(const Conditions& conditions);
  void ApplyDriverConditions(const Conditions& own);  // what a mission says of this driver alone
  std::string ToString() const;
};
FIELDS(AIDifficultyConfig, difficulty, archetype, enablePositionBasedBehavior, enableDefensiveDriving,
       baseAggressionOverride, riskToleranceOverride, blockingTendencyOverride, offensiveBoostOverride,
       defensiveBoostOverride, cornerSpeedOverride, mistakeChanceOverride, slipstreamSeekingOverride,
       overtakeAggressionOverride, patienceOverride, bumpingTendencyOverride, speedMultiplier, accelerationMultiplier,
       handlingMultiplier, catchUpBoost, leadSlowdown, rubberBandSmoothing, leadSlowdownStartDistance,
       leadSlowdownMaxDistance, boostChance, boostCooldown, useSmartBoost, mistakeReduction, sharpTurnSpeedMultiplier,
       reduceSpeedOnTurns, steeringSensitivity, enableAICompetition, minAggression, maxAggression,
       enableEmergencyCatchUp, teleportDistance, emergencySpeedBoost, enableSlipstream, slipstreamBonus,
       overrideTurnBraking, catchUpTorqueMultiplier, torqueBoostDistance, minCatchUpSpeedMPH, maxCatchUpSpeedMPH,
       waypointsBehindForMaxBoost, raceStartGracePeriod, distanceForMaxBoost, raceStartEqualAccel,
       catchUpActivationDelay, raceStartHandicap, catchUpLightDistance, catchUpModerateDistance,
       catchUpAggressiveDistance, catchUpEmergencyDistance, catchUpLightIntensity, catchUpModerateIntensity,
       catchUpAggressiveIntensity, speedTransitionSpeed, torqueTransitionSpeed, brakeTransitionSpeed)
