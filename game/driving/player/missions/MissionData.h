#pragma once
#include "game/driving/player/ResourceItem.h"

// What the player has to do in a mission. Completed and Locked are states that the map shows, not types of missions.
// The condition CustomMarkerIcon contains these numbers, so add new types at the end.
enum class MissionType {
  PickUp,
  Taxi,
  Race,
  Speed,
  Obstacle,
  Boss,
  FreeRoam,
  Completed,
  Locked,
  TutorialBoss,
  FloorJump,
  DistanceJump
};
// The series that a mission belongs to. The map has one marker for each series, which leads through its missions one
// after the other. Grind missions are side missions.
// Save data contains these numbers and names, so don't rename any, and add new ones at the end.
enum class MissionMarkerType { Boss, Grind, Story, FreeRoam, Tutorial, Event, TutorialBoss, LiveRace };
constexpr int missionMarkerTypes = int(CountUpTo<MissionMarkerType::LiveRace>());
constexpr bool InFirstSteps(MissionMarkerType type) {
  return type == MissionMarkerType::Tutorial || type == MissionMarkerType::TutorialBoss;
}
constexpr bool IsBoss(MissionMarkerType type) {
  return type == MissionMarkerType::Boss || type == MissionMarkerType::TutorialBoss;
}
// What a mission can demand of the player's car
enum class UpgradeType {
  Tier,
  Upgrade  // the car's level
};

enum class GameEndReason {
  Success,
  SuccessOneTimeReward,
  TimeOver,
  LowSpeed,
  OpponentWon,
  WrongRoute,
  TutorialFailOffJump,
  Fallen,
  Crashed,
  DistanceFail,
  FloorFail,
  OnlineRaceWon,
  OnlineRaceLost
};

// The conditions of a mission, which are all numbers. Those that begin with AI tune the rivals: see
// AIDifficultyConfig.cpp, and its header for those that have no effect so far. For Position, see PositionRewardConfig,
// and for Pity, see PitySystem.h.
enum class ConditionType {
  Time,      // seconds
  Distance,  // for DistanceJump: number of the gate to reach, which the player sees as a grade
  Speed,     // mph
  Passengers,
  TrackId,
  TutorialId,        // has no effect so far
  PlayerCarId,       // the car to drive instead of the player's own
  RefreshTime,       // with any value, the first attempt of the day is free
  HidesUntil,        // the map hides the mission until PlayerInfo::carUpgradeTotal reaches this
  Traffic,           // fraction of all traffic cars; missing = no traffic
  CustomMarkerIcon,  // number of the MissionType whose icon the map shows
  AllowNOS,          // 1 = the player has nitro; 0 or missing = no nitro
  AllowUpgrades,     // 1 = the car's upgrades count; 0 or missing = they don't
  Floor,             // for FloorJump: the same as Distance
  AIDifficulty,
  AISpeedMod,
  AIAccelMod,
  AIHandlingMod,
  AICatchUpBoost,
  AILeadSlowdown,
  AILeadSlowdownStartDistance,
  AILeadSlowdownMaxDistance,
  AIBoostChance,
  AIBoostCooldown,
  AIMistakeReduction,
  AIAggression,
  AIEmergencyCatchUp,
  AITeleportDistance,
  AIEmergencyBoost,
  AISlipstream,
  AISlipstreamBonus,
  AIOverrideTurnBraking,
  AICatchUpTorqueMult,
  AITorqueBoostDistance,
  AIMinCatchUpSpeed,
  AIMaxCatchUpSpeed,
  AIArchetype,
  AIPositionBehavior,
  AIDefensiveDriving,
  AIBaseAggression,
  AIRiskTolerance,
  AIBlockingTendency,
  AIOffensiveBoost,
  AIDefensiveBoost,
  AICornerSpeed,
  AIMistakeChance,
  AISlipstreamSeeking,
  AIOvertakeAggression,
  AIPatience,
  AIBumpingTendency,
  AISmartBoost,
  AICompetition,
  AIReduceSpeedOnTurns,
  AISharpTurnSpeed,
  AISteeringSensitivity,
  AIWaypointsBehindForMaxBoost,
  AIRaceStartGracePeriod,
  AIDistanceForMaxBoost,
  AIRaceStartEqualAccel,
  AICatchUpActivationDelay,
  AIRaceStartHandicap,
  AICatchUpLightDistance,
  AICatchUpModerateDistance,
  AICatchUpAggressiveDistance,
  AICatchUpEmergencyDistance,
  AICatchUpLightIntensity,
  AICatchUpModerateIntensity,
  AICatchUpAggressiveIntensity,
  PositionRewardsEnabled,
  Position1stRewardMult,
  Position2ndRewardMult,
  Position3rdRewardMult,
  Position4thRewardMult,
  PositionProgressThreshold,
  PityEnabled,
  PityFailThreshold,
  PityDifficultyReduction
};
using Conditions = OrderedMap<ConditionType, float>;

struct MissionRawData;

// One mission. There is one shared instance of each, so a change is visible everywhere.
struct MissionData {
  int zoneId = -1;  // −1 = no zone
  MissionMarkerType markerType = MissionMarkerType::Boss;
  MissionType mType = MissionType::PickUp;
  int MissionNumber = 0;  // from 1, for each zone and marker type
  std::string description, titleText;
  std::string light;           // environment to play in; empty = that of the course, or "day"
  std::string people;          // template in passengers/ for the people who want a ride; empty = anybody
  std::vector<int> npcCarIds;  // the rivals, in grid order
  ResourceItem cost;
  Conditions conditions;
  Rewards rewards, oneTimeRewards;
  OrderedMap<UpgradeType, int> requires_, recommends;
  OrderedMap<int, Conditions> npcAIConfigs;  // for single rivals, by index in npcCarIds
  bool IsMultiplayer = false;                // the player is playing it online
  bool isLiveRace = false;                   // its marker offers live races against other players

  MissionData() = default;
  explicit MissionData(const MissionRawData& raw);
  float Condition(ConditionType type, float defaultValue = 0) const;
  bool AllowNOS() const { return Condition(ConditionType::AllowNOS) > 0.1f; }
  bool AllowUpgrades() const { return Condition(ConditionType::AllowUpgrades) > 0.1f; }
  bool HasCourse() const;  // false for rides and free roaming
  bool HasOneTimeReward() const { return !oneTimeRewards.empty(); }
  std::string BossName() const;                         // the mission's title, except in the tutorial
  std::string GetGoalContentText() const;               // the time limit, the speed or the grade to reach
  std::string GetObjectiveText() const;                 // shown while driving
  std::string GetPlaceText() const;                     // the place needed to win, and the time limit; only for races
  static std::string ConvertDistanceToTier(int value);  // the grade of this gate, "F" to "S+"
};

using SharedMission = std::shared_ptr<MissionData>;

struct MissionDataUtil {
  static std::string ToDisplayString(MissionMarkerType type);
};

// The rewards for each finishing place, as fractions of the full reward. Finishing in place `progressThreshold` or
// better counts as a win, and unlocks the next mission.
struct PositionRewardConfig {
  bool enabled = false;
  float position1stMult = 1, position2ndMult = 0, position3rdMult = 0, position4thMult = 0;
  int progressThreshold = 1;

  static PositionRewardConfig FromMissionData(const MissionData& mission);
  float GetMultiplierForPosition(int position) const;
  bool QualifiesForProgression(int position) const { return enabled ? position <= progressThreshold : position == 1; }
};
