#pragma once
#include <SQLiteCpp/SQLiteCpp.h>

#include <filesystem>
#include <mutex>

#include "game/driving/progression/statistics/GameStat.h"

namespace StandardModules::QvStats {

struct StatColumn {
  std::string name;
  const char* kind;  // "INTEGER", "REAL" or "TEXT"
};

template <class Value>
constexpr const char* ColumnKind() {
  if (std::is_same_v<Value, std::string>) return "TEXT";
  return std::is_floating_point_v<Value> ? "REAL" : "INTEGER";
}

template <class T>
std::vector<StatColumn> ColumnsOf() {
  std::vector<StatColumn> columns;
  const auto add = [&](const char* name, auto member, auto) {
    columns.push_back({name, ColumnKind<std::remove_cvref_t<decltype(std::declval<T&>().*member)>>()});
  };
  EachField(add, static_cast<T*>(nullptr));
  return columns;
}

// The database file, with one table per kind of record. Jobs run on background threads, in the order in which they were
// added. Jobs that are waiting at the same time share a transaction.
class StatDatabase {
 public:
  using Job = std::function<void(SQLite::Database&)>;

  explicit StatDatabase(std::filesystem::path file) : queue(std::make_shared<JobQueue>(std::move(file))) {}
  ~StatDatabase() { Finish(); }
  void Do(Job job);
  void Finish();  // runs the remaining jobs on the calling thread, and closes the file

  // Creates the table. If it exists but lacks some of `columns`, it is rebuilt with exactly these columns; its rows
  // keep their values in those that remain.
  static void EnsureTable(SQLite::Database& database, const std::string& table, const std::vector<StatColumn>& columns);

  template <class T>
  static void Insert(SQLite::Database& database, const std::string& table, const T& record) {
    SQLite::Statement insert(database, InsertSql(table, ColumnsOf<T>()));
    int index = 0;
    const auto bind = [&](const char*, auto member, auto) {
      const auto& value = record.*member;
      if constexpr (std::is_same_v<std::remove_cvref_t<decltype(value)>, std::string>)
        insert.bind(++index, value);
      else if constexpr (std::is_floating_point_v<std::remove_cvref_t<decltype(value)>>)
        insert.bind(++index, double(value));
      else
        insert.bind(++index, int64_t(value));
    };
    EachField(bind, const_cast<T*>(&record));
    insert.exec();
  }

  template <class T>
  static std::deque<T> ReadAll(SQLite::Database& database, const std::string& table) {
    std::deque<T> records;
    SQLite::Statement rows(database, SelectSql(table, ColumnsOf<T>()));
    while (rows.executeStep()) {
      T& record = records.emplace_back();
      int index = 0;
      const auto read = [&](const char*, auto member, auto) {
        auto& value = record.*member;
        using Value = std::remove_cvref_t<decltype(value)>;
        const SQLite::Column column = rows.getColumn(index++);
        if constexpr (std::is_same_v<Value, std::string>)
          value = column.getString();
        else if constexpr (std::is_floating_point_v<Value>)
          value = Value(column.getDouble());
        else
          value = Value(column.getInt64());
      };
      EachField(read, &record);
    }
    return records;
  }

 private:
  static std::string InsertSql(const std::string& table, const std::vector<StatColumn>& columns);
  static std::string SelectSql(const std::string& table, const std::vector<StatColumn>& columns);

  // The queue of jobs. It exists until the last thread that runs jobs has finished.
  struct JobQueue {
    explicit JobQueue(std::filesystem::path file) : file(std::move(file)) {}
    void RunUntilEmpty();
    void RunInTransaction(std::deque<Job>& dueJobs);

    const std::filesystem::path file;
    std::mutex fileLock;                         // held by the thread that uses the file
    std::unique_ptr<SQLite::Database> database;  // null while the file is closed
    std::mutex queueLock;                        // guards the members below
    std::deque<Job> jobs;
    bool scheduled = false;  // a thread is running the jobs, or is about to
  };
  const std::shared_ptr<JobQueue> queue;
};

}  // namespace StandardModules::QvStats
