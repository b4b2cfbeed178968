#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

REGISTER(VKX_AIRacingEnhancements)

namespace {

constexpr int levelsOfTier = 8;                       // a car one tier too low counts as this many levels too weak
constexpr float hopelessDeficit = 6;                  // levels from which he is as strong as he gets
constexpr float surestDeficit = 8;                    // levels from which he counts on the most grip
constexpr float sureGrip = 1.06f, extraGrip = 0.14f;  // against a weak player: how much grip he counts on, and more
constexpr float gearChange = 0.9f;  // share of a gear's top speed; Gearbox() changes up a little below it

// Where a mission gives this driver a temper of his own, it replaces that of his archetype.
void TakeOverrides(AIArchetypeConfig& temper, const AIDifficultyConfig& config) {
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
  for (const auto& [value, own] : overrides)
    if (own >= 0) temper.*value = own;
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
  // RacingTrack has just set them anew: those that LengthenRays() left would grow from race to race.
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
  constexpr float ofSpeed = 0.15f, ofTorque = 0.2f;  // shares of the help in a preset that he really gets
  maxCatchUpSpeedMult = glm::clamp(1 + (config.catchUpBoost - 1) * ofSpeed, 1.f, 1.5f);
  maxCatchUpTorqueMult = glm::clamp(1 + (config.catchUpTorqueMultiplier - 1) * ofTorque, 1.f, 2.f);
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

// Everybody begins in the middle of the road: drivers keep their lanes themselves.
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
  GateByPlayerUpgrades();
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
  TakeOverrides(archetypeConfig, storedDifficultyConfig);
  if (aiController) aiController->archetype = archetypeConfig;
}

// A player with a weaker car than the mission asks for meets stronger rivals; one who is well prepared is pressed less.
// After a change of these numbers, let `bench/races` tell how often the races are won.
void VKX_AIRacingEnhancements::GateByPlayerUpgrades() {
  playerUpgradeDeficit = playerUpgradeSurplus = 0;
  upgradeDifficultySpeedScale = upgradeDifficultyAccelScale = 1;
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const SharedMission mission = ThisDrive().currentMissionData;
  if (!mission || !player || InFirstSteps(mission->markerType)) return;

  const int level = player->GetCurrentCarLevel(), tier = std::max(player->GetCurrentCarTier(), 0);
  const int asked = std::max({0, LookupOr(mission->requires_, UpgradeType::Upgrade, 0),
                              LookupOr(mission->recommends, UpgradeType::Upgrade, 0)});
  const int tiersShort = std::max(0, LookupOr(mission->requires_, UpgradeType::Tier, 0) - tier);
  playerUpgradeDeficit = levelsOfTier * tiersShort + std::max(0, asked - level);
  const auto atMost = [](float& value, float limit) { value = std::min(value, limit); };
  const auto atLeast = [](float& value, float limit) { value = std::max(value, limit); };

  if (playerUpgradeDeficit == 0) {
    playerUpgradeSurplus = std::max(0, level - asked);
    if (isDragRace) return;
    // These two change nothing as long as `nearestSlowdown` and `shortestSlowdown` ask for more.
    atMost(slowdownStartDistance, 14);
    atMost(slowdownMaxDistance, 52);
    atMost(catchUpActivationDelay, 5.5f);
    atMost(catchUpLightDistance, 16);
    atMost(catchUpModerateDistance, 34);
    atMost(catchUpAggressiveDistance, 58);
    return;
  }

  // From 0, as asked, to 1, hopeless: the values below move with it.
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
                                 : sureGrip + extraGrip * Clamp01(float(playerUpgradeDeficit) / surestDeficit);
  }
  if (!carController) return;
  VKX_CarControllerV3& car = *carController;
  car.ABS = car.TCS = true;
  car.ESP = false;
  // The gears are made for the speed that he has by himself. What helps him for a while changes only the last one.
  const float own = originalMaxSpeed * baseSpeedMultiplier * upgradeDifficultySpeedScale;
  car.maxspeed = own;
  car.autoGenerateGearCurves = true;
  car.SetTorqueCurves();
  car.autoGenerateGearCurves = car.autoGenerateTargetSpeedsForChangingGear = false;
  car.gearShiftingThreshold = 0.5f;
  for (size_t i = 0; i < car.targetSpeedForGear.size(); ++i)
    car.targetSpeedForGear[i] = gearChange * originalMaxSpeed * Clamp01(float(i + 1) / float(car.totalGears));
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
  if (enableSlipstream) FeelSlipstream();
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
