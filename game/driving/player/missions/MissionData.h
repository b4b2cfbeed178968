#pragma once
#include "game/driving/player/ResourceItem.h"

// Completed and Locked only say how a mission stands. The condition CustomMarkerIcon names a type by its number: a new
// one comes last.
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
// Players' records keep their progress by these numbers, and the boss races they have lost by these names: none is
// renamed, and a new one comes last.
enum class MissionMarkerType { Boss, Grind, Story, FreeRoam, Tutorial, Event, TutorialBoss, LiveRace };
constexpr int missionMarkerTypes = int(CountUpTo<MissionMarkerType::LiveRace>());
constexpr bool InFirstSteps(MissionMarkerType type) {
  return type == MissionMarkerType::Tutorial || type == MissionMarkerType::TutorialBoss;
}
constexpr bool IsBoss(MissionMarkerType type) {
  return type == MissionMarkerType::Boss || type == MissionMarkerType::TutorialBoss;
}
enum class UpgradeType { Tier, Upgrade };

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

// The conditions of a mission are numbers; this is what each of them says. Those from AIDifficulty up to
// PositionRewardsEnabled, which is none of them, tune the computer drivers, by what AIDifficultyConfig.cpp makes of
// each. Some have no effect so far: see AIDifficultyConfig.h.
enum class ConditionType {
  Time,      // seconds
  Distance,  // number of a gate, like Floor; the player reads its grade
  Speed,     // mph
  Passengers,
  TrackId,
  TutorialId,        // nothing reads it so far
  PlayerCarId,       // the car that is driven instead of the player's own
  RefreshTime,       // whatever its value: the first try of a day is free
  HidesUntil,        // PlayerInfo::carUpgradeTotal from which the map shows the mission
  Traffic,           // share of all traffic cars; missing: none
  CustomMarkerIcon,  // number of the type whose icon the map shows
  AllowNOS,          // 1: the player has nitro; 0 or missing: he has none
  AllowUpgrades,     // 1: his upgrades count; 0 or missing: they don't
  Floor,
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

// One mission. There is one shared record of each: a change is seen by everybody who holds it.
struct MissionData {
  int zoneId = -1;  // −1: it belongs to no zone
  MissionMarkerType markerType = MissionMarkerType::Boss;
  MissionType mType = MissionType::PickUp;
  int MissionNumber = 0;  // from 1 within its zone and marker type
  std::string description, titleText;
  std::string light;           // environment in which it is played; none: that of its course, or the day
  std::string people;          // template in passengers/ of those who want a ride; none: anybody
  std::vector<int> npcCarIds;  // the rivals, in grid order
  ResourceItem cost;
  Conditions conditions;
  Rewards rewards, oneTimeRewards;
  OrderedMap<UpgradeType, int> requires_, recommends;
  OrderedMap<int, Conditions> npcAIConfigs;  // of single rivals, by their place in npcCarIds
  bool IsMultiplayer = false, isLiveRace = false;

  MissionData() = default;
  explicit MissionData(const MissionRawData& raw);
  float Condition(ConditionType type, float otherwise = 0) const;
  bool AllowNOS() const { return Condition(ConditionType::AllowNOS) > 0.1f; }
  bool AllowUpgrades() const { return Condition(ConditionType::AllowUpgrades) > 0.1f; }
  bool HasCourse() const;  // rides and free roaming have none
  bool HasOneTimeReward() const { return !oneTimeRewards.empty(); }
  std::string BossName() const;  // most of their missions are called after them
  std::string GetGoalContentText() const;
  std::string GetObjectiveText() const;                 // the line that the driver reads
  std::string GetPlaceText() const;                     // which place wins, and in what time; only of races
  static std::string ConvertDistanceToTier(int value);  // the grade, "F" to "S+", for reaching this gate
};

using SharedMission = std::shared_ptr<MissionData>;

struct MissionDataUtil {
  static std::string ToDisplayString(MissionMarkerType type);
};

// What finishing second, third or fourth brings: a share of the reward (1 is all of it), and whether the player gets on
// to the next mission, which he does down to the place `progressThreshold`.
struct PositionRewardConfig {
  bool enabled = false;
  float position1stMult = 1, position2ndMult = 0, position3rdMult = 0, position4thMult = 0;
  int progressThreshold = 1;

  static PositionRewardConfig FromMissionData(const MissionData& mission);
  float GetMultiplierForPosition(int position) const;
  bool QualifiesForProgression(int position) const { return enabled ? position <= progressThreshold : position == 1; }
};
