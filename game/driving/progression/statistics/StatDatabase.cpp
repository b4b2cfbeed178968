#include "game/driving/progression/statistics/StatDatabase.h"

#include <SQLiteCpp/Savepoint.h>

#include "engine/base/Task.h"

namespace StandardModules::QvStats {
namespace {

// Joins the text of all columns with commas.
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

std::string StatDatabase::InsertSql(const std::string& table, const std::vector<StatColumn>& columns) {
  return fmt::format("INSERT INTO \"{}\" ({}) VALUES ({})", table, Joined(columns, Quoted),
                     Joined(columns, [](const StatColumn&) { return "?"; }));
}
std::string StatDatabase::SelectSql(const std::string& table, const std::vector<StatColumn>& columns) {
  return fmt::format("SELECT {} FROM \"{}\" ORDER BY \"Timestamp\", rowid", Joined(columns, Quoted), table);
}

void StatDatabase::EnsureTable(SQLite::Database& database, const std::string& table,
                               const std::vector<StatColumn>& columns) {
  const std::set<std::string> existing = ColumnsInFile(database, table);
  std::vector<StatColumn> kept;
  std::copy_if(columns.begin(), columns.end(), std::back_inserter(kept),
               [&](const StatColumn& column) { return existing.contains(column.name); });
  if (kept.size() == columns.size()) return;
  const std::string create = fmt::format("CREATE TABLE \"{}\" ({})", table,
                                         Joined(columns, [](const StatColumn& c) { return Quoted(c) + " " + c.kind; }));
  SQLite::Savepoint savepoint(database, "migration");
  if (!existing.empty()) database.exec(fmt::format("ALTER TABLE \"{0}\" RENAME TO \"{0}_backup\"", table));
  database.exec(create);
  if (!existing.empty()) {
    if (!kept.empty())
      database.exec(
          fmt::format("INSERT INTO \"{0}\" ({1}) SELECT {1} FROM \"{0}_backup\"", table, Joined(kept, Quoted)));
    database.exec(fmt::format("DROP TABLE \"{}_backup\"", table));
  }
  savepoint.release();
}

void StatDatabase::Do(Job job) {
  const std::lock_guard guard(queue->queueLock);
  queue->jobs.push_back(std::move(job));
  if (queue->scheduled) return;
  queue->scheduled = true;
  engine::detail::RunOnPool([queue = queue] { queue->RunUntilEmpty(); });
}

void StatDatabase::Finish() {
  queue->RunUntilEmpty();
  const std::lock_guard alone(queue->fileLock);
  queue->database.reset();
}

void StatDatabase::JobQueue::RunUntilEmpty() {
  const std::lock_guard alone(fileLock);
  while (true) {
    std::deque<Job> dueJobs;
    {
      const std::lock_guard guard(queueLock);
      dueJobs.swap(jobs);
      scheduled = !dueJobs.empty();
    }
    if (dueJobs.empty()) return;
    Guard("[Stats]", [&] { RunInTransaction(dueJobs); });
  }
}

// If a job fails, the others still run. If writing to the disk fails, the changes of all of them are lost.
void StatDatabase::JobQueue::RunInTransaction(std::deque<Job>& dueJobs) {
  if (!database)  // waits up to 10 s if the file is in use
    database = std::make_unique<SQLite::Database>(file.string(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 10'000);
  SQLite::Transaction transaction(*database);
  for (const Job& job : dueJobs) Guard("[Stats]", [&] { job(*database); });
  transaction.commit();
}

}  // namespace StandardModules::QvStats
