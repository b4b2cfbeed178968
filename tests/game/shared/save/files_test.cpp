#include "engine/platform/Files.h"

#include "engine/base/ObjectGraph.h"
#include "engine/platform/Preferences.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/save/files/StashedSaves.h"
#include "tests/SmallDisk.h"
#include "tests/WriteBlocker.h"
#include "tests/game/driving/player/PlayerFixture.h"

using namespace StandardModules::Utils::QvFiles;
using enum Constants::FileType;
using Intent = FileSave::WriteIntent;

namespace {

constexpr const char *first = R"({"n":1})", *second = R"({"n":2})", *third = R"({"n":3})";

struct RecordFiles : testing::Test {
  TestApp app;
  const std::string sales = FileSerializer::GetFilePath(Sales), record = FileSerializer::GetFilePath(Save),
                    early = FileSerializer::PathPersistentData() + "gamedata.save";
  static std::optional<std::string> Load(Constants::FileType file) {
    return FileLoad::LoadStringWithLegacyChecks(file);
  }
  static void Store(Constants::FileType file, const char* text) {
    FileSave::Save(file, text, Intent::BackgroundSync);
    EXPECT_TRUE(FileSave::SaveAll());
  }
};

TEST_F(RecordFiles, DataThatCannotBeWrittenIsStillRead) {
  Store(Sales, R"({"a":1})");
  const WriteBlocker blocker(sales);
  FileSave::Save(Sales, R"({"a":2})", Intent::BackgroundSync);
  FileSave::FlushSaveQueue();
  EXPECT_EQ(Load(Sales), R"({"a":2})");
}

TEST_F(RecordFiles, TheLastSavedDataIsRead) {
  EXPECT_EQ(Load(Sales), std::nullopt);
  FileSave::Save(Sales, R"({"a":1})", true);
  FileSave::Save(Sales, R"({"a":2})", false);
  EXPECT_EQ(FileSave::SaveQueue.at(Sales).intent, Intent::UserAction);
  EXPECT_EQ(Load(Sales), R"({"a":2})") << "data can be read before it is written";
  FileSave::Save(Chests, "{}", true);
  FileSave::Save(Save, R"({"é":1})", true);
  FileSave::FlushSaveQueue();
  EXPECT_EQ(Load(LimitedSales), R"({"a":2})") << "both types share a file";
  EXPECT_EQ(Load(Chests), std::nullopt) << "empty data must not be saved";
  EXPECT_EQ(Load(Save), R"({"é":1})") << "one error must not affect the other files";
  EXPECT_EQ(Files::Read(sales)->size(), 16u) << "one encrypted block instead of readable text";
  FileSave::SavePlain(Quests, [] { return R"({"a":3})"; });
  EXPECT_TRUE(FileSave::SaveAll());
  EXPECT_EQ(Files::Read(FileSerializer::GetFilePath(Quests)), R"({"a":3})");

  FileSerializer::DeleteAllSavedPlayerFiles();
  EXPECT_EQ(Load(Sales), std::nullopt);
  FileSave::isReadOnlyMode = true;
  Store(Sales, first);
  FileSave::isReadOnlyMode = false;
  EXPECT_EQ(Load(Sales), std::nullopt);
}

TEST_F(RecordFiles, EachPlayerOfADeviceKeepsTheirOwnFiles) {
  Store(Save, first);
  Store(Chests, first);
  Preferences::SetInt("passUnlocked", 1);
  const std::string ofAva = *Files::Read(record);
  StashedSaves::Put("Ava");
  Files::Write(record, ofAva);  // as if the program had been killed before it deleted this file
  StashedSaves::Restore("Ava");
  StashedSaves::Put("Ava");
  EXPECT_EQ(Load(Save), std::nullopt) << "the next player starts from scratch";
  EXPECT_FALSE(Preferences::Has("passUnlocked"));
  Store(Save, second);
  Store(Sales, second);
  const std::string ofGuest = *Files::Read(record);
  StashedSaves::Restore("Ben");
  EXPECT_EQ(Load(Save), second) << "a player without stored files keeps the current ones";
  StashedSaves::Restore("Ava");
  EXPECT_EQ(Load(Save), first);
  EXPECT_EQ(Load(Chests), first);
  EXPECT_EQ(Load(Sales), std::nullopt) << "files of the other player must not remain";
  EXPECT_EQ(Preferences::GetInt("passUnlocked"), 1);
  StashedSaves::Put("Ava");
  Files::Write(record, ofGuest);  // killed again, when the guest's files were deleted
  StashedSaves::Restore("Ava");
  StashedSaves::Put("Ava");
  Store(Sales, first);
  StashedSaves::Restore("Ava");
  StashedSaves::Put("Ava");
  App::firstScene = "";
  App::Start();
  EXPECT_EQ(Load(Sales), first) << "the last of two guests who played in the meantime continues";
  FileSerializer::DeleteAllSavedPlayerFiles();
  StashedSaves::Restore("a guest");
  EXPECT_EQ(Load(Sales), second) << "the other one has lost nothing";
}

TEST_F(RecordFiles, APlayerWhoSignsOutKeepsAFileThatIsNotConvertedYet) {
  Files::Write(early, ObjectGraph{"Rovanta", "UserDataInfo", ParseJson(first)}.Write());
  StashedSaves::Put("Ava");
  EXPECT_EQ(Load(Save), std::nullopt);
  StashedSaves::Restore("Ava");
  EXPECT_EQ(Load(Save), first);
}

TEST_F(RecordFiles, ADamagedFileFallsBackToItsBackup) {
  const struct {
    const char* name;
    std::optional<std::string> file, old;  // none = as it was written
    std::optional<std::string> read;
  } cases[] = {{"whole", {}, {}, second},
               {"damaged", "x", {}, first},
               {"emptied", "", {}, first},
               {"invalid JSON", Crypto::Encrypt("[2", Sales), {}, first},
               {"a list instead of an object", Crypto::Encrypt("[]", Sales), {}, first},
               {"both damaged", "x", "x", std::nullopt}};
  for (const auto& c : cases) {
    Store(Sales, first);
    Store(Sales, second);
    if (c.file) Files::Write(sales, *c.file);
    if (c.old) Files::Write(sales + ".old", *c.old);
    EXPECT_EQ(Load(Sales), c.read) << c.name;
    EXPECT_EQ(Load(Sales), c.read) << c.name << ", the second time";
  }
}

TEST_F(RecordFiles, AFileThatCannotBeOpenedIsNotOverwritten) {
  Store(Sales, first);
  Store(Sales, second);
  std::filesystem::rename(sales, sales + ".kept");
  std::filesystem::create_symlink(sales, sales);  // can't be opened
  EXPECT_EQ(Load(Sales), std::nullopt);
  EXPECT_TRUE(FileSerializer::FileLocks.IsFileLocked(Sales));
  Store(Sales, third);
  std::filesystem::rename(sales + ".kept", sales);
  EXPECT_EQ(Load(Sales), second);
  EXPECT_FALSE(FileSerializer::FileLocks.IsFileLocked(Sales));
}

TEST_F(RecordFiles, AreNotWrittenToAFullDiskOrALockedFile) {
  EXPECT_TRUE(FileSave::IsSpaceEnough(40, 2'097'152));
  EXPECT_FALSE(FileSave::IsSpaceEnough(40, 2'097'153));
  Store(Sales, first);
  FileSerializer::FileLocks.LockFile(Sales);
  Store(Sales, second);
  EXPECT_EQ(Load(Sales), first);
  FileSave::Save(Sales, third, Intent::UserAction);
  FileSave::FlushSaveQueue();
  FileSerializer::FileLocks.UnlockFile(Sales);
  EXPECT_EQ(Load(Sales), third);
}

TEST_F(RecordFiles, OldFormatsAreStillRead) {
  const std::string json = R"({"coins":5,"name":null})";
  const auto graph = [](const char* type, const Json& value) { return ObjectGraph{"Rovanta", type, value}.Write(); };
  const struct {
    const char* name;
    Constants::FileType type;
    std::string path, content;
  } cases[] = {{"plain text", Sales, sales, json},
               {"plain record", Save, early, graph("UserDataInfo", ParseJson(json))},
               {"encrypted text", Sales, sales, Crypto::Encrypt(graph("string", json), Sales)},
               {"encrypted record", Save, record, Crypto::Encrypt(graph("UserDataInfo", ParseJson(json)), Save)}};
  for (const auto& c : cases) {
    Files::Write(c.path, c.content);
    EXPECT_EQ(Load(c.type), json) << c.name;
    EXPECT_EQ(Load(c.type), json) << c.name << ", in the next run";
    EXPECT_FALSE(Files::Read(early)) << c.name;
    Store(c.type, first);
    EXPECT_EQ(Load(c.type), first) << c.name << ", after a save";
    Files::Delete(c.path);
  }
  Files::Write(early, graph("PlayerData", {{"coin", 1}}));
  EXPECT_EQ(Load(Save), std::nullopt);
  EXPECT_TRUE(Files::Read(early)) << "it belongs to the driving game";
}

TEST_F(RecordFiles, AnOldFileThatCouldNotBeConvertedDoesNotReplaceLaterSaves) {
  Files::Write(early, ObjectGraph{"Rovanta", "UserDataInfo", ParseJson(first)}.Write());
  {
    const WriteBlocker fullDisk(record);
    EXPECT_EQ(Load(Save), first);
  }
  Store(Save, second);
  EXPECT_EQ(Load(Save), second);
  Files::Write(record, "damaged");
  EXPECT_EQ(Load(Save), second) << "the previous version is newer, too";
}

struct SmallDiskFiles : SmallDisk, RecordFiles {
  SmallDiskFiles() : SmallDisk(20) {}
};

TEST_F(SmallDiskFiles, AnOldFileDoesNotReplaceLaterSaves) {
  if (!There()) GTEST_SKIP() << "this account can't mount a disk";
  Files::Write(early, ObjectGraph{"Rovanta", "UserDataInfo", ParseJson(first)}.Write());
  EXPECT_EQ(Load(Save), first);
  Store(Save, second);
  EXPECT_EQ(Load(Save), second);
}

struct Loose {
  int whole = 7;
  float number = 7;
  bool flag = false;
  std::string text = "old";
  std::vector<int> list;
  std::optional<int> maybe;
};
FIELDS(Loose, whole, number, flag, text, list, maybe)

TEST(PlainJson, ValuesOfOtherTypesAreConverted) {
  const std::pair<const char*, const char*> cases[] = {
      {R"("whole":2.5)", R"("whole":2,)"},
      {R"("whole":3.5)", R"("whole":4,)"},
      {R"("whole":" -12 ")", R"("whole":-12,)"},
      {R"("whole":true)", R"("whole":1,)"},
      {R"("list":["1",2.0,true])", R"("list":[1,2,1])"},
      {R"("number":"0.5")", R"("number":0.5,)"},
      {R"("number":true)", R"("number":1.0,)"},
      {R"("flag":2)", R"("flag":true,)"},
      {R"("flag":"FALSE")", R"("flag":false,)"},
      {R"("text":12)", R"("text":"12",)"},
      {R"("text":true)", R"("text":"True",)"},
  };
  for (const auto& [member, read] : cases) {
    const auto loose = ObscuredDataUtils::FromJson<Loose>(fmt::format("{{{}}}", member), false);
    EXPECT_NE(ObscuredDataUtils::GetJson(loose).find(read), std::string::npos) << member;
  }
}

TEST(PlainJson, ErrorsSkipTheMemberOrAreThrown) {
  TestApp app;
  for (const char* text : {R"({"whole":3000000000,"text":"new"})", R"({"whole":"many","text":"new"})",
                           R"({"flag":"yes","text":"new"})", R"({"list":5,"text":"new"})"}) {
    EXPECT_ANY_THROW(ObscuredDataUtils::FromJson<Loose>(text, false)) << text;
    const auto loose = ObscuredDataUtils::FromJson<Loose>(text, true);
    EXPECT_EQ(loose.whole, 7) << text;
    EXPECT_EQ(loose.text, "new") << text;
  }
  EXPECT_ANY_THROW(ObscuredDataUtils::FromJson<Loose>("{", false));
  EXPECT_EQ(ObscuredDataUtils::FromJson<Loose>("{", true).text, "old");
  EXPECT_EQ(ObscuredDataUtils::FromJson<Loose>(R"({"text":null,"whole":null})", false).text, "old");
  EXPECT_EQ(ObscuredDataUtils::FromJson<Loose>(R"({"text":null,"whole":null})", true).whole, 0);
}

TEST(PlainJson, StringsStayUnchangedAndNumbersAreGrouped) {
  EXPECT_EQ(ObscuredDataUtils::GetJson("as it is"), "as it is");
  EXPECT_EQ(ObscuredDataUtils::GetJson(Loose()), R"({"whole":7,"number":7.0,"flag":false,"text":"old","list":[]})");
  const std::pair<int, const char*> numbers[] = {{1234567, "1 234 567"}, {999, "999"}, {-1234, "-1 234"}, {0, ""}};
  for (const auto& [number, text] : numbers) EXPECT_EQ(ObscuredDataUtils::SpaceFormatString(number), text);
}

}  // namespace
