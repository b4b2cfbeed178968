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

template <class T>
std::vector<StatColumn> ColumnsOf() {
  std::vector<StatColumn> columns;
  const auto add = [&](const char* name, auto member, auto) {
    using Value = std::remove_cvref_t<decltype(std::declval<T&>().*member)>;
    columns.push_back({name, std::is_same_v<Value, std::string> ? "TEXT"
                             : std::is_floating_point_v<Value>  ? "REAL"
                                                                : "INTEGER"});
  };
  EachField(add, static_cast<T*>(nullptr));
  return columns;
}

// The file with a table for each kind of record. All work on it is done on other threads, in the order in which it was
// asked for; what is due at the same time goes into one transaction.
class StatDatabase {
 public:
  using Job = std::function<void(SQLite::Database&)>;

  explicit StatDatabase(std::filesystem::path file) : desk(std::make_shared<Desk>(std::move(file))) {}
  ~StatDatabase() { Finish(); }
  void Do(Job job);
  void Finish();  // returns when all that was asked for is stored, and closes the file

  // Makes the table, or gives an old one the columns that have come since: its rows keep their values.
  static void EnsureTable(SQLite::Database& database, const std::string& table, const std::vector<StatColumn>& columns);

  template <class T>
  static void Insert(SQLite::Database& database, const std::string& table, const T& record) {
    SQLite::Statement insert(database, InsertText(table, ColumnsOf<T>()));
    int place = 0;
    const auto bind = [&](const char*, auto member, auto) {
      const auto& value = record.*member;
      if constexpr (std::is_same_v<std::remove_cvref_t<decltype(value)>, std::string>)
        insert.bind(++place, value);
      else if constexpr (std::is_floating_point_v<std::remove_cvref_t<decltype(value)>>)
        insert.bind(++place, double(value));
      else
        insert.bind(++place, int64_t(value));
    };
    EachField(bind, const_cast<T*>(&record));
    insert.exec();
  }

  template <class T>
  static std::deque<T> ReadAll(SQLite::Database& database, const std::string& table) {
    std::deque<T> records;
    SQLite::Statement rows(database, SelectText(table, ColumnsOf<T>()));
    while (rows.executeStep()) {
      T& record = records.emplace_back();
      int place = 0;
      const auto read = [&](const char*, auto member, auto) {
        auto& value = record.*member;
        using Value = std::remove_cvref_t<decltype(value)>;
        const SQLite::Column column = rows.getColumn(place++);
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
  static std::string InsertText(const std::string& table, const std::vector<StatColumn>& columns);
  static std::string SelectText(const std::string& table, const std::vector<StatColumn>& columns);

  // Lives until the last thread that was given its jobs has done them.
  struct Desk {
    explicit Desk(std::filesystem::path file) : file(std::move(file)) {}
    void Work();
    void DoAll(std::deque<Job>& due);

    const std::filesystem::path file;
    std::mutex working;                          // held by the thread that uses the file
    std::unique_ptr<SQLite::Database> database;  // while it is open
    std::mutex lock;                             // guards what follows
    std::deque<Job> jobs;
    bool sent = false;  // a thread has been asked to do them
  };
  const std::shared_ptr<Desk> desk;
};

}  // namespace StandardModules::QvStats
