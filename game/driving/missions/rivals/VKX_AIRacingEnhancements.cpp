#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

REGISTER(VKX_AIRacingEnhancements)

namespace {

constexpr int levelsPerTier = 8;      // a car that is one tier too low counts as this many levels too low
constexpr float hopelessDeficit = 6;  // levels from which the rivals get no stronger
constexpr float fullGripDeficit = 8;  // levels from which they rely on the most grip
// The grip that rivals rely on against a weak car, and what a full deficit adds.
constexpr float baseGrip = 1.06f, extraGrip = 0.14f;
constexpr float upshiftSpeed = 0.9f;  // fraction of a gear's top speed; Gearbox() shifts up slightly below it

// The mission's own values replace those of the archetype.
void ApplyOverrides(AIArchetypeConfig& personality, const AIDifficultyConfig& config) {
  const std::pair<float AIArchetypeConfig::*, float> overrides[] = {
      {&AIArchetypeConfig::baseAggression, config.baseAggressionOverride},
      {&AIArchetypeConfig::riskTolerance, config.riskToleranceOverride},
      {&AIArchetypeConfig::blockingTendency, config.blockingTendencyOverride},
      {&AIArchetypeConfig::offensiveBoostChance, config.offensiveBoostOverride},
      {&AIArchetypeConfig::defensiveBoostChance, config.defensiveBoostOverride},
      {&AIArchetypeConfig::cornerSpeedMultiplier, config.cornerSpeedOverride},
      {&AIArchetypeConfig::mistakeProbability, config.mistakeChanceOverride},
      {&AIArchetypeConfig::slipstreamSeekTendency, config.slipstreamSeekingOverride},
      {&AIArchetypeConfig::overtakeAggressiveness, config.overtakeAggressionOverride},
      {&AIArchetypeConfig::patienceLevel, config.patienceOverride},
      {&AIArchetypeConfig::bumpingTendency, config.bumpingTendencyOverride}};
  for (const auto& [value, wanted] : overrides)
    if (wanted >= 0) personality.*value = wanted;
}

}  // namespace

void VKX_AIRacingEnhancements::Initialize(Transform* player, WayPointTracker* playerTracker,
                                          VKX_CarControllerV3* playerCar) {
  aiController = Get<VKX_AICarController>();
  carController = Get<VKX_CarControllerV3>();
  if (!aiController || !carController) {
    LogError("[AIRacing] {}: Missing required components!", object->name);
    return SetEnabled(false);
  }
  playerTransform = player;
  playerWaypointTracker = playerTracker;
  playerCarController = playerCar;
  // RacingTrack has just reset these. The values that LengthenRays() leaves behind would grow from race to race.
  baseTightRayLength = aiController->tightRayLength;
  baseWideRayLength = aiController->wideRayLength;
  StoreOriginalCarStats();
}

void VKX_AIRacingEnhancements::StoreOriginalCarStats() {
  hasStoredOriginalStats = false;
  if (!carController) return;
  originalMaxSpeed = carController->maxspeed;
  originalEngineTorque = carController->engineTorque;
  originalSteerAngle = carController->steerAngle;
  originalFullLock = carController->orgSteerAngle;
  hasStoredOriginalStats = true;
}

void VKX_AIRacingEnhancements::RestoreOriginalCarStats() {
  if (!carController || !hasStoredOriginalStats) return;
  carController->maxspeed = originalMaxSpeed;
  carController->engineTorque = originalEngineTorque;
  carController->steerAngle = originalSteerAngle;
  carController->orgSteerAngle = originalFullLock;
  if (!aiController) return;
  aiController->pace = INFINITY;
  aiController->pressed = false;
}

void VKX_AIRacingEnhancements::ApplyDifficultyConfig(const AIDifficultyConfig& config) {
  storedDifficultyConfig = config;

  const float slowest = isDragRace ? 0.8f : 0.98f;
  baseSpeedMultiplier = glm::clamp(config.speedMultiplier, slowest, 6.f);
  baseAccelMultiplier = glm::clamp(config.accelerationMultiplier, slowest, 3.f);
  handlingMultiplier = std::max(config.handlingMultiplier, 0.95f);
  transitionSpeed = std::max(config.speedTransitionSpeed, 5.f);

  slowdownStartDistance = config.leadSlowdownStartDistance;
  slowdownMaxDistance = config.leadSlowdownMaxDistance;
  leaderSlowdownMultiplier = config.leadSlowdown;
  // Only these fractions of the preset's catch-up help are applied.
  constexpr float speedHelp = 0.15f, torqueHelp = 0.2f;
  maxCatchUpSpeedMult = glm::clamp(1 + (config.catchUpBoost - 1) * speedHelp, 1.f, 1.5f);
  maxCatchUpTorqueMult = glm::clamp(1 + (config.catchUpTorqueMultiplier - 1) * torqueHelp, 1.f, 2.f);
  catchUpActivationDelay = config.catchUpActivationDelay;
  catchUpLightDistance = config.catchUpLightDistance;
  catchUpModerateDistance = config.catchUpModerateDistance;
  catchUpAggressiveDistance = config.catchUpAggressiveDistance;
  catchUpEmergencyDistance = config.catchUpEmergencyDistance;
  catchUpLightIntensity = config.catchUpLightIntensity;
  catchUpModerateIntensity = config.catchUpModerateIntensity;
  catchUpAggressiveIntensity = config.catchUpAggressiveIntensity;

  boostChance = config.boostChance;
  boostCooldown = config.boostCooldown;
  enableSmartBoost = config.useSmartBoost;
  enableSlipstream = config.enableSlipstream;
  slipstreamMaxBonus = config.slipstreamBonus;

  const float attention = Clamp01(config.mistakeReduction);
  enableMistakeReduction = config.mistakeReduction > 0.3f;
  enhancedRayLengthMultiplier = 1 + 0.5f * attention;
  sharpTurnAngleThreshold = 50 - 25 * attention;
  sharpTurnSpeedMultiplier = config.sharpTurnSpeedMultiplier;
  reduceSpeedOnSharpTurns = config.reduceSpeedOnTurns;
  if (aiController) aiController->steeringSensitivity = config.steeringSensitivity;

  configuredArchetype = config.archetype;
  enableAICompetition = config.enableAICompetition;
  enablePositionBasedBehavior = config.enablePositionBasedBehavior;
  enableDefensiveDriving = config.enableDefensiveDriving;
  raceStartGracePeriod = config.raceStartGracePeriod;
  raceStartEqualAccel = config.raceStartEqualAccel;
  raceStartHandicap = config.raceStartHandicap;
}

// Always 0, because drivers choose their own lanes at the start.
void VKX_AIRacingEnhancements::SetStartingLaneOffset(int) { startingLaneOffset = 0; }

void VKX_AIRacingEnhancements::StartRacing() {
  isRacing = true;
  raceStartTime = Time::now;
  playerWaypointsPassed = 0;
  cachedPlayerWaypointCount = 0;
  lastPlayerWaypointIndex = -1;
  lastPlayerLap = 0;
  lastBoostTime = Time::now - double(boostCooldown);
  StoreOriginalCarStats();
  allAIRacers.clear();
  for (VKX_AIRacingEnhancements* racer : FindAll<VKX_AIRacingEnhancements>()) allAIRacers.push_back(racer);

  currentCatchUpState = CatchUpState::None;
  currentLaneOffset = targetLaneOffset = baseLanePreference = startingLaneOffset;
  targetSpeedMult = targetTorqueMult = currentSpeedMult = currentTorqueMult = 1;
  isDefending = isSeekingSlipstream = false;

  ResolveArchetype();
  ScaleToPlayerUpgrades();
  PrepareCar();
  PlanRace();
}

void VKX_AIRacingEnhancements::StopRacing() {
  isRacing = false;
  RestoreOriginalCarStats();
}

void VKX_AIRacingEnhancements::ResolveArchetype() {
  resolvedArchetype = configuredArchetype;
  if (resolvedArchetype == AIArchetypeType::Random) resolvedArchetype = AIArchetypeConfig::GetRandomArchetype();
  archetypeConfig = AIArchetypeConfig(resolvedArchetype);
  ApplyOverrides(archetypeConfig, storedDifficultyConfig);
  if (aiController) aiController->archetype = archetypeConfig;
}

// Makes rivals stronger if the player's car is weaker than the mission asks for. If it isn't, rubber banding just sets
// in earlier than the preset says, except in drag races. `bench/run fairness` shows how often the races
// are won with these numbers.
void VKX_AIRacingEnhancements::ScaleToPlayerUpgrades() {
  playerUpgradeDeficit = playerUpgradeSurplus = 0;
  upgradeDifficultySpeedScale = upgradeDifficultyAccelScale = 1;
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const SharedMission mission = ThisDrive().currentMissionData;
  if (!mission || !player || InFirstSteps(mission->markerType)) return;

  const int level = player->GetCurrentCarLevel(), tier = std::max(player->GetCurrentCarTier(), 0);
  const int asked = std::max({0, LookupOr(mission->requires_, UpgradeType::Upgrade, 0),
                              LookupOr(mission->recommends, UpgradeType::Upgrade, 0)});
  const int tiersShort = std::max(0, LookupOr(mission->requires_, UpgradeType::Tier, 0) - tier);
  playerUpgradeDeficit = levelsPerTier * tiersShort + std::max(0, asked - level);
  const auto atMost = [](float& value, float limit) { value = std::min(value, limit); };
  const auto atLeast = [](float& value, float limit) { value = std::max(value, limit); };

  if (playerUpgradeDeficit == 0) {
    playerUpgradeSurplus = std::max(0, level - asked);
    if (isDragRace) return;
    // Shorter than the minimum distances in LetPlayerCatchUp(), so those apply.
    atMost(slowdownStartDistance, 14);
    atMost(slowdownMaxDistance, 52);

    atMost(catchUpActivationDelay, 5.5f);
    atMost(catchUpLightDistance, 16);
    atMost(catchUpModerateDistance, 34);
    atMost(catchUpAggressiveDistance, 58);
    return;
  }

  // Runs from 0 (a car just as required) to 1 (a hopelessly weak one).
  const float t = Clamp01(float(playerUpgradeDeficit) / hopelessDeficit);
  atMost(raceStartGracePeriod, 3.2f - 2.2f * t);
  atMost(raceStartEqualAccel, 4.2f - 2.6f * t);
  atMost(catchUpActivationDelay, 3.8f - 2.4f * t);
  atLeast(raceStartHandicap, 0.88f + 0.12f * t);
  upgradeDifficultySpeedScale = isDragRace ? 1.06f + 0.18f * t : 1.12f + 0.28f * t;
  upgradeDifficultyAccelScale = isDragRace ? 1.08f + 0.20f * t : 1.16f + 0.34f * t;
  atLeast(maxCatchUpSpeedMult, 1.28f + 0.20f * t);
  atLeast(maxCatchUpTorqueMult, 1.48f + 0.37f * t);
  atMost(catchUpLightDistance, 12);
  atMost(catchUpModerateDistance, 24);
  atMost(catchUpAggressiveDistance, 42);
}

void VKX_AIRacingEnhancements::PrepareCar() {
  if (aiController) {
    aiController->lateralLaneOffset = startingLaneOffset;
    aiController->cornerSpeedGripFactor =
        playerUpgradeDeficit < 1 ? glm::clamp(handlingMultiplier, 0.9f, 1.12f)
                                 : baseGrip + extraGrip * Clamp01(float(playerUpgradeDeficit) / fullGripDeficit);
  }
  if (!carController) return;
  VKX_CarControllerV3& car = *carController;
  car.ABS = car.TCS = true;
  car.ESP = false;
  // The gears fit the speed that the car reaches by itself. Temporary help only stretches the last one.
  const float wanted = originalMaxSpeed * baseSpeedMultiplier * upgradeDifficultySpeedScale;
  car.maxspeed = wanted;
  car.autoGenerateGearCurves = true;
  car.SetTorqueCurves();
  car.autoGenerateGearCurves = car.autoGenerateTargetSpeedsForChangingGear = false;
  car.gearShiftingThreshold = 0.5f;
  for (size_t i = 0; i < car.targetSpeedForGear.size(); ++i)
    car.targetSpeedForGear[i] = upshiftSpeed * originalMaxSpeed * Clamp01(float(i + 1) / float(car.totalGears));
}

void VKX_AIRacingEnhancements::OnLateUpdate() {
  if (!isRacing || !carController || !carController->canControl) return;
  timeSinceRaceStart = float(Time::now - raceStartTime);
  inGracePeriod = timeSinceRaceStart < raceStartGracePeriod;
  if (timeSinceRaceStart > raceStartEqualAccel) carController->TCS = false;

  distanceToPlayer = playerTransform ? DistanceTo(*playerTransform) : 0;
  FindPlaces();
  isAheadOfPlayer = currentRacePosition < playerRacePosition;

  if (isAheadOfPlayer) {
    HoldBack();
  } else if (timeSinceRaceStart > catchUpActivationDelay) {
    StepCatchUpState();
    CatchUp();
  } else {
    currentCatchUpState = CatchUpState::None;
    targetSpeedMult = targetTorqueMult = 1;
  }
  if (enableSlipstream) UpdateSlipstreamBonus();
  ApplyMultipliers();
  KeepPace();
  if (enableCatchUp && currentCatchUpState == CatchUpState::Emergency && !isAheadOfPlayer) PushInEmergency();

  if (enableSmartBoost) BoostSmartly();
  if (enableMistakeReduction) LengthenRays();
  if (++updateCounter >= AICheckInterval && enableAICompetition) {
    updateCounter = 0;
    Compete();
  }
  if (enableDefensiveDriving) Defend();
  if (enableSlipstream && !isDefending) SeekSlipstream();
  ChangeLane();
}

float VKX_AIRacingEnhancements::DistanceTo(const Transform& other) const {
  return glm::distance(other.WorldPosition(), transform->WorldPosition());
}

float VKX_AIRacingEnhancements::SideOf(const Transform& other) const {
  return glm::dot(other.WorldPosition() - transform->WorldPosition(), transform->Right());
}

float VKX_AIRacingEnhancements::AngleTo(const Transform& other) const {
  const vec3 way = other.WorldPosition() - transform->WorldPosition();
  const float length = glm::length(way);
  if (length < 1e-5f) return 0;
  return glm::degrees(std::acos(glm::clamp(glm::dot(way / length, transform->Forward()), -1.f, 1.f)));
}
