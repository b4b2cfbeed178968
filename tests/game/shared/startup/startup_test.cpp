#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "engine/platform/WebRequest.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/SceneLight.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Answers.h"
#include "services/Settings.h"
#include "tests/StepUntil.h"
#include "tests/WriteBlocker.h"

using StandardModules::Utils::QvFiles::Crypto;

namespace {

// Starts the game as a player does, up to the main scene, with a fake clock.
class Start {
 public:
  explicit Start(const std::string& file = "remote.json", const std::string& content = "{}") {
    Files::Write(Files::DataFolder() / file, content);
    hook = AddLogHook([this](LogLevel, const std::string& text, const std::string&) {
      if (text.starts_with("Current stage: ")) stages.push_back(text.substr(15));
    });
    App::Start();
  }
  ~Start() { RemoveLogHook(hook); }

  bool Arrives(float seconds) { return StepUntil(app, &Arrived, seconds); }
  static bool Arrived() { return Scene::Active() && Scene::Active()->name == "game_base"; }

  std::vector<std::string> stages;
  TestApp app;

 private:
  int hook;
};

}  // namespace

TEST(Startup, GoesThroughItsStagesOnceAndInOrder) {
  Start start;
  ASSERT_TRUE(start.Arrives(20));
  start.app.Run(1);
  EXPECT_EQ(start.stages,
            (std::vector<std::string>{"GameManagerInit", "FirebaseDeps", "RemoteConfig", "ConnectionCheck", "Ump",
                                      "TrackingPrompt", "VersionCheck", "AssetBundleInit", "AttributionPartnerInit",
                                      "AuthCheck", "LoadSaveData", "LoadMainScene", "SignInPrompt", "EnterMainScene",
                                      "PurchaserInit", "AdManagerInit", "SetIOSSpotlight", "EndOfStartup"}));
  EXPECT_FALSE(QvGameManager::Instance()->IsOfflineMode);
  AssetManager* assets = AssetManager::Instance();
  for (const TextAsset& data : {assets->LoadMissionDataInfo(), assets->LoadCratesData(), assets->LoadRacePassData(),
                                assets->LoadRemoteCarDataInfo(), assets->LoadIapData()})
    EXPECT_TRUE(data);
}

TEST(Startup, ReportsNewPlayersAndStoresDeviceInfo) {
  Start start("remote.json", R"({"DeviceInfoEnabled": true})");
  int told = 0;
  Object listener;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(
      &listener, [&](const StandardModule::PlayerStat& stat) { told += stat.type == "new_user"; });
  ASSERT_TRUE(start.Arrives(20));
  start.app.Run(1);
  EXPECT_EQ(told, 1);
  EXPECT_TRUE(SaveFileManager::IsSet("deviceInfo", SaveFileManager::MetaFile));
}

TEST(Startup, LoadsMissionsDespiteAWrongRemoteCatalogue) {
  std::string catalogue = RemoteAssetBundleHandler::BuiltIn();
  const std::string missions = "\"gamedata\"";
  for (size_t at; (at = catalogue.find(missions)) != std::string::npos;)
    catalogue.replace(at, missions.size(), "\"misspelt\"");
  ASSERT_NE(catalogue, RemoteAssetBundleHandler::BuiltIn()) << "the missions are in another bundle now";
  Start start("remote.json", Json{{"RemoteAssetBundles", catalogue}}.dump());
  ASSERT_TRUE(start.Arrives(20));
  EXPECT_TRUE(AssetManager::Instance()->LoadMissionDataInfo());
}

// A folder that can't be written any more, such as on a disk that the system has made read-only.
TEST(Startup, ReportsOnceThatSavingFails) {
  Start start;
  ASSERT_TRUE(start.Arrives(20));
  SaveFileManager::FinishSaving();
  const auto earn = [&] {
    PlayerInfo::Instance()->AddCurrency(ResourceType::Coin, 1);
    for (int frame = 0; frame < 10; ++frame) {
      start.app.Step();
      SaveFileManager::FinishSaving();
    }
  };
  const WriteBlocker space(Files::DataFolder() / "SpaceCheck"), record(Files::DataFolder() / "CarSave");
  earn();
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_EQ(SystemDialog::Current()->title, "No access");
  SystemDialog::Answer(0);
  earn();
  EXPECT_FALSE(SystemDialog::Current());
}

TEST(Startup, NeedsNoNetwork) {
  Device::EditProfile().connectivity = Connectivity::None;
  Start start;
  EXPECT_TRUE(start.Arrives(3)) << "stuck in " << start.stages.back();
  EXPECT_TRUE(QvGameManager::Instance()->IsOfflineMode);
  EXPECT_FALSE(SystemDialog::Current());
}

TEST(Startup, DoesNotWaitForFailedServices) {
  Answers::Of("cloud") = {.failure = "out of order"};
  Start start;
  EXPECT_TRUE(start.Arrives(3)) << "stuck in " << start.stages.back();
}

// The ads start some ten seconds after the game.
TEST(Startup, StartsTheAdsDespiteAPoorConnection) {
  Answers::Of("remoteConfig") = {.failure = "out of order"};
  Start start;
  ASSERT_TRUE(start.Arrives(20));
  Device::EditProfile().connectivity = Connectivity::None;
  start.app.Run(12, 0.1f);
  Device::EditProfile().connectivity = Connectivity::Wifi;
  start.app.Run(12, 0.1f);
  EXPECT_TRUE(GameAdManager::Instance()->isAdSDKInitialized());
}

TEST(Startup, UsesThePreviousRemoteValuesIfNoneArrive) {
  {
    Start start;
    ASSERT_TRUE(start.Arrives(20));
  }
  SaveFileManager::Config = {};
  Answers::Of("remoteConfig") = {.never = true};
  Start again;
  ASSERT_TRUE(again.Arrives(20));
  EXPECT_FALSE(SaveFileManager::LocalOnly()) << "progress would not reach the player's other devices";
}

TEST(Startup, WaitsUntilAQuestionIsAnswered) {
  Settings::Set("consent.required", true);
  Start start;
  EXPECT_FALSE(start.Arrives(30));
  SystemDialog::Answer(1);
  EXPECT_TRUE(start.Arrives(1));
}

TEST(Startup, RespectsAnEarlierRefusalFromTheFirstEventOn) {
  {
    TestApp app;
    Preferences::SetInt("consent.answer", 0);
  }
  Answers::Of("consent") = {.failure = "out of order"};
  Start start;
  ASSERT_TRUE(start.Arrives(20));
  EXPECT_EQ(Files::Read(Files::DataFolder() / "analytics.log").value_or(""), "");
}

TEST(Startup, RecognisesPlayersFromIncentivisedNetworks) {
  int launches = 0;
  for (const auto& [network, pays] : {std::pair("TikTok Ads", true), {"The Courier", false}, {"A Partner", true}}) {
    Settings::Set("attribution.network", network);
    Start start("remote.json",
                R"({"listOfNetworkPartners": ", partner ,", "showAdsLevel": 10, "showAdsLevelIncent": 7})");
    Object listener;
    StandardModule::PlayerStat::OnSendPlayerStat.Add(
        &listener, [&](const StandardModule::PlayerStat& stat) { launches += stat.counter == "app_launch"; });
    ASSERT_TRUE(start.Arrives(20));
    EXPECT_EQ(QvGameManager::Instance()->IsIncentUser(), pays) << network;
    EXPECT_EQ(QvGameManager::Instance()->showAdsLevel, pays ? 7 : 10) << network;
  }
  EXPECT_EQ(launches, 1) << "only the first start is reported";
}

TEST(Startup, ARemoteValueCanDisableAds) {
  Start start("remote.json", R"({"showNoAds": "true"})");
  ASSERT_TRUE(start.Arrives(20));
  EXPECT_FALSE(QvGameManager::Instance()->showAds);
}

TEST(Startup, MigratesTheSaveOfAnOlderVersion) {
  Start start("gde.savenew", Crypto::Encrypt(R"({"coin":77})", Constants::FileType::Save));
  ASSERT_TRUE(start.Arrives(20));
  EXPECT_EQ(PlayerInfo::Instance()->Coin(), 77);
}

TEST(Startup, ReportsAFailedMigrationOnce) {
  {
    Start start("gde.save", "damaged");
    ASSERT_TRUE(start.Arrives(20));
    start.app.Step();
    ASSERT_TRUE(SystemDialog::Current());
    EXPECT_EQ(SystemDialog::Current()->title, "Error Migrating Save");
    SystemDialog::Answer(0);
    EXPECT_NE(std::find(LastOpened().begin(), LastOpened().end(), "Rovanta Support/Save Data Migration Failed"),
              LastOpened().end());
  }
  Start again;
  ASSERT_TRUE(again.Arrives(20));
  again.app.Step();
  EXPECT_FALSE(SystemDialog::Current());
}

// Whatever stops the game from starting is shown in a dialog. After the answer, the game ends or asks again.
struct Stop {
  std::string name, file, content, dialog;
};
void PrintTo(const Stop& stop, std::ostream* out) { *out << stop.name; }

class StartupStops : public testing::TestWithParam<Stop> {};

TEST_P(StartupStops, AndSaysWhy) {
  Settings::Set("support.address", "");  // not every operator has one
  Start start(GetParam().file, GetParam().content);
  EXPECT_FALSE(start.Arrives(30));
  ASSERT_TRUE(SystemDialog::Current()) << "in " << start.stages.back();
  EXPECT_EQ(SystemDialog::Current()->title, GetParam().dialog);
  SystemDialog::Answer(0);
  start.app.Step();
  EXPECT_TRUE(App::Quitting() || SystemDialog::Current());
}
INSTANTIATE_TEST_SUITE_P(
    For, StartupStops,
    testing::Values(Stop{"AnOldVersion", "remote.json", R"({"forceUpdateVersion": 2})", "Update required"},
                    Stop{"AFullDisk", "remote.json", R"({"MinimumSpace": "4000000000000000"})", "Not enough space"},
                    Stop{"ALockedFolder", "SpaceCheck.tmp/in the way", "", "No access"},
                    Stop{"DamagedData", "CarSave", "damaged", "Data Error"}),
    [](const auto& test) { return test.param.name; });

TEST(Startup, NamesTheSceneThatCannotBeLoaded) {
  Start start;
  ASSERT_TRUE(StepUntil(start.app, &QvGameManager::Available));
  QvGameManager::Instance()->nextLevelName = "lost";
  EXPECT_FALSE(start.Arrives(5));
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_NE(SystemDialog::Current()->message.find("scenes/lost.json"), std::string::npos);
  SystemDialog::Answer(0);
  EXPECT_TRUE(App::Quitting());
}

// Whatever a service does, the player gets into the game.
struct Trouble {
  std::string name;
  Answers how;
};
void PrintTo(const Trouble& trouble, std::ostream* out) { *out << trouble.name; }
using Case = std::tuple<std::string, Trouble>;
// The services that the game uses when it starts, and "all" for every service at once.
const std::vector<std::string> hosted = {"cloud",    "remoteConfig", "consent",      "attribution",
                                         "accounts", "functions",    "reachability", "analytics",
                                         "database", "social",       "all"};

class StartupWith : public testing::TestWithParam<Case> {};

TEST_P(StartupWith, StillReachesTheGame) {
  const auto& [troubled, trouble] = GetParam();
  const auto disturb = [&](std::string_view service) {
    if (troubled == service || troubled == "all") Answers::Of(service) = trouble.how;
  };
  std::ranges::for_each(Answers::onDevice, disturb);
  std::ranges::for_each(Answers::overNetwork, disturb);
  Start start;
  EXPECT_TRUE(start.Arrives(60)) << "stuck in " << start.stages.back();
  EXPECT_FALSE(SystemDialog::Current());
}
INSTANTIATE_TEST_SUITE_P(Service, StartupWith,
                         testing::Combine(testing::ValuesIn(hosted),
                                          testing::Values(Trouble{"Late", {.delay = 3}},
                                                          Trouble{"Wrong", {.failure = "out of order"}},
                                                          Trouble{"Never", {.never = true}})),
                         [](const auto& test) { return std::get<0>(test.param) + std::get<1>(test.param).name; });

TEST(SceneLight, ShadowsAreDrawnOnlyWhileDriving) {
  TestApp app;
  GameplayManager* game = GameplayManager::Instance();
  SceneLight* light = (new SceneObject)->Add<SceneLight>();
  app.Step();
  EXPECT_FALSE(View::shadows) << "still loading";
  for (const auto& [state, shadows] : {std::pair(GameState::IN_PLAYING, true), {GameState::IN_GARAGE, false}}) {
    game->gameState = state;
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GameStateChanged);
    EXPECT_EQ(View::shadows, shadows) << int(state);
  }
  Destroy(light->object);
  app.Step();
  EXPECT_TRUE(View::shadows);
}

// The game may be in any folder, and loads the content that it ships with as if it came from the web.
TEST(Startup, FindsItsBundlesInFoldersWithSpecialCharacters) {
  TestApp app;
  const std::filesystem::path folder = Files::DataFolder() / "Jörg's \"games\" #1 (50%) + more?";
  std::filesystem::create_directory_symlink(engine::Content::Folder(), folder);
  engine::Content::SetFolder(folder);
  const Json catalogue = ParseJson(RemoteAssetBundleHandler::BuiltIn());
  const auto request = WebRequest::Get(catalogue.at("LinuxBundles").at("manifest"));
  request->Send();
  ASSERT_TRUE(StepUntil(app, [&] { return request->Done(); }));
  EXPECT_EQ(request->Code(), 200) << request->Error();
}
