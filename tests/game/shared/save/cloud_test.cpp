#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/shop/PurchaseItemController.h"
#include "game/driving/shop/ShopListener.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/StepUntil.h"
#include "tests/WriteBlocker.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

using namespace StandardModules::SaveSystem;
using Backends::HybridSaveBackend;
using Backends::RTDBUtils;

TEST(CloudForm, RestoresTheOriginalDocument) {
  const struct {
    const char *document, *cloud;
  } cases[] = {
      {R"({"a.b":1,"x/[y]":2})", R"({"a%(46)%b":1,"x%(47)%%(91)%y%(93)%":2})"},
      {R"({"1":true})", R"({"_1":true})"},
      {R"({"ticks":638000000000000001})", R"({"ticks":"_638000000000000001"})"},
      {R"({"a":1.5,"b":-2.5,"c":10,"d":1.0})", R"({"a":"_1.5","b":-2.5,"c":10,"d":"_1.0"})"},
      {R"({"a":{},"b":[]})", R"({"a":"_{}_","b":"_[]_"})"},
      {R"({"a":[2.5],"b":[2.5,3.5]})", R"({"a":["_2.5"],"b":[2.5,3.5]})"},
      {R"({"a":[638000000000000001,2]})", R"({"a":["_638000000000000001",2]})"},
      {R"({"name":"_9lives","_9":"_{}_"})", R"({"name":"%(95)%_9lives","%(95)%9":"%(95)%_{}_"})"},
      {R"({"say \"a\"":"{\"b.c\":[1.5]}","none":null})", R"({"say \"a\"":"{\"b.c\":[1.5]}","none":null})"},
      {R"({})", R"("_{}_")"},
  };
  for (const auto& c : cases) {
    const std::string cloud = RTDBUtils::SanitizeJson(c.document, true).second;
    EXPECT_EQ(cloud, c.cloud);
    EXPECT_EQ(RTDBUtils::DictionaryToJson(Json::parse(cloud)), c.document);
  }
  EXPECT_EQ(RTDBUtils::DictionaryToJson({{"older", "_9lives"}}), R"({"older":"_9lives"})");
  EXPECT_EQ(RTDBUtils::SanitizeJson(R"({"a.b":1.5,"c":{"7":0}})", false),
            std::pair(std::vector<std::string>({"a.b", "7"}), std::string(R"({"a.b":1.5,"c":{"7":0}})")));
}

// One account that plays on this device and on others.
struct CloudSaves : PlayerFixture {
  int conflicts = 0, asked = 0;
  size_t answer = 1;      // to "Two saved games": 0 = decide later, 1 = this device, 2 = the other one
  bool connected = true;  // otherwise the device only saves locally
  std::function<void()> whileAsked = [] {};

  void SetUp() override {
    PlayerFixture::SetUp();
    SaveFileManager::Config = {"https://saves.rovanta.test", SaveMode::Hybrid};
    Accounts::SignInAnonymously();
    app.Step();
    app.Step();
    AuthController::State = AuthState::SignedIn;
    HybridSaveBackend::OnSignInConflict.Add([this] { ++conflicts; });
    OnNewDevice();
  }
  LoadStatus TryToStart() {
    SaveFileManager::TableOfContents.clear();
    if (connected)
      SaveFileManager::UseBackend(std::make_unique<HybridSaveBackend>());
    else
      SaveFileManager::UseBackend(std::make_unique<Backends::LocalBackend>());
    StepUntil(app, [this] {
      if (SystemDialog::Current() && SystemDialog::Current()->title == "Two saved games") {
        ++asked;
        whileAsked();
        SystemDialog::Answer(answer);
      }
      return IsOneOf(SaveFileManager::LoadedStatus(), {LoadStatus::Loaded, LoadStatus::LoadFailed});
    });
    Settle();
    return SaveFileManager::LoadedStatus();
  }
  void Start() { ASSERT_EQ(TryToStart(), LoadStatus::Loaded); }
  void OnNewDevice() {
    for (const auto& file : Files::List(Files::DataFolder())) Files::Delete(file);
    Start();
  }
  using Folder = std::map<std::filesystem::path, std::string>;
  static Folder Disk() {
    Folder disk;
    for (const auto& file : Files::List(Files::DataFolder())) disk[file] = Files::Read(file).value();
    return disk;
  }
  static void PutBack(const Folder& disk) {
    for (const auto& file : Files::List(Files::DataFolder())) Files::Delete(file);
    for (const auto& [file, content] : disk) Files::Write(file, content);
  }
  static SaveFile& File() { return SaveFileManager::GetSaveFile("Quests"); }
  static SaveFile& Cars() { return SaveFileManager::GetSaveFile("CarSave"); }
  void PlayCars(int level) {
    Cars().Set("level", level, true);
    Settle();
  }
  void Play(int level) {
    File().Set("level", level, true);
    app.Step();
    SaveFileManager::FinishSaving();
  }
  // Plays on, and waits until both the device and the cloud have stored it.
  void PlayAndSend(int level) {
    Play(level);
    ASSERT_TRUE(CloudHas(level));
    Settle();
  }
  Json CloudAt(const std::string& path) {
    const auto read = Backends::cloud::Db().Read(path);
    StepUntil(app, [&] { return read.Done(); });
    return read.Value();
  }
  Json Cloud(const std::string& file) { return CloudAt(Backends::cloud::GetReference(file)); }
  bool CloudHas(int level, const std::string& name = "Quests") {
    return StepUntil(
        app,
        [&] {
          const Json file = Cloud(name);
          return file.is_object() && file["level"]["value"] == level;
        },
        5);
  }
  // Another device begins to play.
  void BeginSessionElsewhere() {
    Json meta = Cloud("meta");
    ASSERT_TRUE(meta.is_object());
    meta["sessionId"]["value"] = "another";
    meta["sessionStartTime"]["value"] = "_" + std::to_string(DateTime(2099, 1, 1).Ticks());
    Backends::cloud::Db().Write(Backends::cloud::GetReference("meta"), meta);
  }
  void Settle() {
    const auto neverDone = [] {
      SaveFileManager::FinishSaving();
      return false;
    };
    StepUntil(app, neverDone, 3);
  }
};

TEST_F(CloudSaves, ProgressFollowsTheAccount) {
  PlayAndSend(3);
  OnNewDevice();
  EXPECT_EQ(File().Get<int>("level"), 3);
  PlayAndSend(4);
  Start();
  EXPECT_EQ(File().Get<int>("level"), 4);
  for (int level = 5; level < 40; ++level) {  // new saves begin while others are still being sent
    File().Set("level", level, true);
    StepUntil(app, [] { return false; }, 0.1f * float(level % 4));
  }
  Settle();
  OnNewDevice();
  EXPECT_EQ(File().Get<int>("level"), 39);
  EXPECT_EQ(conflicts, 0);
}

TEST_F(CloudSaves, FailedUploadsAreRepeatedWithALaterSave) {
  Play(1);
  ASSERT_TRUE(CloudHas(1));
  std::filesystem::path cloud;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::SharedFolder()))
    if (entry.path().extension() == ".json" && entry.path().parent_path() != Files::SharedFolder())
      cloud = entry.path();
  {
    const WriteBlocker blocker(cloud);
    Play(2);
    for (int i = 0; i < 3; ++i) Settle();  // several attempts fail
    EXPECT_EQ(Cloud("Quests")["level"]["value"], 1);
  }
  PlayCars(1);
  EXPECT_TRUE(CloudHas(2));
}

// The player switches between three devices at random, and some of them are offline. All files follow the game that was
// played on. The newest save of a file, which has the highest number, only counts between two copies of the same game.
TEST_F(CloudSaves, ThePlayerChoosesOnlyBetweenConflictingSaves) {
  struct Game {
    std::map<std::string, int> savedLevel;
    std::set<int> played;  // of "CarSave"
  };
  struct Device : Game {
    Folder folder;
  };
  Device devices[3];
  Game cloud;
  Random::Sequence luck(19);
  std::string story;
  int count = 0, questions = 0;
  for (int turn = 0; turn < 80; ++turn) {
    const bool first = turn < 3, online = first || luck.Range(0, 4) > 0;
    const int number = first ? turn : luck.Range(0, 3);
    Device& device = devices[number];
    story += fmt::format("\n{} {}:", number, online ? "online" : "offline");
    PutBack(device.folder);
    PlayHistory::ThisDevice() = std::to_string(number);
    Answers::Of("database") = {.never = !online};
    answer = size_t(luck.Range(1, 3));
    Start();
    if (online) {
      const bool knowsAll = std::ranges::includes(device.played, cloud.played);
      const bool isKnown = std::ranges::includes(cloud.played, device.played);
      questions += !knowsAll && !isKnown;
      const bool takesCloud = !knowsAll && (isKnown || answer == 2);
      for (const char* name : {"CarSave", "Quests", "Other"})
        if (takesCloud || (knowsAll && isKnown && cloud.savedLevel[name] > device.savedLevel[name]))
          device.savedLevel[name] = cloud.savedLevel[name];
      device.played.insert(cloud.played.begin(), cloud.played.end());
      cloud = device;
    }
    ASSERT_EQ(asked, questions) << story;
    for (const std::string name : {"CarSave", "Quests", "Other"}) {
      int& savedLevel = device.savedLevel[name];
      ASSERT_EQ(SaveFileManager::GetSaveFile(name).Get<int>("level"), savedLevel) << name << " after" << story;
      if (luck.Range(0, 2)) continue;
      SaveFileManager::GetSaveFile(name).Set("level", savedLevel = ++count, true);
      if (name == "CarSave") device.played.insert(count);
      story += fmt::format(" {} {}", name, savedLevel);
      app.Step();
      if (luck.Range(0, 2)) Settle();
    }
    Settle();
    if (online) cloud = device;
    for (const auto& [name, level] : cloud.savedLevel)  // a busy machine takes longer
      if (online && level) ASSERT_TRUE(CloudHas(level, name)) << name << " " << level << " after" << story;
    device.folder = Disk();
  }
  EXPECT_GT(questions, 3);
}

// The game may be killed after a save has reached the cloud, but before it has reached the disk. Then the next run
// continues an older game than the cloud's, like another device that didn't have the save.
TEST_F(CloudSaves, AsksOnlyAfterPlayingOnTwoDevices) {
  enum Elsewhere { Nothing, Started, LookedAtMap, StartedInNewSeason, Played };
  RacePassDataManager& pass = *(new SceneObject)->Add<RacePassDataManager>();
  pass.racePassData.emplace();
  for (const Elsewhere elsewhere : {Nothing, Started, LookedAtMap, StartedInNewSeason, Played}) {
    asked = 0;
    PlayHistory::ThisDevice() = "phone";
    OnNewDevice();
    pass.StartNewSeasonIfDue();
    PlayCars(1);
    const Folder disk = Disk();
    if (elsewhere != Nothing) PlayHistory::ThisDevice() = "tablet";
    if (elsewhere != Nothing) OnNewDevice();
    if (elsewhere == LookedAtMap)
      for (const char* key : {"energy", "currentZoneId", "currentEventMissionNumber"}) Cars().Set(key, 7, true);
    if (elsewhere == StartedInNewSeason) {
      GameClock::advancingDays = 14;
      EXPECT_TRUE(pass.StartNewSeasonIfDue());
    }
    const bool playsOn = elsewhere == Nothing || elsewhere == Played;
    if (playsOn) PlayCars(2);
    Settle();
    ASSERT_TRUE(CloudHas(playsOn ? 2 : 1, "CarSave"));
    PlayHistory::ThisDevice() = "phone";
    PutBack(disk);
    connected = false;
    Start();
    PlayCars(3);
    connected = true;
    Start();
    EXPECT_EQ(asked, elsewhere == Played) << elsewhere;
    EXPECT_EQ(Cars().Get<int>("level"), 3);
  }
}

// A player who has signed out, or has a new device, may play offline before signing in again.
TEST_F(CloudSaves, AsksBeforeAGameWithoutAccountReplacesTheCloudSave) {
  const struct {
    const char* device;
    int daysAhead;  // how far the clock was ahead in the account's game
  } cases[] = {{"phone", 0}, {"phone", 2}, {"tablet", 0}};
  for (const auto& [device, daysAhead] : cases) {
    PlayHistory::ThisDevice() = "phone";
    GameClock::advancingDays = daysAhead;
    OnNewDevice();
    PlayCars(5);
    ASSERT_TRUE(CloudHas(5, "CarSave"));
    GameClock::advancingDays = 0;
    PlayHistory::ThisDevice() = device;
    asked = 0;
    answer = 2;
    connected = false;
    OnNewDevice();
    PlayCars(1);
    connected = true;
    Start();
    EXPECT_EQ(asked, 1) << device << daysAhead;
    EXPECT_EQ(Cars().Get<int>("level"), 5) << device;
  }
}

// While the dialog is open, the player may check the other device and play on there.
TEST_F(CloudSaves, AsksAgainIfTheOtherDeviceHasPlayedOn) {
  const std::string all = Backends::cloud::RootRef();
  PlayHistory::ThisDevice() = "phone";
  PlayCars(1);
  const Folder phone = Disk();
  PlayHistory::ThisDevice() = "tablet";
  OnNewDevice();
  PlayCars(2);
  const Json before = CloudAt(all);
  PlayCars(3);
  const Json after = CloudAt(all);

  PlayHistory::ThisDevice() = "phone";
  PutBack(phone);
  connected = false;
  Start();
  PlayCars(4);
  Backends::cloud::Db().Write(all, before);
  Settle();
  connected = true;
  answer = 2;
  whileAsked = [&] {
    if (asked > 1) return;
    Backends::cloud::Db().Write(all, after);
    Settle();
  };
  Start();
  EXPECT_EQ(asked, 2);
  EXPECT_EQ(Cars().Get<int>("level"), 3);
  EXPECT_TRUE(CloudHas(3, "CarSave"));
}

TEST_F(CloudSaves, OtherDevicesDoNotRestoreADeletedAccount) {
  Accounts::Link({"google", "ann", "", "", ""});
  Settle();
  PlayCars(1);
  ASSERT_TRUE(CloudHas(1, "CarSave"));
  connected = false;
  Start();
  PlayCars(2);
  Files::WriteJson(Files::SharedFolder() / "accounts.json", "{}");
  Backends::cloud::Db().Delete(Backends::cloud::RootRef());
  Settle();
  connected = true;
  Start();
  PlayCars(3);
  EXPECT_TRUE(Cloud("CarSave").is_null());
}

// The files on this device are lost, and the player doesn't learn of those in the cloud.
TEST_F(CloudSaves, AsksBeforeAFreshStartReplacesTheCloudSave) {
  PlayCars(5);
  ASSERT_TRUE(CloudHas(5, "CarSave"));
  for (const char* file : {"CarSave", "CarSave.old"}) Files::Delete(Files::DataFolder() / file);
  Answers::Of("database") = {.never = true};
  Start();
  PlayCars(1);
  Answers::Of("database") = {};
  answer = 2;
  Start();
  EXPECT_EQ(asked, 1);
  EXPECT_EQ(Cars().Get<int>("level"), 5);
}

// The player buys something offline, and then another device of the account replaces that save with its own.
TEST_F(CloudSaves, PurchasesSurviveTheSaveOfAnotherDevice) {
  const auto leaveDevice = [this] {
    Settle();
    return Disk();
  };
  const auto useDevice = [this](const Folder& folder, bool online) {
    PutBack(folder);
    Answers::Of("database") = {.never = !online};
    Start();
    SceneObject* shop = new SceneObject;
    shop->Add<Purchaser>();
    shop->Add<PurchaseItemController>();
    shop->Add<RacePassDataManager>();
    shop->Add<ShopListener>();
    app.Step();
    Purchaser::instance->Initialize();
    StepUntil(app, [] { return Purchaser::IsInitialized(); });
    Settle();
    return shop;
  };
  const auto buy = [this] {
    Purchaser::instance->BuyProductID("rovanta.coins.01.99");
    app.Step();
    SystemDialog::Answer(2);  // "Buy"
    Settle();
  };
  (new SceneObject)->Add<QvGameManager>();

  SceneObject* shop = useDevice({}, true);
  buy();
  Folder phone = leaveDevice(), tablet;
  Destroy(shop);
  shop = useDevice(tablet, true);
  EXPECT_EQ(player->Coin(), 10000);
  tablet = leaveDevice();
  Destroy(shop);

  shop = useDevice(phone, false);
  buy();
  EXPECT_EQ(player->Coin(), 20000);
  phone = leaveDevice();
  Destroy(shop);
  shop = useDevice(tablet, true);
  player->SetCoin(10007);
  leaveDevice();
  Destroy(shop);

  for (int start = 0; start < 3; ++start) {
    shop = useDevice(phone, true);
    EXPECT_EQ(player->Coin(), 20007) << "start " << start;
    phone = leaveDevice();
    Destroy(shop);
  }
}

TEST_F(CloudSaves, NeverOverwritesACloudSaveThatItCouldNotRead) {
  PlayAndSend(3);
  const struct {
    const char* name;
    Answers answers;
  } cases[] = {{"no answer", {.never = true}}, {"failing", {.failure = "out of order"}}};
  for (const auto& c : cases) {
    Answers::Of("database") = c.answers;
    OnNewDevice();
    EXPECT_EQ(File().Get<int>("level"), 0) << c.name;
    Answers::Of("database") = {};
    Settle();
    Play(1);
    Settle();
    EXPECT_TRUE(CloudHas(3)) << c.name;
    Start();
    EXPECT_EQ(File().Get<int>("level"), 3) << c.name;
  }
}

TEST_F(CloudSaves, FilesThatFailedToDownloadAreNotOverwritten) {
  PlayAndSend(3);
  for (const Answers& answers : {Answers{.failure = "out of order"}, Answers{.never = true}}) {
    PutBack({});
    SaveFileManager::TableOfContents.clear();
    SaveFileManager::UseBackend(std::make_unique<HybridSaveBackend>());
    ASSERT_TRUE(StepUntil(app, [] { return SaveFileManager::HasSaveFile(Backends::cloud::remoteMetaFile); }));
    Answers::Of("database") = answers;
    ASSERT_TRUE(StepUntil(app, [] { return SaveFileManager::LoadedStatus() == LoadStatus::Loaded; }));
    EXPECT_EQ(File().Get<int>("level"), 0);
    Answers::Of("database") = {};
    Play(1);
    Settle();
    EXPECT_TRUE(CloudHas(3));
    Start();
    EXPECT_EQ(File().Get<int>("level"), 3);
  }
  Play(5);
  EXPECT_TRUE(CloudHas(5)) << "later saves reach the cloud again";
}

TEST_F(CloudSaves, DamagedFilesAreRestoredFromTheCloud) {
  Play(3);
  PlayAndSend(4);
  const struct {
    std::vector<const char*> damaged;
    Answers cloud;
    bool loads;
    bool missing = false;
  } cases[] = {{{"Quests"}, {}, true},  // the previous version is there, but older
               {{"Quests", "Quests.old"}, {.failure = "out of order"}, false},
               {{"Quests", "Quests.old"}, {}, true},
               {{"Quests", "Quests.old"}, {}, true, true},
               {{"meta", "meta.old"}, {.failure = "out of order"}, true},
               {{"meta", "meta.old"}, {}, true},
               {{"meta", "meta.old", "Quests", "Quests.old"}, {}, true}};
  for (const auto& c : cases) {
    for (const char* file : c.damaged)
      c.missing ? Files::Delete(Files::DataFolder() / file) : Files::Write(Files::DataFolder() / file, "damaged");
    Answers::Of("database") = c.cloud;
    SaveFileManager::TableOfContents.clear();
    SaveFileManager::UseBackend(std::make_unique<HybridSaveBackend>());
    ASSERT_TRUE(StepUntil(app, [&] {
      return SaveFileManager::LoadedStatus() == (c.loads ? LoadStatus::Loaded : LoadStatus::LoadFailed);
    })) << c.damaged[0];
    Answers::Of("database") = {};
    Settle();
    if (c.loads) EXPECT_EQ(File().Get<int>("level"), 4) << fmt::format("{}", fmt::join(c.damaged, " "));
  }
}

// All files are those of the game that the player continues. Only a damaged one may come from the other game, if there
// is no other copy.
TEST_F(CloudSaves, OnlyADamagedFileMayComeFromAnotherGame) {
  const auto play = [this](int level) {
    for (const char* file : {"Quests", "CarSave"}) SaveFileManager::GetSaveFile(file).Set("level", level, true);
    Settle();
  };
  // In the order of the buttons, as for `answer`.
  enum Answer { NotAsked, ThisDevice, TheOther };
  const struct {
    const char* name;
    bool playedElsewhere, playedHere;
    const char* damaged;
    Answer answer;
    int coins, quests;  // levels of "CarSave" and "Quests"
  } cases[] = {{"same", false, false, "Quests", NotAsked, 1, 1},   {"same", false, false, "CarSave", NotAsked, 1, 1},
               {"same", false, false, "meta", NotAsked, 1, 1},     {"behind", false, true, "Quests", NotAsked, 3, 1},
               {"behind", false, true, "CarSave", NotAsked, 1, 1}, {"behind", false, true, "meta", NotAsked, 3, 3},
               {"ahead", true, false, "Quests", NotAsked, 2, 2},   {"ahead", true, false, "CarSave", NotAsked, 2, 2},
               {"ahead", true, false, "meta", TheOther, 2, 2},  // it is unknown what was played here
               {"apart", true, true, "Quests", TheOther, 2, 2},    {"apart", true, true, "Quests", ThisDevice, 3, 2},
               {"apart", true, true, "CarSave", NotAsked, 2, 2},   {"apart", true, true, "meta", ThisDevice, 3, 3}};
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{}, {} is damaged", c.name, c.damaged));
    SaveFileManager::DeleteAllFiles();
    PlayHistory::ThisDevice() = "phone";
    OnNewDevice();
    play(1);
    const Folder phone = Disk();
    PlayHistory::ThisDevice() = "tablet";
    OnNewDevice();
    if (c.playedElsewhere) play(2);
    PlayHistory::ThisDevice() = "phone";
    PutBack(phone);
    connected = false;
    Start();
    if (c.playedHere) play(3);
    connected = true;
    for (const char* version : {"", ".old"})
      Files::Write(Files::DataFolder() / (c.damaged + std::string(version)), "damaged");
    asked = 0;
    answer = size_t(c.answer);
    Start();
    EXPECT_EQ(asked, c.answer != NotAsked);
    EXPECT_EQ(SaveFileManager::GetSaveFile("CarSave").Get<int>("level"), c.coins);
    EXPECT_EQ(File().Get<int>("level"), c.quests);
    EXPECT_TRUE(CloudHas(c.coins, "CarSave") && CloudHas(c.quests));
  }
}

TEST_F(CloudSaves, AnySingleFileMayBeLostDamagedOrLocked) {
  namespace fs = std::filesystem;
  const struct {
    const char* name;
    std::function<void(const fs::path&)> harm;
    bool passes = false;  // the file comes back unchanged
  } harms[] = {{"lost", [](const fs::path& file) { fs::remove(file); }},
               {"empty", [](const fs::path& file) { Files::Write(file, ""); }},
               {"damaged", [](const fs::path& file) { Files::Write(file, std::string(200, 'x')); }},
               {"a folder",
                [](const fs::path& file) {
                  fs::remove(file);
                  fs::create_directories(file / "x");
                }},
               {"locked",
                [](const fs::path& file) {
                  fs::rename(file, file.string() + ".kept");
                  fs::create_symlink(file, file);  // can't be opened
                },
                true}};
  int level = 0;
  for (const bool cloud : {true, false})
    for (const char* name : {"meta", "meta.old", "Quests", "Quests.old"})
      for (const auto& [what, harm, passes] : harms) {
        const std::string story = fmt::format("{} {}, {} cloud", name, what, cloud ? "with" : "without");
        const fs::path file = Files::DataFolder() / name;
        connected = cloud;
        Start();
        for (int i = 0; i < 3; ++i) Play(++level);
        Settle();
        harm(file);
        const LoadStatus status = TryToStart();
        EXPECT_TRUE(status == LoadStatus::Loaded || (passes && status == LoadStatus::LoadFailed)) << story;
        if (status == LoadStatus::Loaded) EXPECT_GE(File().Get<int>("level"), level - !cloud) << story;
        if (passes && fs::is_symlink(file)) fs::rename(file.string() + ".kept", file);
        Start();
        EXPECT_GE(File().Get<int>("level"), level - !cloud) << story << ", in the next run";
        Play(++level);
        Start();
        EXPECT_EQ(File().Get<int>("level"), level) << story << ", after playing on";
      }
}

TEST_F(CloudSaves, ALockedFileIsNotReplacedByAnOlderCopy) {
  PlayAndSend(3);
  connected = false;
  Start();
  Play(4);
  connected = true;
  const auto file = Files::DataFolder() / "Quests", kept = Files::DataFolder() / "kept";
  std::filesystem::rename(file, kept);
  std::filesystem::create_symlink(file, file);
  EXPECT_EQ(TryToStart(), LoadStatus::LoadFailed);
  std::filesystem::rename(kept, file);
  Start();
  EXPECT_EQ(File().Get<int>("level"), 4);
}

TEST_F(CloudSaves, TheLastSaveCountsDespiteClockChanges) {
  constexpr int64_t day = 864'000'000'000;
  int level = 0;
  for (const bool cloud : {true, false})
    for (const int days : {-1, 1, 3, -5, 2}) {
      connected = cloud;
      Start();
      Play(++level);
      Settle();
      const auto session = [] { return Backends::cloud::LocalMeta().Get<int64_t>("sessionStartTime"); };
      const int64_t before = session();
      Time::SetFakeUtc(Time::UtcNow() + days * day);
      Play(++level);
      Settle();
      Start();
      EXPECT_EQ(File().Get<int>("level"), level) << days << " days later";
      if (cloud) EXPECT_GT(session(), before) << "another device wouldn't notice the new session";
    }
}

TEST_F(CloudSaves, AReadOnlyCloudIsNeverChanged) {
  PlayAndSend(3);
  SaveFileManager::Config.mode = SaveMode::ReadOnly;
  OnNewDevice();
  EXPECT_EQ(File().Get<int>("level"), 3);
  Play(4);
  Settle();
  EXPECT_TRUE(CloudHas(3));
  Start();
  EXPECT_EQ(File().Get<int>("level"), 4) << "the device keeps what was played on it";
}

TEST_F(CloudSaves, ASaveThatWasNotUploadedStaysTheNewest) {
  PlayAndSend(3);
  connected = false;
  Start();
  Play(4);
  const Folder phone = Disk();
  connected = true;
  OnNewDevice();  // starts a session, so the cloud's list of saves is newer than the device's
  PutBack(phone);
  for (const SaveMode mode : {SaveMode::ReadOnly, SaveMode::Hybrid}) {
    SaveFileManager::Config.mode = mode;
    Start();
    EXPECT_EQ(File().Get<int>("level"), 4);
  }
  EXPECT_TRUE(CloudHas(4));
}

TEST_F(CloudSaves, FilesOfAnotherAccountAreReplaced) {
  SaveFileManager::GetSaveFile("CarSave").Set("level", 3);
  PlayAndSend(3);
  const std::string mine = AuthController::UserId();
  Json other = CloudAt("saves/" + mine);
  using Names = std::vector<std::string>;
  Backends::cloud::LocalMeta().Set("pendingPurchases", Names{"gems"}, true);
  Settle();
  other["Quests"]["level"]["value"] = 8;
  Accounts::SignOut();
  Accounts::SignInAnonymously();
  ASSERT_TRUE(StepUntil(app, [&] { return Accounts::Current() && AuthController::UserId() != mine; }));
  Backends::cloud::Db().Write("saves/" + AuthController::UserId(), other);
  Settle();
  AuthController::State = AuthState::SignedIn;
  const Folder left = Disk();
  Start();
  EXPECT_EQ(File().Get<int>("level"), 8);
  EXPECT_EQ(Backends::cloud::LocalMeta().Get<Names>("pendingPurchases"), Names{"gems"})
      << "purchases made on this device are kept";

  PutBack(left);
  connected = false;
  Start();
  SaveFileManager::GetSaveFile("CarSave").Set("level", 4, true);
  Settle();
  connected = true;
  Start();
  EXPECT_EQ(asked, 1) << "the player has played on offline in the other account's game";
}

TEST_F(CloudSaves, SigningInDuringARunStartsANewCloudSave) {
  PlayAndSend(3);
  const std::string before = AuthController::UserId();
  Accounts::SignOut();
  Accounts::SignInAnonymously();
  ASSERT_TRUE(StepUntil(app, [&] { return Accounts::Current() && AuthController::UserId() != before; }));
  AuthController::OnSignOut.Raise(true);
  AuthController::OnStateUpdateReceived.Raise(true, AuthController::SignInMethod::Anonymous);
  Settle();
  Play(4);
  EXPECT_TRUE(CloudHas(4));
  EXPECT_EQ(CloudAt("saves/" + before + "/Quests")["level"]["value"], 3);
}

// Support can replace a whole game or a single file. A player who is playing is told, because progress until the next
// launch would be lost.
TEST_F(CloudSaves, SupportCanReplaceAPlayersSave) {
  Backends::cloud::LocalMeta().Set("overrideLocalSave", 1);
  SaveFileManager::GetSaveFile("Other").Set("played", true);
  int level = 0;
  for (const char* mark : {"overrideLocalSave", "lastSave"})
    for (const bool playing : {true, false}) {
      SCOPED_TRACE(fmt::format("{} {}", mark, playing));
      PlayAndSend(++level);
      Json all = CloudAt(Backends::cloud::RootRef());
      all["Quests"]["level"]["value"] = ++level;
      Json& value = all["meta"][mark]["value"];
      if (value.is_object())
        value["Quests"] = "_" + std::to_string(Time::UtcNow() + 1'000'000'000);
      else
        value = value.get<int>() + 1;
      if (!playing) SaveFileManager::UseBackend(std::make_unique<Backends::LocalBackend>());
      Backends::cloud::Db().Write(Backends::cloud::RootRef(), all);
      conflicts = 0;
      EXPECT_EQ(StepUntil(app, [&] { return conflicts > 0; }, 3), playing);
      if (playing) Play(100);
      if (playing) SaveFileManager::ResumeSaving();  // the next run
      for (int run = 0; run < 2; ++run) {
        Start();
        EXPECT_EQ(File().Get<int>("level"), level);
        EXPECT_TRUE(SaveFileManager::GetSaveFile("Other").Get<bool>("played"));
      }
    }
}

TEST_F(CloudSaves, ANewerSessionOnAnotherDeviceStopsSaving) {
  PlayAndSend(3);
  BeginSessionElsewhere();
  ASSERT_TRUE(StepUntil(app, [&] { return conflicts > 0; }));
  Play(4);
  Settle();
  EXPECT_TRUE(CloudHas(3));
  EXPECT_EQ(conflicts, 1);
}

// The last save is held up while no frames run, and then comes before the device learns who has played meanwhile.
TEST_F(CloudSaves, AMinimisedGameDoesNotOverwriteANewerSession) {
  PlayAndSend(3);
  BeginSessionElsewhere();
  File().Set("level", 4);
  App::SetPaused(true);
  App::SetPaused(false);
  Settle();
  EXPECT_TRUE(CloudHas(3));
  EXPECT_EQ(Cloud("meta")["sessionId"]["value"], "another");
  EXPECT_EQ(conflicts, 1);
}

// While the game is minimised, it isn't told that another device has deleted the account.
TEST_F(CloudSaves, AMinimisedGameDoesNotRestoreADeletedAccount) {
  Accounts::Link({"google", "ann", "", "", ""});
  Settle();
  PlayAndSend(3);
  Files::WriteJson(Files::SharedFolder() / "accounts.json", "{}");
  Backends::cloud::Db().Delete(Backends::cloud::RootRef());
  App::SetPaused(true);
  App::SetPaused(false);
  for (const char* failure : {"the service is down", ""}) {
    Answers::Of("accounts").failure = failure;
    File().Set("level", 4, true);
    Settle();
    EXPECT_TRUE(Cloud("Quests").is_null()) << failure;
  }
}

// While the machine was asleep, only the date went on, and nothing showed that another device has played meanwhile.
TEST_F(CloudSaves, AMachineThatSleptDoesNotOverwriteANewerSession) {
  PlayAndSend(3);
  BeginSessionElsewhere();
  File().Set("level", 4, true);
  Time::SetFakeUtc(Time::UtcNow() + TimeSpan::Hours(8).ticks);
  Settle();
  EXPECT_TRUE(CloudHas(3));
  EXPECT_EQ(Cloud("meta")["sessionId"]["value"], "another");
  EXPECT_EQ(conflicts, 1);
}

// The other device would take these saves for older ones that arrive late, and overwrite them.
TEST_F(CloudSaves, AnOfflineStartDoesNotOverwriteANewerSession) {
  PlayAndSend(3);
  BeginSessionElsewhere();
  Settle();
  SaveFileManager::ResumeSaving();  // the next run
  Answers::Of("database") = {.never = true};
  Start();
  Answers::Of("database") = {};
  Settle();
  Play(4);
  Settle();
  EXPECT_TRUE(CloudHas(3));
}

// The device that was used before keeps saving for a moment, with a clock that is far ahead.
TEST_F(CloudSaves, LateSavesOfTheOldSessionAreOverwritten) {
  PlayAndSend(3);
  Json before = Cloud("meta");
  Start();
  const std::string session = Backends::cloud::LocalMeta().Get<std::string>("sessionId");
  for (const char* file : {"Quests", "meta"})
    before["lastSave"]["value"][file] = "_" + std::to_string(DateTime(2099, 1, 1).Ticks());
  Json quests = Cloud("Quests");
  quests["level"]["value"] = 4;
  Backends::cloud::Db().Write(Backends::cloud::GetReference("Quests"), quests);
  Backends::cloud::Db().Write(Backends::cloud::GetReference("meta"), before);
  EXPECT_TRUE(StepUntil(app, [&] { return Cloud("meta")["sessionId"]["value"] == session; }))
      << "the other device wouldn't notice the new session";
  EXPECT_TRUE(CloudHas(3));
  EXPECT_EQ(File().Get<int>("level"), 3);
  OnNewDevice();
  EXPECT_EQ(File().Get<int>("level"), 3);
  EXPECT_EQ(conflicts, 0);
}

TEST_F(CloudSaves, APendingSaveDoesNotRestoreDeletedFiles) {
  for (const int frames : {1, 2, 3, 20}) {
    OnNewDevice();
    PlayAndSend(3);
    File().Set("level", 4, true);
    for (int i = 0; i < frames; ++i) app.Step();
    SaveFileManager::DeleteAllFiles();
    Settle();
    for (const char* file : {"Quests", "meta"}) EXPECT_TRUE(Cloud(file).is_null()) << file << " after " << frames;
  }
}

TEST_F(CloudSaves, InvalidCloudDataNeverReplacesASave) {
  player->SetCoin(100);
  Settle();
  Json meta = Cloud("meta");
  ASSERT_TRUE(meta.is_object());
  int64_t time = DateTime(2099, 1, 1).Ticks();
  for (const char* broken : {R"({"coin":"x"})", R"({"coin":{"__type":"int","value":"abc"}})", R"(["coin"])",
                             R"({"coin":{"__type":"int","value":-5000}})"}) {
    for (const char* file : {"CarSave", "meta"}) meta["lastSave"]["value"][file] = "_" + std::to_string(++time);
    Backends::cloud::Db().Write(Backends::cloud::GetReference("CarSave"), Json::parse(broken));
    Backends::cloud::Db().Write(Backends::cloud::GetReference("meta"), meta);
    Settle();
    Start();
    EXPECT_EQ(player->Coin(), 100) << broken;
  }
}

TEST_F(CloudSaves, FileNamesFromTheCloudCannotLeaveTheFolder) {
  PlayAndSend(3);
  Json meta = Cloud("meta");
  meta["lastSave"]["value"].update(Json::parse(RTDBUtils::SanitizeJson(R"({"../outside":5})", true).second));
  Backends::cloud::Db().Write(Backends::cloud::GetReference("meta"), meta);
  Settle();
  OnNewDevice();
  EXPECT_EQ(File().Get<int>("level"), 3);
  EXPECT_FALSE(SaveFileManager::HasSaveFile("../outside"));
}

}  // namespace
