#include "game/driving/vehicles/ai/AIDifficultyConfig.h"

#include "engine/assets/Content.h"
#include "engine/base/Format.h"

namespace {

// Overwrites values of the record with those that `file` lists for `preset`. Each type of record has one file, which is
// only read once.
template <class Record, class Preset>
void Overlay(Record& record, const char* file, Preset preset) {
  static const Json presets = [&] {
    Json read = Json::object();
    Guard("[AIDifficulty]", [&] { read = ParseJson(Content::ReadOrThrow(file), file); });
    return read;
  }();
  const auto values = presets.find(std::string(NameOf(preset)));
  if (values == presets.end()) return LogError("[AIDifficulty] {} has no \"{}\"", file, NameOf(preset));
  for (const std::string& error : FromJson(*values, record)) LogError("[AIDifficulty] {}: {}", file, error);
}

using Config = AIDifficultyConfig;

enum class Use {
  Always,
  Custom,      // also changes the race's difficulty level to Custom
  WholeRaces,  // ignored if it is set for a single driver
};

// Which field of the config is set by a mission's condition.
struct Rule {
  ConditionType condition;
  std::variant<float Config::*, bool Config::*> field;
  Use use = Use::Always;
};

constexpr Rule rules[] = {{ConditionType::AISpeedMod, &Config::speedMultiplier, Use::Custom},
                          {ConditionType::AIAccelMod, &Config::accelerationMultiplier, Use::Custom},
                          {ConditionType::AIHandlingMod, &Config::handlingMultiplier},
                          {ConditionType::AICatchUpBoost, &Config::catchUpBoost},
                          {ConditionType::AILeadSlowdown, &Config::leadSlowdown},
                          {ConditionType::AILeadSlowdownStartDistance, &Config::leadSlowdownStartDistance},
                          {ConditionType::AILeadSlowdownMaxDistance, &Config::leadSlowdownMaxDistance},
                          {ConditionType::AIBoostChance, &Config::boostChance, Use::Custom},
                          {ConditionType::AIBoostCooldown, &Config::boostCooldown},
                          {ConditionType::AIMistakeReduction, &Config::mistakeReduction, Use::Custom},
                          {ConditionType::AIEmergencyCatchUp, &Config::enableEmergencyCatchUp, Use::Custom},
                          {ConditionType::AITeleportDistance, &Config::teleportDistance},
                          {ConditionType::AIEmergencyBoost, &Config::emergencySpeedBoost},
                          {ConditionType::AISlipstream, &Config::enableSlipstream, Use::Custom},
                          {ConditionType::AISlipstreamBonus, &Config::slipstreamBonus},
                          {ConditionType::AIOverrideTurnBraking, &Config::overrideTurnBraking, Use::Custom},
                          {ConditionType::AICatchUpTorqueMult, &Config::catchUpTorqueMultiplier},
                          {ConditionType::AITorqueBoostDistance, &Config::torqueBoostDistance},
                          {ConditionType::AIMinCatchUpSpeed, &Config::minCatchUpSpeedMPH, Use::Custom},
                          {ConditionType::AIMaxCatchUpSpeed, &Config::maxCatchUpSpeedMPH, Use::Custom},
                          {ConditionType::AIPositionBehavior, &Config::enablePositionBasedBehavior},
                          {ConditionType::AIDefensiveDriving, &Config::enableDefensiveDriving},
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
                          {ConditionType::AISmartBoost, &Config::useSmartBoost},
                          {ConditionType::AICompetition, &Config::enableAICompetition},
                          {ConditionType::AIReduceSpeedOnTurns, &Config::reduceSpeedOnTurns},
                          {ConditionType::AISharpTurnSpeed, &Config::sharpTurnSpeedMultiplier, Use::WholeRaces},
                          {ConditionType::AISteeringSensitivity, &Config::steeringSensitivity, Use::WholeRaces},
                          {ConditionType::AIRaceStartGracePeriod, &Config::raceStartGracePeriod},
                          {ConditionType::AIDistanceForMaxBoost, &Config::distanceForMaxBoost},
                          {ConditionType::AIRaceStartEqualAccel, &Config::raceStartEqualAccel},
                          {ConditionType::AICatchUpActivationDelay, &Config::catchUpActivationDelay},
                          {ConditionType::AIRaceStartHandicap, &Config::raceStartHandicap},
                          {ConditionType::AICatchUpLightDistance, &Config::catchUpLightDistance},
                          {ConditionType::AICatchUpModerateDistance, &Config::catchUpModerateDistance},
                          {ConditionType::AICatchUpAggressiveDistance, &Config::catchUpAggressiveDistance},
                          {ConditionType::AICatchUpEmergencyDistance, &Config::catchUpEmergencyDistance},
                          {ConditionType::AICatchUpLightIntensity, &Config::catchUpLightIntensity},
                          {ConditionType::AICatchUpModerateIntensity, &Config::catchUpModerateIntensity},
                          {ConditionType::AICatchUpAggressiveIntensity, &Config::catchUpAggressiveIntensity}};

// Each condition that tunes computer drivers needs a rule above, or is read by one of the functions below.
constexpr bool ReadsEveryCondition() {
  using enum ConditionType;
  for (int i = int(AIDifficulty); i < int(PositionRewardsEnabled); ++i) {
    const auto type = ConditionType(i);
    if (!IsOneOf(type, {AIDifficulty, AIAggression, AIArchetype, AIWaypointsBehindForMaxBoost}) &&
        std::ranges::find(rules, type, &Rule::condition) == std::end(rules))
      return false;
  }
  return true;
}
static_assert(ReadsEveryCondition());

bool CountsForOneDriver(ConditionType condition) {
  using enum ConditionType;
  const auto rule = std::ranges::find(rules, condition, &Rule::condition);
  if (rule != std::end(rules)) return rule->use != Use::WholeRaces;
  return IsOneOf(condition, {AIDifficulty, AIAggression, AIWaypointsBehindForMaxBoost});
}

void SetField(Config& config, const Rule& rule, float value) {
  if (const auto number = std::get_if<float Config::*>(&rule.field))
    config.*(*number) = value;
  else
    config.*std::get<bool Config::*>(rule.field) = value > 0.5f;
}

// Calls `use` with the value of a condition, if it is set.
template <class F>
void With(const Conditions& conditions, ConditionType condition, F&& use) {
  if (const auto found = conditions.find(condition); found != conditions.end()) use(found->second);
}

}  // namespace

void AIArchetypeConfig::ReadValues(AIArchetypeType type) { Overlay(*this, "vehicles/archetypes.json", type); }

void AIArchetypeConfig::ApplyArchetype(AIArchetypeType type) {
  archetype = type;
  if (type != AIArchetypeType::Random) ReadValues(type);
}

// Chances of 30, 25, 30 and 15 %. An archetype that isn't listed here is never drawn.
AIArchetypeType AIArchetypeConfig::GetRandomArchetype() {
  const float draw = Random::Value();
  if (draw < 0.3f) return AIArchetypeType::Aggressive;
  if (draw < 0.55f) return AIArchetypeType::Conservative;
  return draw < 0.85f ? AIArchetypeType::Opportunistic : AIArchetypeType::WildCard;
}

std::string AIArchetypeConfig::ToString() const {
  return Format("[{0}] Agg={1:P0}, Risk={2:P0}, Block={3:P0}", archetype, baseAggression, riskTolerance,
                blockingTendency);
}

void AIDifficultyConfig::ApplyPreset(DifficultyLevel level) {
  difficulty = level;
  if (level != DifficultyLevel::Custom) Overlay(*this, "vehicles/difficulty.json", level);
}

AIDifficultyConfig AIDifficultyConfig::FromMissionConditions(const Conditions& conditions) {
  AIDifficultyConfig config;
  // The preset comes first: each further condition replaces one of its values.
  With(conditions, ConditionType::AIDifficulty, [&](float value) { config.ApplyPreset(DifficultyLevel(int(value))); });
  for (const Rule& rule : rules)
    With(conditions, rule.condition, [&](float value) {
      SetField(config, rule, value);
      if (rule.use == Use::Custom) config.difficulty = DifficultyLevel::Custom;
    });
  With(conditions, ConditionType::AIAggression, [&](float value) {
    config.minAggression = value;
    config.maxAggression = std::min(value + 0.2f, 1.f);
  });
  With(conditions, ConditionType::AIArchetype, [&](float value) { config.archetype = AIArchetypeType(int(value)); });
  With(conditions, ConditionType::AIWaypointsBehindForMaxBoost,
       [&](float value) { config.waypointsBehindForMaxBoost = int(std::nearbyint(value)); });  // rounds halves to even
  return config;
}

// Deliberately differs from a whole race: the maximum aggression is lower, and waypoints are rounded down.
void AIDifficultyConfig::ApplyDriverConditions(const Conditions& driverConditions) {
  for (const auto& [condition, value] : driverConditions)
    if (!CountsForOneDriver(condition))
      LogWarning("[AIDifficulty] {} only counts for a whole race, not for one driver", NameOf(condition));
  With(driverConditions, ConditionType::AIDifficulty, [&](float value) { ApplyPreset(DifficultyLevel(int(value))); });
  for (const Rule& rule : rules)
    if (rule.use != Use::WholeRaces)
      With(driverConditions, rule.condition, [&](float value) { SetField(*this, rule, value); });
  With(driverConditions, ConditionType::AIAggression, [&](float value) {
    minAggression = value;
    maxAggression = std::min(value + 0.15f, 1.f);
  });
  With(driverConditions, ConditionType::AIWaypointsBehindForMaxBoost,
       [&](float value) { waypointsBehindForMaxBoost = int(value); });
  difficulty = DifficultyLevel::Custom;
}

std::string AIDifficultyConfig::ToString() const {
  return Format("[AIDifficulty: {0}, Speed: {1:F2}x, Boost: {2:P0}, Mistakes: {3:P0}]", difficulty, speedMultiplier,
                boostChance, mistakeReduction);
}
