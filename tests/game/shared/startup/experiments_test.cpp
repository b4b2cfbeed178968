#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/shared/analytics/performance/PerfConfig.h"
#include "game/shared/device/performance/AdaptiveResolution.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/StepUntil.h"

namespace {

// Starts the game with these remote values, for a new player or for one who has played before.
void StartWith(TestApp& app, const Json& remote, bool playedBefore) {
  Files::Write(Files::DataFolder() / "remote.json", remote.dump());
  if (playedBefore) Preferences::SetInt("firstSession", 0);
  App::Start();
  const auto known = [] {
    return QvGameManager::Available() &&
           QvGameManager::Instance()->remoteConfigInitialized() == RemoteConfigStatus::Success;
  };
  ASSERT_TRUE(StepUntil(app, known));
  app.Step();
}

const Json mapping = Json::parse(R"([
  {"experiment": "z1", "stringname": "UseGuideline"},
  {"experiment": "z2", "stringname": "newThing", "onlyNewUsers": true},
  {"experiment": "z3", "stringname": "broken"}])");

}  // namespace

TEST(RemoteValues, AnInvalidValueAffectsOnlyItself) {
  TestApp app;
  StartWith(app,
            {{"showAdsLevel", 25},
             {"OnlineRoomSize", "many"},
             {"iapStarterTest", 99'999'999'999},
             {"PingCooldown", "3"},
             {"UseNewShop2025", false},
             {"MinimumSpace", "lots"},
             {"EventSendProbabilityJson", "{"},
             {"chestRareDiscoveryChance", 0.5}},
            false);
  const QvGameManager& manager = *QvGameManager::Instance();
  const RemoteValues usual;
  EXPECT_EQ(manager.showAdsLevel, 25);
  EXPECT_EQ(manager.showAdsLevelBanners, 25) << "follows showAdsLevel unless it is set itself";
  EXPECT_EQ(manager.OnlineRoomSize, usual.OnlineRoomSize);
  EXPECT_EQ(manager.iapStarterTest, usual.iapStarterTest);
  EXPECT_EQ(manager.PingCooldown, 3);
  EXPECT_FALSE(manager.UseNewShop2025);
  EXPECT_EQ(manager.minimumSpace, usual.minimumSpace);
  EXPECT_EQ(manager.chestRareDiscoveryChance, 0.5f);
  EXPECT_EQ(manager.OnlineRaceCoinsReward, usual.OnlineRaceCoinsReward) << "this value was not sent";
  EXPECT_EQ(manager.SanityCheck, 99) << "all values have to be read";
}

// If a name is misspelt, the game keeps its own value, and nothing reports that.
TEST(RemoteValues, ContentSetsOnlyKnownValues) {
  TestApp app;
  const Json remote = ParseJson(Content::Read("settings/remote.json").value_or("{}"), "settings/remote.json");
  std::set<std::string> known = {AdaptiveResolutionController::RemoteDisableKey, PerfConfig::KEY};
  RemoteValues values;
  EachField([&](const char* member, auto, auto) { known.insert(RemoteKeyOf(member)); }, &values);
  for (const Json& experiment : remote.at("experimentMapping")) {
    const auto name = experiment.at("stringname").get<std::string>();
    EXPECT_TRUE(remote.contains(name)) << name << " is an experiment without a value";
    known.insert(name);
  }
  for (const auto& [key, value] : remote.items()) EXPECT_TRUE(known.contains(key)) << key;
}

TEST(Experiments, NewPlayersKeepTheirVariant) {
  TestApp app;
  StartWith(app, {{"experimentMapping", mapping}, {"UseGuideline", 1}, {"newThing", 2}, {"broken", "x"}}, false);
  QvGameManager& manager = *QvGameManager::Instance();
  EXPECT_EQ(manager.GetExperimentValue("useguideline"), 1);
  EXPECT_EQ(manager.GetExperimentValue("newThing"), 2);
  EXPECT_EQ(manager.GetExperimentValue("broken"), 0);
  EXPECT_EQ(manager.GetExperimentValue("unknown"), 0);
  EXPECT_EQ(manager.GetExperimentOverride("newThing"), 2);
  EXPECT_TRUE(QvGameManager::Rconfig().starts_with("_A_0_B_0"));
  EXPECT_TRUE(QvGameManager::Rconfig().ends_with("_Z1_1_Z2_2"));
  manager.IsOfflineMode = true;
  EXPECT_EQ(manager.GetExperimentValue("UseGuideline"), 1) << "from the last run online";
}

TEST(Experiments, ExistingPlayersSkipExperimentsForNewPlayers) {
  TestApp app;
  StartWith(app, {{"experimentMapping", mapping}, {"UseGuideline", 1}, {"newThing", 2}}, true);
  EXPECT_EQ(QvGameManager::Instance()->GetExperimentValue("UseGuideline"), 1);
  EXPECT_EQ(QvGameManager::Instance()->GetExperimentValue("newThing"), 0);
}
