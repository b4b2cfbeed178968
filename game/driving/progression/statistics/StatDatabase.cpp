#include "game/driving/progression/statistics/StatDatabase.h"

#include <SQLiteCpp/Savepoint.h>

#include "engine/base/Task.h"

namespace StandardModules::QvStats {
namespace {

// What `text` makes of each column, separated by commas
std::string Joined(const std::vector<StatColumn>& columns, const std::function<std::string(const StatColumn&)>& text) {
  std::string joined;
  for (const StatColumn& column : columns) joined += (joined.empty() ? "" : ", ") + text(column);
  return joined;
}
std::string Quoted(const StatColumn& column) { return "\"" + column.name + "\""; }

std::set<std::string> ColumnsInFile(SQLite::Database& database, const std::string& table) {
  std::set<std::string> names;
  SQLite::Statement columns(database, "SELECT name FROM pragma_table_info(?)");
  columns.bind(1, table);
  while (columns.executeStep()) names.insert(columns.getColumn(0).getString());
  return names;
}

}  // namespace

std::string StatDatabase::InsertText(const std::string& table, const std::vector<StatColumn>& columns) {
  return fmt::format("INSERT INTO \"{}\" ({}) VALUES ({})", table, Joined(columns, Quoted),
                     Joined(columns, [](const StatColumn&) { return "?"; }));
}
std::string StatDatabase::SelectText(const std::string& table, const std::vector<StatColumn>& columns) {
  return fmt::format("SELECT {} FROM \"{}\" ORDER BY \"Timestamp\", rowid", Joined(columns, Quoted), table);
}

void StatDatabase::EnsureTable(SQLite::Database& database, const std::string& table,
                               const std::vector<StatColumn>& columns) {
  const std::set<std::string> known = ColumnsInFile(database, table);
  std::vector<StatColumn> kept;
  std::copy_if(columns.begin(), columns.end(), std::back_inserter(kept),
               [&](const StatColumn& column) { return known.contains(column.name); });
  if (kept.size() == columns.size()) return;
  const std::string create = fmt::format("CREATE TABLE \"{}\" ({})", table,
                                         Joined(columns, [](const StatColumn& c) { return Quoted(c) + " " + c.kind; }));
  SQLite::Savepoint whole(database, "migration");
  if (!known.empty()) database.exec(fmt::format("ALTER TABLE \"{0}\" RENAME TO \"{0}_backup\"", table));
  database.exec(create);
  if (!known.empty()) {
    if (!kept.empty())
      database.exec(
          fmt::format("INSERT INTO \"{0}\" ({1}) SELECT {1} FROM \"{0}_backup\"", table, Joined(kept, Quoted)));
    database.exec(fmt::format("DROP TABLE \"{}_backup\"", table));
  }
  whole.release();
}

void StatDatabase::Do(Job job) {
  const std::lock_guard guard(desk->lock);
  desk->jobs.push_back(std::move(job));
  if (!std::exchange(desk->sent, true)) engine::detail::RunOnPool([desk = desk] { desk->Work(); });
}

void StatDatabase::Finish() {
  desk->Work();
  const std::lock_guard alone(desk->working);
  desk->database.reset();
}

void StatDatabase::Desk::Work() {
  const std::lock_guard alone(working);
  while (true) {
    std::deque<Job> due;
    {
      const std::lock_guard guard(lock);
      due.swap(jobs);
      sent = !due.empty();
    }
    if (due.empty()) return;
    Guard("[Stats]", [&] { DoAll(due); });
  }
}

// A job that fails does not stop the others. When the disk refuses them all, none of them is left half done.
void StatDatabase::Desk::DoAll(std::deque<Job>& due) {
  if (!database)  // waits up to 10 s for others who use the file
    database = std::make_unique<SQLite::Database>(file.string(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 10'000);
  SQLite::Transaction together(*database);
  for (const Job& job : due) Guard("[Stats]", [&] { job(*database); });
  together.commit();
}

}  // namespace StandardModules::QvStats
