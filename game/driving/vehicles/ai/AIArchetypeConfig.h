#pragma once
#include "game/Game.h"

enum class AIArchetypeType { Random, Aggressive, Conservative, Opportunistic, WildCard };

// The personality of one computer driver. The values of the archetypes are in content/vehicles/archetypes.json, which
// AIDifficultyConfig.cpp reads. Only some have an effect: VKX_AICarController.h lists them above its `archetype`.
struct AIArchetypeConfig {
  AIArchetypeType archetype = AIArchetypeType::Random;
  float baseAggression = 0.5f, riskTolerance = 0.5f, blockingTendency = 0.5f;
  float offensiveBoostChance = 0.5f, defensiveBoostChance = 0.5f, conserveBoostChance = 0.5f;
  float cornerSpeedMultiplier = 0.85f, mistakeProbability = 0.1f, slipstreamSeekTendency = 0.5f;
  float overtakeAggressiveness = 0.5f, patienceLevel = 0.5f, bumpingTendency = 0;

  AIArchetypeConfig() = default;
  explicit AIArchetypeConfig(AIArchetypeType type) { ApplyArchetype(type); }
  void ApplyArchetype(AIArchetypeType type);  // also sets `archetype`, unlike the next four; Random keeps the values
  void ApplyAggressiveArchetype() { ReadValues(AIArchetypeType::Aggressive); }
  void ApplyConservativeArchetype() { ReadValues(AIArchetypeType::Conservative); }
  void ApplyOpportunisticArchetype() { ReadValues(AIArchetypeType::Opportunistic); }
  void ApplyWildCardArchetype() { ReadValues(AIArchetypeType::WildCard); }
  static AIArchetypeType GetRandomArchetype();
  std::string ToString() const;

 private:
  void ReadValues(AIArchetypeType type);
};
FIELDS(AIArchetypeConfig, archetype, baseAggression, riskTolerance, blockingTendency, offensiveBoostChance,
       defensiveBoostChance, conserveBoostChance, cornerSpeedMultiplier, mistakeProbability, slipstreamSeekTendency,
       overtakeAggressiveness, patienceLevel, bumpingTendency)
