#include "engine/platform/Files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <thread>

#include "engine/platform/Preferences.h"
#include "engine/platform/WriteQueue.h"
#include "engine/scene/App.h"
#include "tests/InAnotherRun.h"

using namespace engine;

// Used by the WriteQueue test, which needs an object that is destroyed when the program ends. The text is too long for
// the string's internal buffer, so its memory is really freed.
static const std::string lastSave(100, 'a');

TEST(Files, AKilledWriteLeavesTheOldOrTheNewFile) {
  Files::UseTemporaryFolder();
  const auto file = Files::DataFolder() / "save";
  const std::string one(300'000, 'a'), other(200'000, 'b');
  ASSERT_TRUE(Files::Write(file, one));
  int replaced = 0;
  for (int kill = 0; kill < 60; ++kill) {
    InAKilledRun([&] {
      for (;;) {
        Files::Write(file, other, true);
        Files::Write(file, one, true);
      }
    });
    const auto now = Files::Read(file);
    ASSERT_TRUE(now == one || now == other) << "after kill " << kill;
    replaced += now == other;
  }
  EXPECT_GT(replaced, 0) << "nothing was ever written";
}

TEST(Files, KeepsABackupAndFailedWritesChangeNothing) {
  Files::UseTemporaryFolder();
  const auto file = Files::DataFolder() / "save";
  EXPECT_TRUE(Files::Write(file, "1"));
  EXPECT_TRUE(Files::Write(file, "2", true));
  EXPECT_EQ(Files::Read(file.string() + ".old"), "1");
  EXPECT_FALSE(Files::Write(file / "below a file", "3"));
  EXPECT_EQ(Files::Read(file), "2");
  EXPECT_EQ(Files::List(Files::DataFolder()).size(), 3u) << "expected only the marker, the file and its backup";
}

TEST(Files, ADamagedFileFallsBackToItsBackup) {
  for (const std::string& damage : {std::string(), std::string("{\"coins\": 1"), std::string(20, '\0')}) {
    Files::UseTemporaryFolder();
    const auto file = Files::DataFolder() / "store.json", old = Files::DataFolder() / "store.json.old";
    EXPECT_EQ(Files::ReadJson(file), Json::object());
    ASSERT_TRUE(Files::WriteJson(file, "[1]"));
    Files::Write(file, damage);
    EXPECT_EQ(Files::ReadJson(file), Json({1})) << "even if it was written only once";
    ASSERT_TRUE(Files::WriteJson(file, "[2]") && Files::WriteJson(file, "[3]"));
    EXPECT_EQ(Files::ReadJson(file), Json({3}));
    EXPECT_EQ(Files::Read(file.string() + ".damaged"), damage) << "the damaged file is kept for support";

    Files::Write(file, damage);
    ASSERT_TRUE(Files::WriteJson(file, "[4]"));
    EXPECT_EQ(Files::Read(old), "[2]") << "a damaged file must not become the backup";
    Files::Write(file, damage);
    Files::Write(old, damage);
    EXPECT_THROW(Files::ReadJson(file), std::runtime_error);
  }
}

TEST(Files, AFileThatCannotBeOpenedIsNotReplaced) {
  Files::UseTemporaryFolder();
  const auto file = Files::DataFolder() / "store.json";
  ASSERT_TRUE(Files::WriteJson(file, "[1]"));
  InAnotherRun([&] {
    const rlimit noFiles{};
    ::setrlimit(RLIMIT_NOFILE, &noFiles);
    Files::WriteJson(file, "[2]");
  });
  EXPECT_EQ(Files::Read(file), "[1]");
}

// The last save of a run may still be written while the program ends.
TEST(WriteQueue, FinishesBeforeGlobalObjectsAreDestroyed) {
  Files::UseTemporaryFolder();
  const auto file = Files::DataFolder() / "last";
  InAnotherRun([&] {
    const auto slowly = [] {
      ::usleep(100'000);
      return lastSave;
    };
    WriteQueue::Add({{file, slowly}}, [](bool) {});
  });
  EXPECT_EQ(Files::Read(file), lastSave);
}

TEST(Files, LocksEndWithTheirProcess) {
  using Wait = FileLock::Wait;
  Files::UseTemporaryFolder();
  const auto folder = Files::DataFolder(), file = folder / "lock", answer = folder / "told";
  for (const auto& place : {folder, file}) {
    std::optional<FileLock> mine(std::in_place, place);
    InAnotherRun([&] { Files::Write(answer, FileLock(place, Wait::No).Held() ? "free" : "taken"); });
    EXPECT_EQ(Files::Read(answer), "taken") << place;
    mine.reset();
    InAnotherRun([&] {
      const FileLock its(place);
      ::kill(::getpid(), SIGKILL);
    });
    EXPECT_TRUE(FileLock(place, Wait::No).Held()) << place;
  }
  {
    const FileLock mine(file, Wait::No, FileLock::Share::Yes);
    for (const auto share : {FileLock::Share::Yes, FileLock::Share::No}) {
      InAnotherRun([&] { Files::Write(answer, FileLock(file, Wait::No, share).Held() ? "free" : "taken"); });
      EXPECT_EQ(Files::Read(answer), share == FileLock::Share::Yes ? "free" : "taken");
    }
  }
  EXPECT_THROW(FileLock(file / "below a file", Wait::No), std::runtime_error);
}

TEST(Files, WipesOnlyFoldersThatTheGameCreated) {
  Files::UseTemporaryFolder();
  const auto mine = Files::DataFolder(), foreign = mine / "documents";
  std::filesystem::create_directory(foreign);
  ASSERT_TRUE(Files::Write(foreign / "letter", "dear"));
  Files::UseDataFolder(foreign);
  EXPECT_FALSE(Files::WipeData());
  EXPECT_EQ(Files::Read(foreign / "letter"), "dear");
  Files::UseDataFolder(mine);
  EXPECT_TRUE(Files::WipeData());
  EXPECT_FALSE(std::filesystem::exists(foreign));
}

TEST(Preferences, AreThreadSafeAndKeptForTheNextRun) {
  Files::UseTemporaryFolder();
  InAnotherRun([] {
    std::vector<std::thread> threads;
    for (int t = 0; t < 8; ++t)
      threads.emplace_back([t] {
        for (int i = 0; i < 100; ++i) {
          Preferences::SetInt("n" + std::to_string(t) + "." + std::to_string(i), i);
          if (i % 25 == 0) Preferences::Flush();
        }
      });
    for (std::thread& thread : threads) thread.join();
    Preferences::SetString("name", "Zoë");
    Preferences::SetFloat("volume", 0.1f);
    Preferences::SetInt("gone", 1);
    Preferences::Delete("gone");
  });
  for (int t = 0; t < 8; ++t)
    for (int i = 0; i < 100; ++i)
      ASSERT_EQ(Preferences::GetInt("n" + std::to_string(t) + "." + std::to_string(i), -1), i);
  EXPECT_EQ(Preferences::GetString("name"), "Zoë");
  EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
  EXPECT_EQ(Preferences::GetInt("volume", 7), 7) << "a value of another type counts as missing";
  EXPECT_FALSE(Preferences::Has("gone"));
}

TEST(Preferences, ADamagedFileLosesOnlyTheLastChange) {
  Files::UseTemporaryFolder();
  for (const char* key : {"first", "second"}) InAnotherRun([&] { Preferences::SetInt(key, 1); });
  Files::Write(Files::DataFolder() / "preferences.json", "{");
  InAnotherRun([] { Preferences::SetInt("third", 1); });
  std::string found;
  for (const char* key : {"first", "second", "third"}) found += std::to_string(Preferences::GetInt(key));
  EXPECT_EQ(found, "101");
}

TEST(Preferences, AreSavedWhenTheGameIsPaused) {
  TestApp app;
  App::pausing.Add([](bool) { Preferences::SetInt("paused", 1); });
  App::SetPaused(true);
  EXPECT_NE(Files::Read(Files::DataFolder() / "preferences.json").value_or("").find("paused"), std::string::npos);
}
