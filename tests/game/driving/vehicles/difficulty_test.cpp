#include <gtest/gtest.h>

#include "game/driving/vehicles/ai/AIDifficultyConfig.h"

namespace {

using Level = AIDifficultyConfig::DifficultyLevel;

AIDifficultyConfig Of(std::vector<std::pair<ConditionType, float>> conditions) {
  return AIDifficultyConfig::FromMissionConditions(Conditions(conditions.begin(), conditions.end()));
}

TEST(Difficulty, FollowsTheConditionsOfAMission) {
  TestApp app;
  const auto expect = [](const AIDifficultyConfig& config, Level level, float speed, const char* why) {
    EXPECT_EQ(config.difficulty, level) << why;
    EXPECT_EQ(config.speedMultiplier, speed) << why;
  };
  expect(Of({}), Level::Normal, 5, "nothing is set");
  expect(Of({{ConditionType::AIDifficulty, 2.9f}}), Level::Hard, 1.1f, "the level is rounded down");
  expect(Of({{ConditionType::AIDifficulty, 4}}), Level::Custom, 5, "no preset of that name");
  expect(Of({{ConditionType::AIDifficulty, 7}}), Level(7), 5, "an unknown level");
  expect(Of({{ConditionType::AIDifficulty, 1}, {ConditionType::AIHandlingMod, 0.7f}}), Level::Normal, 1,
         "a condition for handling keeps the preset's other values");
  expect(Of({{ConditionType::AISpeedMod, 1.3f}, {ConditionType::AIDifficulty, 3}}), Level::Custom, 1.3f,
         "a condition counts more than the preset");

  const AIDifficultyConfig hard = Of({{ConditionType::AIDifficulty, 2},
                                      {ConditionType::AIArchetype, 3},
                                      {ConditionType::AIAggression, 0.9f},
                                      {ConditionType::AISlipstream, 0.5f},
                                      {ConditionType::AIWaypointsBehindForMaxBoost, 2.5f}});
  EXPECT_EQ(hard.archetype, AIArchetypeType::Opportunistic);
  EXPECT_EQ(hard.minAggression, 0.9f);
  EXPECT_EQ(hard.maxAggression, 1);
  EXPECT_FALSE(hard.enableSlipstream);
  EXPECT_EQ(hard.waypointsBehindForMaxBoost, 2);
  EXPECT_EQ(Of({{ConditionType::AIWaypointsBehindForMaxBoost, 3.5f}}).waypointsBehindForMaxBoost, 4);
  EXPECT_EQ(AIDifficultyConfig(Level::Expert).ToString(),
            "[AIDifficulty: Expert, Speed: 1.20x, Boost: 70 %, Mistakes: 70 %]");
}

TEST(Difficulty, ARandomArchetypeKeepsThePersonality) {
  TestApp app;
  AIArchetypeConfig driver(AIArchetypeType::Aggressive);
  driver.ApplyArchetype(AIArchetypeType::Random);
  EXPECT_EQ(driver.ToString(), "[Random] Agg=85 %, Risk=80 %, Block=90 %");
  std::map<AIArchetypeType, int> drawn;
  for (int i = 0; i < 10000; ++i) ++drawn[AIArchetypeConfig::GetRandomArchetype()];
  for (const auto& [type, share] : {std::pair(AIArchetypeType::Aggressive, 0.30f),
                                    {AIArchetypeType::Conservative, 0.25f},
                                    {AIArchetypeType::Opportunistic, 0.30f},
                                    {AIArchetypeType::WildCard, 0.15f}})
    EXPECT_NEAR(float(drawn[type]) / 10000, share, 0.02f) << NameOf(type);
}

}  // namespace
