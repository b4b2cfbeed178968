#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/vehicles/ai/AIArchetypeConfig.h"

// The difficulty of a race, or of one of its drivers: a preset from content/vehicles/difficulty.json, a mission's
// conditions, or both. Times are in seconds, distances in metres. VKX_AIRacingEnhancements::ApplyDifficultyConfig
// clamps many of the values, so changes beyond its limits have no effect. A new value that makes rivals faster may also
// belong in PitySystem::ApplyPityReduction, which slows them down for a player who keeps losing.
struct AIDifficultyConfig {
  // Missions use the numbers, so add new levels at the end.
  enum class DifficultyLevel { Easy, Normal, Hard, Expert, Custom };

  DifficultyLevel difficulty = DifficultyLevel::Normal;

  AIArchetypeType archetype = AIArchetypeType::Random;
  bool enableDefensiveDriving = true;
  // Override the archetype's values; −1: no override.
  float cornerSpeedOverride = -1, mistakeChanceOverride = -1, patienceOverride = -1, bumpingTendencyOverride = -1;

  float speedMultiplier = 5, accelerationMultiplier = 0.8f, handlingMultiplier = 1.2f;

  // Rubber-banding: helps rivals that are behind, and holds back those in the lead.
  float catchUpBoost = 2.2f;
  float leadSlowdownStartDistance = 20, leadSlowdownMaxDistance = 80;

  // Nitro. The chance applies in each frame, so it is the cooldown that decides how often a rival uses nitro.
  float boostChance = 0.7f, boostCooldown = 3;
  bool useSmartBoost = true;
  float mistakeReduction = 0.5f;
  float steeringSensitivity = 1;
  bool enableAICompetition = true;

  bool enableSlipstream = true;
  float slipstreamBonus = 1.5f;
  float catchUpTorqueMultiplier = 6;

  float raceStartGracePeriod = 10, catchUpActivationDelay = 10;
  float raceStartHandicap = 0.65f;  // fraction of the car's performance at the start signal; lower is slower
  float raceStartEqualAccel = 11;   // seconds from the start signal to full speed and acceleration; higher is slower

  float catchUpLightDistance = 20, catchUpModerateDistance = 40, catchUpAggressiveDistance = 60;
  float catchUpEmergencyDistance = 100;
  float catchUpLightIntensity = 0.25f, catchUpModerateIntensity = 0.5f, catchUpAggressiveIntensity = 0.75f;
  float speedTransitionSpeed = 0.4f;

  // Presets and missions may set these, but they have no effect so far.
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
  // Applies the conditions that a mission sets for this driver alone.
  void ApplyDriverConditions(const Conditions& driverConditions);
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
