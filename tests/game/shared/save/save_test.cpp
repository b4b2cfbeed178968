#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/InAnotherRun.h"
#include "tests/SmallDisk.h"
#include "tests/WriteBlocker.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

using StandardModules::SaveSystem::SaveBackend;

struct Saves : PlayerFixture {
  static SaveFile& File() { return SaveFileManager::GetSaveFile("Quests"); }
};

TEST_F(Saves, EveryTypeOfValueIsRestored) {
  const int64_t ticks = 638'000'000'000'000'001;
  const CarSaveData car(7, 2, ResourceType::Diamond, {{"Engine", 5, 1, false}});
  File().Set("whole", ticks);
  File().Set("decimal", 0.1f);
  File().Set("text", std::string("é\n\"quoted\""));
  File().Set("kind", MissionMarkerType::Event);
  File().Set("map", OrderedMap<int, std::vector<bool>>{{3, {true, false}}, {1, {}}});
  File().Set("record", std::vector<CarSaveData>{car});
  File().Subfile("season")->Set("level", 4);
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(File().Get<int64_t>("whole"), ticks);
  EXPECT_EQ(File().Get<float>("decimal"), 0.1f);
  EXPECT_EQ(File().Get<std::string>("text"), "é\n\"quoted\"");
  EXPECT_EQ(File().Get<MissionMarkerType>("kind"), MissionMarkerType::Event);
  const auto map = File().Get<OrderedMap<int, std::vector<bool>>>("map");
  EXPECT_EQ(map.begin()->first, 3) << "the order of the keys is kept";
  EXPECT_EQ(map.at(3), (std::vector<bool>{true, false}));
  EXPECT_EQ(ToJson(File().Get<std::vector<CarSaveData>>("record")), ToJson(std::vector<CarSaveData>{car}));
  EXPECT_EQ(File().Subfile("season")->Get<int>("level"), 4);
  EXPECT_EQ(File().Get<int>("missing", 9), 9);
  EXPECT_EQ(File().Get<int>("missing", 8), 8);
}

TEST_F(Saves, ReadingANumberAsAnotherTypeChangesNothing) {
  const int64_t ticks = 638'000'000'000'000'001;
  File().Set("coins", 5000);
  File().Set("ticks", ticks);
  File().Set("share", 0.75f);
  for (const char* run : {"this run", "the next run"}) {
    EXPECT_TRUE(File().Get<bool>("coins")) << run;
    EXPECT_EQ(File().Get<int>("coins"), 5000) << run;
    EXPECT_EQ(File().Get<float>("ticks"), float(ticks)) << run;
    EXPECT_EQ(File().Get<int64_t>("ticks"), ticks) << run;
    EXPECT_TRUE(File().Get<bool>("share")) << run;
    EXPECT_EQ(File().Get<float>("share"), 0.75f) << run;
    SaveFileManager::SaveNow();
    Restart();
  }
}

// Values as a newer version of the game may leave them.
TEST_F(Saves, UnreadableValuesAreKeptBesideNewOnes) {
  const int64_t many = 5'000'000'000;
  const OrderedMap<std::string, int> cars{{"20", 3}};
  const std::vector<std::string> names{"Ada"};
  const auto store = [&](int64_t coins) {
    SaveFile& record = SaveFileManager::GetSaveFile("CarSave");
    record.Load("");
    record.Set("coin", coins);
    record.Set("ownedCars", cars);
    record.Set("nickname", names, true);
    Restart();
  };
  for (const int64_t coins : {many, many + 1}) {  // the second value replaces what was kept of the first
    store(coins);
    EXPECT_EQ(player->Coin(), 0);
    EXPECT_FALSE(player->OwnsAnyCar());
    player->SetCoin(player->Coin() + 10);
    player->AddReward(ResourceType::Car, 20);
    player->userData->nickname = std::string("Bea");  // without reading the old one first
    Restart();
    EXPECT_EQ(player->Coin(), 10);
    EXPECT_TRUE(player->OwnsCar(20));
    EXPECT_EQ(player->Nickname(), "Bea");
    SaveFile& record = SaveFileManager::GetSaveFile("CarSave");
    EXPECT_EQ(record.Get<int64_t>("coin_unread"), coins);
    EXPECT_EQ((record.Get<OrderedMap<std::string, int>>("ownedCars_unread")), cars);
    EXPECT_EQ(record.Get<std::vector<std::string>>("nickname_unread"), names);
  }
}

TEST_F(Saves, ADamagedFileIsReplacedByItsBackup) {
  const struct {
    const char* name;
    std::function<void(const std::filesystem::path&)> harm;
    bool loads;
    int level;
  } cases[] = {
      {"whole", [](const auto&) {}, true, 2},
      {"missing", [](const auto& file) { Files::Delete(file); }, true, 1},
      {"empty", [](const auto& file) { Files::Write(file, ""); }, true, 1},
      {"damaged", [](const auto& file) { Files::Write(file, std::string(200, 'x')); }, true, 1},
      {"cut off", [](const auto& file) { Files::Write(file, Files::Read(file)->substr(0, 40)); }, true, 1},
      {"both gone",
       [](const auto& file) {
         Files::Delete(file);
         Files::Delete(file.string() + ".old");
       },
       true, 0},
      {"both empty",
       [](const auto& file) {
         Files::Write(file, "");
         Files::Write(file.string() + ".old", "");
       },
       true, 0},
      {"both damaged",
       [](const auto& file) {
         Files::Write(file, "x");
         Files::Write(file.string() + ".old", "x");
       },
       false, 0},
  };
  static std::string said;  // outlives the test, as the log hook does
  AddLogHook([](LogLevel, const std::string& text, const std::string&) { said += text; });
  for (const auto& c : cases) {
    for (const int level : {1, 2}) {
      File().Set("level", level, true);
      app.Step();
      SaveFileManager::FinishSaving();
    }
    for (const char* time : {" once", " again"}) {
      c.harm(Files::DataFolder() / "Quests");
      said.clear();
      Restart();
      EXPECT_EQ(said.find("Restored Quests from .old backup") != std::string::npos, c.level == 1) << c.name << time;
      EXPECT_EQ(SaveFileManager::LoadedStatus() == LoadStatus::Loaded, c.loads) << c.name << time;
      if (!c.loads) continue;
      EXPECT_EQ(File().Get<int>("level"), c.level) << c.name << time;
      SaveFileManager::SaveNow();
      app.Step();
      SaveFileManager::FinishSaving();
    }
    Files::Delete(Files::DataFolder() / "Quests");
    Files::Delete(Files::DataFolder() / "Quests.old");
    Restart();
  }
}

TEST_F(Saves, DamagedAdStatisticsDoNotStopTheGame) {
  const std::string name = "AdsTrackingInfov3";
  SaveFileManager::GetSaveFile(name).Set("seen", 4, true);
  File().Set("level", 3, true);
  Restart();
  for (const std::string& file : {name, name + ".old"}) Files::Write(Files::DataFolder() / file, "x");
  Restart();
  EXPECT_EQ(SaveFileManager::LoadedStatus(), LoadStatus::Loaded);
  EXPECT_EQ(File().Get<int>("level"), 3);
  EXPECT_TRUE(Files::Read(Files::DataFolder() / (name + ".damaged"))) << "the damaged file is kept";
}

TEST_F(Saves, SavesAreFoundWithoutTheMetaFile) {
  const auto folder = Files::DataFolder();
  Files::Write(folder / "letter", "no save");
  Files::Write(folder / "notes.old", "nor this");
  player->SetCoin(7777);
  File().Set("level", 3, true);
  Restart();
  for (const char* gone : {"meta", "meta.old", "Quests"}) Files::Delete(folder / gone);
  Restart();
  EXPECT_EQ(SaveFileManager::LoadedStatus(), LoadStatus::Loaded);
  EXPECT_EQ(player->Coin(), 7777);
  EXPECT_EQ(File().Get<int>("level"), 3) << "from the backup";
  for (const char* damaged : {"meta", "meta.old"}) Files::Write(folder / damaged, "x");
  Restart();
  EXPECT_EQ(SaveFileManager::LoadedStatus(), LoadStatus::Loaded);
  EXPECT_EQ(player->Coin(), 7777);
  SaveFileManager::SaveNow();
  Restart();
  const auto saved = SaveFileManager::Get<OrderedMap<std::string, int64_t>>(SaveFileManager::KeyLastSave, {},
                                                                            SaveFileManager::MetaFile);
  EXPECT_TRUE(saved.count("CarSave") && saved.count("Quests"))
      << "without save times, older copies in the cloud would win";
}

TEST_F(Saves, TheMetaFileIsWrittenLast) {
  Restart();
  const auto meta = Files::DataFolder() / "meta", quests = Files::DataFolder() / "Quests";
  const auto before = Files::Read(meta);
  {
    const WriteBlocker blocker(quests);
    File().Set("level", 3, true);
    app.Step();
    SaveFileManager::FinishSaving();
    EXPECT_EQ(Files::Read(meta), before) << "it would list an old file as new";
  }
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_NE(Files::Read(meta), before);
  EXPECT_EQ(File().Get<int>("level"), 3);
}

TEST_F(Saves, SavesWhenThePlayerIsIdle) {
  player->SetCurrentCarId(20);  // a change that is not saved at once
  Input::SetKey("W", true);
  app.Run(5);
  EXPECT_TRUE(SaveFileManager::HasDirtyFiles()) << "nothing is saved while the player drives";
  Input::SetKey("W", false);
  app.Run(2.2f);
  SaveFileManager::FinishSaving();
  EXPECT_FALSE(SaveFileManager::HasDirtyFiles());
}

TEST_F(Saves, FailedWritesAreRepeatedWithTheNextSave) {
  const auto inTheWay = Files::DataFolder() / "Quests";
  std::filesystem::create_directories(inTheWay / "full");
  SaveFileManager::FinishSaving();
  static int saved;  // outlives the test: quitting saves too
  saved = 0;
  SaveFileManager::OnDataSaved.Add([] { ++saved; });
  File().Set("level", 3, true);
  app.Step();
  SaveFileManager::FinishSaving();
  EXPECT_EQ(saved, 0);
  EXPECT_TRUE(File().IsDirty);
  std::filesystem::remove_all(inTheWay);
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_GT(saved, 0);
  EXPECT_EQ(File().Get<int>("level"), 3);
}

TEST_F(Saves, AKillNeverLosesSavedProgress) {
  const auto told = Files::DataFolder() / "told";
  for (int i = 0; i < 200 || (player->Coin() == 0 && i < 1000); ++i) {  // a busy machine needs longer for a save
    InAnotherRun(
        [&] {
          for (;;) {
            player->SetCoin(player->Coin() + 1);
            player->SetDiamond(player->Coin());
            QvPrefs::SetInt("paid", player->Coin());
            app.Step();
            SaveFileManager::FinishSaving();
            Files::Write(told, std::to_string(player->Coin()));
          }
        },
        (300 + i * 97) * (player->Coin() ? 1 : 10));  // microseconds; a busy machine needs more for the first save
    Restart();
    ASSERT_EQ(SaveFileManager::LoadedStatus(), LoadStatus::Loaded) << "after kill " << i;
    ASSERT_GE(player->Coin(), std::stoi(Files::Read(told).value_or("0"))) << "after kill " << i;
    ASSERT_EQ(player->Diamond(), player->Coin()) << "only part of a frame was saved, kill " << i;
    ASSERT_EQ(QvPrefs::GetInt("paid"), player->Coin()) << "one file without the other, kill " << i;
  }
  EXPECT_GT(player->Coin(), 0) << "nothing was ever saved";
}

// A reward and the mark that it was taken are saved together, even while the previous save is still being written.
TEST_F(Saves, AreWrittenTogetherWithTheCardGamesFiles) {
  File().Set("level", 3, true);
  app.Step();
  QvPrefs::SetInt("taken", 1);
  FileSave::Save(Constants::FileType::Save, R"({"coins": 9})", FileSave::WriteIntent::UserAction);
  FileSave::FlushSaveQueue();
  EXPECT_FALSE(SaveFileManager::HasDirtyFiles());
}

TEST_F(Saves, FailedWritesOfTheCardGameAreRepeated) {
  const auto coins = [](int count) {
    FileSave::Save(Constants::FileType::Save, fmt::format(R"({{"coins": {}}})", count),
                   FileSave::WriteIntent::UserAction);
  };
  const std::filesystem::path record =
      StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::Save);
  const auto failToStore = [&](int count) {
    const WriteBlocker blocker(record);
    coins(count);
    EXPECT_FALSE(SaveFileManager::SaveAll());
  };
  QvPrefs::SetInt("taken", 1);
  failToStore(9);
  File().Set("level", 3, true);  // a change in the other game alone
  app.Step();
  SaveFileManager::FinishSaving();
  EXPECT_TRUE(FileSave::SaveQueue.empty());
  EXPECT_TRUE(Files::Read(record));

  failToStore(10);
  SaveFileManager::SaveNow();  // nothing else has changed
  app.Step();
  SaveFileManager::FinishSaving();
  EXPECT_TRUE(FileSave::SaveQueue.empty());
}

// 20 MiB are enough for every save, although the card game once kept more than that free.
struct SmallDiskSaves : SmallDisk, Saves {
  SmallDiskSaves() : SmallDisk(20) {}
  void SetUp() override {
    if (!There()) GTEST_SKIP() << "this account can't mount a disk";
    Saves::SetUp();
    (new SceneObject)->Add<QvGameManager>();
  }
  // Saves the coins together with a record of the card game.
  void Earn(int coins) {
    player->SetCoin(coins);
    FileSave::Save(Constants::FileType::Save, R"({"coins": 9})", FileSave::WriteIntent::UserAction);
    app.Step();
    SaveFileManager::FinishSaving();
  }
};

TEST_F(SmallDiskSaves, AFullDiskIsReportedOnce) {
  Earn(1);
  Restart();
  EXPECT_EQ(player->Coin(), 1);
  ASSERT_FALSE(SystemDialog::Current());
  Fill();
  Earn(2);
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_EQ(SystemDialog::Current()->title, "Not enough space");
  Earn(3);
  MakeRoom();
  SystemDialog::Answer(0);
  EXPECT_FALSE(SystemDialog::Current());
  app.Step();
  SaveFileManager::FinishSaving();
  EXPECT_FALSE(SaveFileManager::HasDirtyFiles()) << "saving is repeated once there is space";
  EXPECT_TRUE(FileSave::SaveQueue.empty());
  Restart();
  EXPECT_EQ(player->Coin(), 3);
}

TEST_F(Saves, RequestsInOneFrameCauseOneSave) {
  struct Slow : SaveBackend {
    std::shared_ptr<int> saves;  // used until the game ends
    explicit Slow(std::shared_ptr<int> saves) : saves(std::move(saves)) {}
    void Load() override {}
    void Save() override { ++*saves; }
    void Delete(SaveFile&) override {}
  };
  const auto saves = std::make_shared<int>();
  auto owned = std::make_unique<Slow>(saves);
  Slow* backend = owned.get();
  SaveFileManager::UseBackend(std::move(owned));
  app.Step();
  EXPECT_EQ(File().Get<int>("a", 5), 5) << "nothing can be read while loading";
  SaveFileManager::SaveNow();
  app.Step();
  EXPECT_EQ(*saves, 0);
  backend->OnLoadSuccess.Raise();
  for (int i = 0; i < 3; ++i) File().Set("a", i, true);
  app.Step();
  EXPECT_EQ(*saves, 1);
  File().Set("a", 4, true);
  app.Step();
  EXPECT_EQ(*saves, 1) << "the previous save hasn't finished";
  backend->OnSaveSuccess.Raise();
  app.Step();
  EXPECT_EQ(*saves, 2);
  backend->OnSaveSuccess.Raise();
}

TEST_F(Saves, PreferencesFollowThePlayerExceptDeviceSettings) {
  QvPrefs::SetInt("wins", 3);
  QvPrefs::SetBool("seen", true);
  QvPrefs::SetIntArr("scores", {1, -2, 3});
  QvPrefs::SetDate("since", DateTime(2024, 3, 14, 18, 5, 9));
  QvPrefs::SetString("currentLanguage", "DE");
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(QvPrefs::GetInt("wins"), 3);
  EXPECT_TRUE(QvPrefs::GetBool("seen"));
  EXPECT_EQ(QvPrefs::GetIntArr("scores"), (std::vector<int>{1, -2, 3}));
  EXPECT_EQ(QvPrefs::GetIntArr("none", 2, 9), (std::vector<int>{9, 9}));
  EXPECT_EQ(QvPrefs::GetDate("since", {}), DateTime(2024, 3, 14, 18, 5, 9));
  EXPECT_EQ(QvPrefs::Increment("wins", 20, 0, 10), 10);
  EXPECT_EQ(QvPrefs::IntArrFromStr("[1,x,3]"), (std::vector<int>{1, 0, 3}));
  const SaveFile& travelling = SaveFileManager::GetSaveFile("PrefData");
  EXPECT_TRUE(travelling.IsSet("wins"));
  EXPECT_FALSE(travelling.IsSet("currentLanguage"));
  // The card game's save data doesn't travel either, so these must stay with it.
  for (const char* key : {"goalTarget", "CoopModeCount", "lastBattlePassTier", "HighestArenaShown"}) {
    QvPrefs::SetInt(key, 3);
    EXPECT_FALSE(travelling.IsSet(key)) << key;
  }
  SaveFileManager::SaveNow();
  Restart();
  QvPrefs::DeleteAll();
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(QvPrefs::GetInt("wins"), 0) << "also in the next run";
}

TEST_F(Saves, AWipeLeavesNothingOnTheDevice) {
  File().Set("level", 3, true);
  app.Step();
  SaveFileManager::WipeAllData();
  File().Set("level", 4, true);
  Preferences::SetInt("later", 1);
  app.Run(2);
  App::SetPaused(true);
  for (const auto& file : Files::List(Files::DataFolder()))
    EXPECT_EQ(file.filename(), ".made-by-rovanta") << "nothing may be written after a wipe";
}

}  // namespace
