#pragma once
#include "game/driving/progression/statistics/StatDatabase.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::QvStats {

// Stores the player's statistics in a database on this device, without waiting for the disk. Not used so far.
//
//   StatManager::Instance()->RecordStat(RaceStat{{}, 2, 61.5f});
//   StatManager::OnStatListUpdated({this, &Chart::Show});  // called whenever a history is loaded or has grown
//   StatManager::FetchStats<RaceStat>();
class StatManager : public StrictSingleton<StatManager> {
 public:
  enum class StatPeriod { Daily, Weekly, Monthly, HalfYear, AllTime };
  enum class GroupSize { Hour, Day, Week, Month };
  using StatListDelegate = Action<std::type_index, const StatList&>;

  template <class T>
  void RecordStat(T record);
  template <class T>
  static void FetchStats();  // loads the history; only needed once per run

  // Calls the handler at once for each history fetched so far, and later whenever one is loaded or has grown.
  static void OnStatListUpdated(const StatListDelegate& handler);
  static void RemoveOnStatListUpdated(const StatListDelegate& handler) { _onStatListUpdated.Remove(handler); }
  static inline Event<> OnStatsRecalculated;  // raised when a history is loaded or has grown

  // For charts: the start of a period, the size of its groups, and how many there are. Times are UTC ticks of 100 ns.
  static int64_t GetStartDateTicks(int64_t end, StatPeriod period);
  static GroupSize GetGroupSizeForPeriod(StatPeriod period);
  static int GetGroupDifference(GroupSize size, int64_t start, int64_t end);
  static int GetGroupCount(GroupSize size, int64_t start, int64_t end);  // also counts incomplete weeks and months

  void OnCreate() override;
  void OnDisable() override;
  MEMBERS(StatManager, Component)

 private:
  static void Announce(std::type_index type);
  static void UpdateOldestStat(int64_t ticks);

  static inline std::unique_ptr<StatDatabase> _database;
  static inline std::map<std::type_index, std::shared_ptr<StatList>> _statCache;
  static inline std::optional<int64_t> oldestStatTicks;  // of all histories fetched so far
  static inline Event<std::type_index, const StatList&> _onStatListUpdated;

  // Returns the name of the table, and creates it if needed. It is that of the class: renaming T loses its history.
  template <class T>
  static std::string EnsureTableFor(SQLite::Database& database) {
    std::string name = FullName(typeid(T));
    name = name.substr(name.rfind('.') + 1);
    // Each time, since the transaction that created the table may have been rolled back.
    StatDatabase::EnsureTable(database, name, ColumnsOf<T>());
    return name;
  }
};

template <class T>
void StatManager::RecordStat(T record) {
  static_assert(std::is_base_of_v<GameStat, T>);
  if (!_database) return;
  if (record.Timestamp == 0) record.Timestamp = GameClock::UtcNowTicks();
  _database->Do(
      [record](SQLite::Database& database) { StatDatabase::Insert(database, EnsureTableFor<T>(database), record); });
  const auto list = _statCache.find(typeid(T));
  if (list == _statCache.end() || record.HideFromGraphs) return;
  static_cast<StatListOf<T>&>(*list->second).records.push_back(std::move(record));
  Announce(typeid(T));
}

// Entries that are recorded before the history is loaded are appended to it.
template <class T>
void StatManager::FetchStats() {
  static_assert(std::is_base_of_v<GameStat, T>);
  if (!_database || _statCache.contains(typeid(T))) return;
  _statCache[typeid(T)] = std::make_shared<StatListOf<T>>();
  _database->Do([](SQLite::Database& database) {
    const auto fetched = std::make_shared<StatListOf<T>>();
    fetched->records = StatDatabase::ReadAll<T>(database, EnsureTableFor<T>(database));
    std::erase_if(fetched->records, [](const T& record) { return record.HideFromGraphs; });
    MainThreadDispatcher::Enqueue([fetched] {
      if (!fetched->records.empty()) UpdateOldestStat(fetched->records.front().Timestamp);
      std::shared_ptr<StatList>& list = _statCache[typeid(T)];
      for (T& later : static_cast<StatListOf<T>&>(*list).records) fetched->records.push_back(std::move(later));
      list = fetched;
      Announce(typeid(T));
    });
  });
}

}  // namespace StandardModules::QvStats
