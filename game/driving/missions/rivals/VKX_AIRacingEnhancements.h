#pragma once
#include "game/driving/missions/rivals/RacePace.h"
#include "game/driving/vehicles/ai/AIDifficultyConfig.h"

class VKX_AICarController;
class VKX_AIWaypointsContainer;
class VKX_CarControllerV3;
class WayPointTracker;

// Shapes a race around the player. Attached to a rival, it compares the rival's progress with the player's, and makes
// the rival's car faster or slower to match. It also makes the rival use nitro and slipstream, overtake, and defend its
// place.
//   VKX_AIRacingEnhancements.cpp: set-up, start, each frame   RacePlaces.cpp: who is ahead
//   RaceSpeed.cpp: rubber banding, catching up, nitro         RaceLanes.cpp: slipstream, overtaking, defending
//
// Distances are metres, car speeds km/h, times seconds. Lane offsets are metres to the right of the middle of the road.
class VKX_AIRacingEnhancements : public Component {
 public:
  // Keep a rival from weaving while it overtakes, see GetStableAvoidSide().
  static constexpr float SIDE_CHANGE_COOLDOWN = 1.5f, SIDE_HYSTERESIS = 0.3f;
  static constexpr int AICheckInterval = 5;  // frames
  static constexpr float SLIPSTREAM_SEEK_DECISION_INTERVAL = 0.5f, DEFENDING_CHECK_INTERVAL = 0.25f;
  static constexpr float EXIT_HYSTERESIS = 0.75f;  // a level ends below this fraction of its distance
  static constexpr float FORCE_INTERVAL = 0.05f;
  static constexpr float nearestSlowdown = 20;   // metres ahead of the player from which a rival is held back, at least
  static constexpr float shortestSlowdown = 35;  // metres from there to the full slowdown, at least

  // How much help a rival gets, in steps.
  enum class CatchUpState { None, Light, Moderate, Aggressive, Emergency };

  // The kind of race. Set these before calling ApplyDifficultyConfig().
  bool isDragRace = false, isCircuitLoop = false, isBoss = false, withBoss = false;
  Ref<Transform> finishGoalTransform;

  // Settings. ApplyDifficultyConfig() replaces most of them with the mission's preset from
  // content/vehicles/difficulty.json.
  bool enableRubberBanding = true, enableCatchUp = true, enableSlipstream = true;
  float raceStartGracePeriod = 8;     // rivals aren't held back before this time
  float raceStartEqualAccel = 11;     // from the start signal to full power
  float catchUpActivationDelay = 10;  // rivals don't catch up before this time
  float raceStartHandicap = 0.65f;    // fraction of the car's speed and torque that is available at the start signal
  float slowdownStartDistance = 20;   // how far ahead of the player a rival starts to slow down
  float slowdownMaxDistance = 80;     // how far ahead of the player it is slowest
  float maxCatchUpSpeedMult = 1.2f;   // highest factor on the top speed of a rival behind the player
  float maxCatchUpTorqueMult = 1.4f;  // highest factor on the torque of a rival behind the player
  float emergencyForce = 12;          // m/s²
  float catchUpLightDistance = 20, catchUpModerateDistance = 40, catchUpAggressiveDistance = 60;
  float catchUpEmergencyDistance = 100;
  float catchUpLightIntensity = 0.25f, catchUpModerateIntensity = 0.5f, catchUpAggressiveIntensity = 0.75f;
  float slipstreamMaxDistance = 80, slipstreamMinDistance = 3;
  float slipstreamConeAngle = 45;  // degrees, from edge to edge
  float slipstreamMaxBonus = 1.25f, slipstreamBuildUpTime = 1.5f, slipstreamDecayTime = 0.8f;
  bool enableSmartBoost = true;
  float boostChance = 0.7f, boostCooldown = 3;
  float straightLineAngleThreshold = 15;  // degrees
  float overtakeDistanceThreshold = 25;
  bool enableMistakeReduction = true;
  float enhancedRayLengthMultiplier = 1.3f;
  bool enableAICompetition = true;
  float aiOvertakeDistance = 20, laneChangeSpeed = 3;
  float baseSpeedMultiplier = 1.3f, baseAccelMultiplier = 1.2f, handlingMultiplier = 1, transitionSpeed = 5;
  AIArchetypeType configuredArchetype = AIArchetypeType::Random;
  bool enableDefensiveDriving = true;
  // Stored with the other settings, but without effect so far: VKX_AICarController has its own rules for bends.
  float leaderSlowdownMultiplier = 0.78f, sharpTurnSpeedMultiplier = 0.85f, sharpTurnAngleThreshold = 37.5f;
  bool reduceSpeedOnSharpTurns = true, enablePositionBasedBehavior = true;

  // How the player's car compares with what the mission asks for
  int playerUpgradeDeficit = 0;           // upgrade levels that it lacks
  int playerUpgradeSurplus = 0;           // upgrade levels that it has beyond that
  float upgradeDifficultySpeedScale = 1;  // how much faster a deficit makes the rival
  float upgradeDifficultyAccelScale = 1;  // how much stronger a deficit makes the rival's engine

  // State of the race
  static inline std::vector<Ref<VKX_AIRacingEnhancements>> allAIRacers;  // all rivals in the scene at the last start
  bool isRacing = false;
  double raceStartTime = 0;
  float timeSinceRaceStart = 0;
  bool inGracePeriod = false;
  int currentRacePosition = 0, playerRacePosition = 1, totalRacers = 1;
  bool isLeading = false, isAheadOfPlayer = false;
  Ref<Transform> leaderTransform;  // null if this rival leads
  float distanceToPlayer = 0, distanceToLeader = 0;
  float playerWaypointsPassed = 0;
  int cachedPlayerWaypointCount = 0, lastPlayerWaypointIndex = -1, lastPlayerLap = 0;

  CatchUpState currentCatchUpState = CatchUpState::None;
  float targetSpeedMult = 1, targetTorqueMult = 1, currentSpeedMult = 1, currentTorqueMult = 1;
  float currentSlipstreamBonus = 1;

  float slipstreamStrength = 0;  // 0 to 1
  std::string slipstreamTarget = "None";
  bool isSeekingSlipstream = false;
  Ref<Transform> slipstreamSeekTarget;
  double lastSlipstreamSeekDecisionTime = 0;

  float startingLaneOffset = 0, baseLanePreference = 0, currentLaneOffset = 0, targetLaneOffset = 0;
  float defendingTargetOffset = 0;
  int preferredAvoidSide = 0;  // 1: right, −1: left
  double lastSideChangeTime = 0;
  bool isDefending = false;
  double lastDefendingCheckTime = 0;

  double lastBoostTime = -10;
  std::string lastBoostReason;
  float forceTimer = 0;
  int updateCounter = 0;

  AIDifficultyConfig storedDifficultyConfig;
  AIArchetypeConfig archetypeConfig;
  AIArchetypeType resolvedArchetype = AIArchetypeType::Random;

  // The car's own values, without any help
  float originalMaxSpeed = 0, originalEngineTorque = 0, originalSteerAngle = 0;
  float originalFullLock = 0;  // orgSteerAngle, from which the car computes its steering angle
  bool hasStoredOriginalStats = false;
  int baseTightRayLength = 0, baseWideRayLength = 0;

  // Initialize() and StartRacing() store the car's current values as its own. Call StopRacing() after each race.
  // Otherwise the help from that race is added to that of the next one.
  void Initialize(Transform* player, WayPointTracker* playerTracker, VKX_CarControllerV3* playerCar);
  void ApplyDifficultyConfig(const AIDifficultyConfig& config);
  void SetStartingLaneOffset(int gridPosition);
  void StartRacing();
  void StopRacing();
  void RestoreOriginalCarStats();
  int GetCurrentRacePosition() const { return currentRacePosition; }
  bool IsRacing() const { return isRacing; }
  float GetDistanceToPlayer() const { return distanceToPlayer; }

  void OnLateUpdate() override;
  void OnDisable() override { RestoreOriginalCarStats(); }
  MEMBERS(VKX_AIRacingEnhancements, Component, isDragRace, isCircuitLoop, finishGoalTransform)

 private:
  void StoreOriginalCarStats();
  void ResolveArchetype();
  void ScaleToPlayerUpgrades();
  void PrepareCar();

  float Progress(float passed, int waypoint, const Transform& car, const VKX_AIWaypointsContainer* course) const;
  float OwnProgress();
  float PlayerProgress();
  void CountPlayerWaypoints();
  const VKX_AIWaypointsContainer* Course();
  const VKX_AIWaypointsContainer* PlayerCourse();
  void FindPlaces();

  void HoldBack();
  void MatchWeakCar(float ownTopSpeed);
  void LetPlayerCatchUp(float ownTopSpeed);
  void StepCatchUpState();
  void CatchUp();
  float FractionDone();  // 0 to 1
  void ApplyMultipliers();
  int Laps() const;
  void PlanRace();
  void KeepPace();
  void PushInEmergency();
  void BoostSmartly();
  bool OnStraight();
  void LengthenRays();

  float SlipstreamOf(const Transform& other, const VKX_CarControllerV3& car) const;  // speed factor, at least 1
  void UpdateSlipstreamBonus();
  void SeekSlipstream();
  void Compete();
  void Defend();
  int GetStableAvoidSide(float currentSide);
  void ChangeLane();

  // Calls `use(VKX_AIRacingEnhancements&)` for every other rival in the race.
  template <class F>
  void EachRival(F&& use) {
    for (const auto& racer : allAIRacers)
      if (racer && racer != this && racer->isRacing) use(*racer);
  }
  float DistanceTo(const Transform& other) const;
  float SideOf(const Transform& other) const;   // metres to the right of this car
  float AngleTo(const Transform& other) const;  // degrees from straight ahead; 0 if both are at the same position

  Ref<VKX_AICarController> aiController;
  Ref<VKX_CarControllerV3> carController, playerCarController;
  Ref<Transform> playerTransform;
  Ref<WayPointTracker> playerWaypointTracker;
  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  RacePace pace;
};
