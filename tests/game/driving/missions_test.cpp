#include <gtest/gtest.h>

#include "engine/scene/App.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/player/missions/MissionRawData.h"
#include "tests/game/driving/missions/Catalogue.h"

// A typo in the game's data only causes a line in the log, which may go unnoticed.
TEST(Missions, LoadWithoutErrors) {
  TestApp app;
  MissionDataManager::Instance();  // logs once that there are no bundles
  std::string complaints;
  const int hook = AddLogHook(
      [&](LogLevel level, const std::string& text, const std::string&) {
        if (level >= LogLevel::Error) complaints += text + "\n";
      },
      true);
  FillCatalogue();
  RemoveLogHook(hook);
  EXPECT_EQ(complaints, "");

  // Unknown conditions of a single rival are ignored without a line in the log.
  const Json names = ParseJson(Content::ReadOrThrow("bundles/gamedata/MissionData.json"), "missions").flatten();
  for (const auto& [path, name] : names.items())
    if (path.find("/AISettings/") != path.npos && path.ends_with("/key"))
      EXPECT_TRUE(Parse<ConditionType>(name.get<std::string>())) << name << " at " << path;
}

// Beginners drive both with their first car.
TEST(Missions, EventToursAllowAsMuchTimeAsTheFirstOnes) {
  TestApp app;
  const auto shortest = [](int zone) {
    float seconds = INFINITY;
    for (const SharedMission& mission : MissionsOf(zone))
      if (mission->mType == MissionType::Taxi && !mission->conditions.count(ConditionType::PlayerCarId))
        seconds = std::min(seconds, mission->Condition(ConditionType::Time));
    return seconds;
  };
  EXPECT_GE(shortest(-1), shortest(0));
}

TEST(Missions, ReadGoalsAndConditionsFromTheirData) {
  MissionRawData raw;
  FromText(R"({"Type": "Race", "MissionNumber": 3, "CostType": "Gas", "CostValue": 2,
               "Conditions": [{"key": "Time", "value": 90}, {"key": "PositionRewardsEnabled", "value": 1},
                              {"key": "NoSuchThing", "value": 1}],
               "NpcAIConfigs": [{"NpcIndex": 0}, {"NpcIndex": 1, "AISettings": [{"key": "AIDifficulty", "value": 2}]}]})",
           "mission", raw);
  const MissionData mission(raw);
  EXPECT_EQ(mission.GetGoalContentText(), "90 sec");
  EXPECT_EQ(mission.GetPlaceText(), "Finish in the top 3 · 90 sec");
  EXPECT_EQ(mission.conditions.size(), 2u) << "unknown conditions are left out";
  ASSERT_EQ(mission.npcAIConfigs.size(), 1u) << "rivals without settings have no entry";
  EXPECT_EQ(mission.npcAIConfigs.at(1).at(ConditionType::AIDifficulty), 2);

  const PositionRewardConfig places = PositionRewardConfig::FromMissionData(mission);
  for (const auto& [place, share] : {std::pair(1, 1.f), {2, 0.75f}, {3, 0.5f}, {4, 0.f}}) {
    EXPECT_EQ(places.GetMultiplierForPosition(place), share) << place;
    EXPECT_EQ(places.QualifiesForProgression(place), place <= 3) << place;
  }
  raw.Conditions.push_back(raw.Conditions[0]);
  EXPECT_THROW(MissionData{raw}, std::runtime_error) << "duplicate conditions are an error";
}
