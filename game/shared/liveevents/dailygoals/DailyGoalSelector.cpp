#include "game/shared/liveevents/dailygoals/DailyGoalSelector.h"

#include <filesystem>

#include "game/shared/liveevents/dailygoals/PlayerActivity.h"

namespace StandardModules::DailyGoals {
namespace {

using Definitions = std::vector<const DailyGoalDefinition*>;

bool HasSufficientHistory(const DailyGoalDefinition& definition) {
  return DailyGoalRunHistory::GetSampleCount(definition.historyMetric) >=
         DailyGoalConfig::MinHistoryRunsFor(definition);
}

// A personal goal needs some earlier rounds. Until then, its fixed fallback is offered, if it has one.
const DailyGoalDefinition* Resolve(const DailyGoalConfigData& config, const DailyGoalDefinition& definition) {
  if (definition.targetSource == DailyGoalTargetSource::Fixed || HasSufficientHistory(definition)) return &definition;
  if (definition.fallbackGoalId.empty()) return nullptr;
  for (const DailyGoalDefinition& other : config.goalPool)
    if (other.goalId == definition.fallbackGoalId)
      return other.targetSource == DailyGoalTargetSource::Fixed ? &other : nullptr;
  return nullptr;
}

bool IsEligible(const DailyGoalConfigData& config, const DailyGoalDefinition& definition, int playerLevel,
                float engagementScore) {
  const float* threshold = Lookup(config.engagementConfig.tierThresholds, definition.tier);
  return DailyGoalEventDispatcher::IsHookRegistered(definition.goalHook) &&
         (definition.minLevel < 1 || playerLevel >= definition.minLevel) &&
         (definition.maxLevel < 1 || playerLevel <= definition.maxLevel) &&
         (!threshold || engagementScore >= *threshold);
}

Definitions GetEligibleDefinitions(const DailyGoalConfigData& config, int playerLevel, float engagementScore) {
  Definitions eligible;
  std::set<std::string> ids;
  for (const DailyGoalDefinition& definition : config.goalPool) {
    const DailyGoalDefinition* resolved = Resolve(config, definition);
    if (!resolved || !IsEligible(config, *resolved, playerLevel, engagementScore)) continue;
    const bool isNew = ids.insert(resolved->goalId).second;
    if (isNew) eligible.push_back(resolved);
  }
  return eligible;
}

std::optional<int> ResolveTargetCount(const DailyGoalDefinition& definition, Random::Sequence& random) {
  if (definition.targetSource == DailyGoalTargetSource::Fixed)
    return random.Range(definition.goalCountMin, definition.goalCountMax + 1);
  const std::optional<int> reached = DailyGoalRunHistory::TryGetPercentile(
      definition.historyMetric, definition.percentile, DailyGoalConfig::MinHistoryRunsFor(definition));
  if (reached) return std::max(1, *reached);
  Log("[DailyGoals] Goal {} passed eligibility but its baseline could not be resolved; it will not be served.",
      definition.goalId);
  return {};
}

// Creates up to `count` goals from the wanted definitions, in order, and returns how many. Draw the target before the
// points, so that all versions of the game select the same targets.
template <class Wanted>
int AddGoals(std::vector<ActiveDailyGoal>& goals, const Definitions& definitions, const std::string& goalDate,
             Random::Sequence& random, int count, Wanted isWanted) {
  int added = 0;
  for (const DailyGoalDefinition* definition : definitions) {
    if (added >= count) break;
    if (!isWanted(*definition)) continue;
    const std::optional<int> target = ResolveTargetCount(*definition, random);
    if (!target) continue;
    goals.push_back({.uniqueId = definition->goalId + "_" + goalDate,
                     .goalId = definition->goalId,
                     .goalHook = definition->goalHook,
                     .goalCategory = definition->goalCategory,
                     .goalDate = goalDate,
                     .tier = definition->tier,
                     .targetCount = *target,
                     .pointReward = random.Range(definition->pointRewardMin, definition->pointRewardMax + 1),
                     .singleRound = definition->singleRound,
                     .progressMode = definition->progressMode,
                     .requiredMode = definition->requiredMode});
    ++added;
  }
  return added;
}

}  // namespace

float ActiveDailyGoal::NormalizedProgress() const {
  return targetCount < 1 ? 0 : std::clamp(float(CountedProgress()) / float(targetCount), 0.f, 1.f);
}

// FNV-1a over UTF-16 code units (the path converts to them), so that all versions of the game select the same goals.
int DailyGoalSelector::StableSeed(const std::string& value) {
  uint32_t hash = 2166136261;
  for (const char16_t unit : std::filesystem::path(value).u16string()) hash = (hash ^ unit) * 16777619;
  return int(hash);
}

std::vector<ActiveDailyGoal> DailyGoalSelector::SelectGoals(const DailyGoalConfigData& config,
                                                            const std::string& goalDate, int playerLevel,
                                                            float engagementScore) {
  Definitions eligible = GetEligibleDefinitions(config, playerLevel, engagementScore);
  Random::Sequence random(uint32_t(StableSeed(goalDate + std::to_string(playerLevel))));
  random.Shuffle(eligible);

  std::vector<ActiveDailyGoal> goals;
  static_assert(CountUpTo<DailyGoalSelectionMode::CategoryQuota>() == 2, "one mode here, the other one below");
  if (config.selectionMode == DailyGoalSelectionMode::Random) {
    AddGoals(goals, eligible, goalDate, random, config.goalsPerDay, [](const auto&) { return true; });
    return goals;
  }
  for (const auto& [category, count] : config.categoryQuotas) {
    const auto belongs = [&](const DailyGoalDefinition& definition) { return definition.goalCategory == category; };
    const int added = AddGoals(goals, eligible, goalDate, random, count, belongs);
    if (added < count)
      LogError(
          "[DailyGoals] Category '{}' asked for {} goals but only {} were eligible on {}; the remaining slots are "
          "empty.",
          category, count, added, goalDate);
  }
  return goals;
}

}  // namespace StandardModules::DailyGoals
