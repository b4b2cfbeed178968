#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/driving/progression/statistics/StatManager.h"
#include "tests/InAnotherRun.h"
#include "tests/StepUntil.h"

using namespace StandardModules::QvStats;

namespace {

struct RaceStat : GameStat {
  std::string track;
  int place = 0;
  float seconds = 0;
};
FIELDS_OF(RaceStat, GameStat, track, place, seconds)

struct Statistics : testing::Test {
  TestApp app;
  StatManager* stats = (new SceneObject)->Add<StatManager>();
  size_t heard = 0;
  const std::deque<RaceStat>* history = nullptr;

  void Fetch() {
    StatManager::OnStatListUpdated([this](std::type_index, const StatList& list) {
      ++heard;
      history = &list.Of<RaceStat>();
    });
    StatManager::FetchStats<RaceStat>();
  }
  void StoreAll() {
    stats->SetEnabled(false);
    stats->SetEnabled(true);
  }
  static SQLite::Database Open() {  // works even while the manager is writing
    return SQLite::Database((Files::DataFolder() / "PlayerStats.bytes").string(),
                            SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 10'000);
  }
};

TEST_F(Statistics, AreLoadedInOrderWithNewEntries) {
  stats->RecordStat(RaceStat{{20}, "Bay's \"end\"", 2, 61.5f});
  stats->RecordStat(RaceStat{{10}, "Hill", 1, 50});
  stats->RecordStat(RaceStat{{15, true}, "hidden"});
  Fetch();
  stats->RecordStat(RaceStat{{30}, "later", 3, 70});
  ASSERT_TRUE(StepUntil(app, [&] { return history && history->size() == 3; }));
  EXPECT_EQ(history->front().track, "Hill");
  EXPECT_EQ((*history)[1].track, "Bay's \"end\"");
  EXPECT_EQ((*history)[1].seconds, 61.5f);
  EXPECT_EQ(history->back().track, "later");
  EXPECT_EQ(StatManager::GetStartDateTicks(99, StatManager::StatPeriod::AllTime), 10);
  const size_t before = heard;
  stats->RecordStat(RaceStat{});
  EXPECT_EQ(heard, before + 1);
  EXPECT_GT(history->back().Timestamp, 30);
  StoreAll();
  stats->RecordStat(RaceStat{});  // restarts the writer
  StoreAll();
  EXPECT_EQ(Open().execAndGet("SELECT COUNT(*) FROM RaceStat").getInt(), 6);
}

TEST_F(Statistics, AnOldTableGetsNewColumnsAndKeepsItsRows) {
  Open().exec(
      "CREATE TABLE RaceStat (Timestamp INTEGER, HideFromGraphs INTEGER, track TEXT, gone TEXT);"
      "INSERT INTO RaceStat VALUES (5, 0, 'old', 'x')");
  stats->RecordStat(RaceStat{{6}, "new", 1, 2});
  Fetch();
  ASSERT_TRUE(StepUntil(app, [&] { return history && history->size() == 2; }));
  EXPECT_EQ(history->front().track, "old");
  EXPECT_EQ(history->front().place, 0);
  EXPECT_EQ(Open().execAndGet("SELECT COUNT(*) FROM sqlite_master WHERE type = 'table'").getInt(), 1);
}

TEST(StatDatabase, KeepsCommittedDataWhenKilled) {
  TestApp app;
  const auto file = Files::DataFolder() / "killed.bytes";
  int committed = 0;
  for (int kill = 0; kill < 100; ++kill) {
    int channel[2];
    ASSERT_EQ(pipe(channel), 0);
    const auto write = [&] {
      StatDatabase database(file);
      do {
        for (int i = 0; i < 10; ++i)
          database.Do([](SQLite::Database& db) {
            StatDatabase::EnsureTable(db, "RaceStat", ColumnsOf<RaceStat>());
            StatDatabase::Insert(db, "RaceStat", RaceStat{{1}, "track", 1, 1});
          });
        database.Finish();
      } while (::write(channel[1], "x", 1) == 1);
    };
    const int latest = committed ? 60'000 : 60'000 * (1 + kill / 5);  // a busy machine takes longer to begin
    InAnotherRun(write, Random::Range(2000, latest));
    close(channel[1]);
    char batch;
    while (read(channel[0], &batch, 1) == 1) committed += 10;
    close(channel[0]);
    if (!committed) continue;
    SQLite::Database database(file.string(), SQLite::OPEN_READWRITE);
    const int stored = database.execAndGet("SELECT COUNT(*) FROM RaceStat").getInt();
    ASSERT_GE(stored, committed);
    ASSERT_EQ(database.execAndGet("PRAGMA integrity_check").getString(), "ok");
    committed = stored;
  }
  EXPECT_GT(committed, 0);
}

TEST(StatPeriods, CountMonthsWeeksDaysAndHours) {
  using Size = StatManager::GroupSize;
  const auto ticks = [](int month, int day) { return DateTime(2026, month, day).Ticks(); };
  const struct {
    Size size;
    int64_t start, end;
    int difference, count;
  } cases[] = {{Size::Month, ticks(1, 31), ticks(3, 1), 2, 3},
               {Size::Week, ticks(1, 1), ticks(1, 14), 1, 2},
               {Size::Day, ticks(1, 1), ticks(1, 14), 13, 13},
               {Size::Hour, ticks(1, 1), ticks(1, 2), 24, 24}};
  for (const auto& c : cases) {
    EXPECT_EQ(StatManager::GetGroupDifference(c.size, c.start, c.end), c.difference);
    EXPECT_EQ(StatManager::GetGroupCount(c.size, c.start, c.end), c.count);
  }
}

}  // namespace
