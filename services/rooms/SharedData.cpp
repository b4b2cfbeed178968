#include "services/rooms/SharedData.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include "engine/base/Log.h"

namespace services::rooms {
namespace {

constexpr size_t longestPath = 400, mostSteps = 6;
constexpr size_t mostInFolder = 2000;  // nodes that one player can be left in one folder
constexpr int mostRead = 300;          // nodes at once: who deletes what he has read gets the rest next time
constexpr size_t largestRead = largestMessage / 2;  // bytes
constexpr int64_t mostIds = 500'000, oldestForgottenAtOnce = 5000;

// None for what is no path.
std::optional<std::vector<std::string>> StepsOf(const std::string& path) {
  std::vector<std::string> steps;
  if (path.size() > longestPath) return {};
  for (size_t start = 0; start < path.size();) {
    const size_t end = std::min(path.find('/', start), path.size());
    if (end == start) return {};
    steps.push_back(path.substr(start, end - start));
    start = end + 1;
  }
  if (steps.empty() || steps.size() > mostSteps) return {};
  return steps;
}

std::string PathOf(const std::vector<std::string>& steps) { return fmt::format("{}", fmt::join(steps, "/")); }

// All paths below one lie between these two.
std::string First(const std::string& path) { return path + '/'; }
std::string Behind(const std::string& path) { return path + char('/' + 1); }

bool FitsKind(const Json& value, Json::value_t kind) {
  if (kind == Json::value_t::number_integer) return value.is_number_integer();
  return value.type() == kind;
}

}  // namespace

SharedData::SharedData(std::vector<DataRule> rules, const std::filesystem::path& file)
    : rules(std::move(rules)),
      database(std::make_unique<SQLite::Database>(file.empty() ? ":memory:" : file.string(),
                                                  SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 5000)) {
  database->exec("PRAGMA journal_mode=WAL");
  database->exec("PRAGMA synchronous=NORMAL");
  database->exec("CREATE TABLE IF NOT EXISTS nodes (path TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID");
  database->exec("CREATE TABLE IF NOT EXISTS claims (holder TEXT PRIMARY KEY, path TEXT) WITHOUT ROWID");
  database->exec("CREATE TABLE IF NOT EXISTS ids (id TEXT PRIMARY KEY, key TEXT, seen INTEGER) WITHOUT ROWID");
}

SharedData::~SharedData() {
  engine::Guard("[SharedData]", [this] { Commit(); });
}

void SharedData::Begin() {
  if (!changes) changes = std::make_unique<SQLite::Transaction>(*database);
}

void SharedData::Commit() {
  if (changes) changes->commit();
  changes.reset();
}

std::set<std::string> SharedData::TakeChanged() { return std::exchange(changed, {}); }

// --- Rights

// `folder`: some nodes of that kind together, but not all that somebody has.
const DataRule* SharedData::RuleFor(const Steps& path, bool folder) const {
  for (const DataRule& rule : rules) {
    const Steps pattern = *StepsOf(rule.path);
    if (folder ? path.size() >= pattern.size() || path.size() < 3 : path.size() != pattern.size()) continue;
    bool fits = true;
    for (size_t i = 0; i < path.size(); ++i) fits = fits && (pattern[i] == "*" || pattern[i] == path[i]);
    if (fits) return &rule;
  }
  return nullptr;
}

bool SharedData::Is(DataRule::Who who, const Steps& path, const std::string& user) {
  constexpr size_t owner = 1, sender = 3;
  const bool owns = path.size() > owner && path[owner] == user, sent = path.size() > sender && path[sender] == user;
  switch (who) {
    case DataRule::Who::Everybody:
      return true;
    case DataRule::Who::Owner:
      return owns;
    case DataRule::Who::Sender:
      return sent;
    case DataRule::Who::Both:
      return owns || sent;
  }
  return false;
}

bool SharedData::MayRead(const std::string& user, const std::string& path) const {
  const auto steps = StepsOf(path);
  if (!steps) return false;
  const DataRule* rule = RuleFor(*steps, false);
  if (!rule) rule = RuleFor(*steps, true);
  return rule && Is(rule->reads, *steps, user);
}

// --- Nodes

std::optional<std::string> SharedData::ValueAt(const std::string& path) {
  SQLite::Statement query(*database, "SELECT value FROM nodes WHERE path = ?");
  query.bind(1, path);
  if (!query.executeStep()) return {};
  return query.getColumn(0).getString();
}

int SharedData::CountBelow(const std::string& path) {
  SQLite::Statement query(*database, "SELECT count(*) FROM nodes WHERE path > ? AND path < ?");
  query.bind(1, First(path));
  query.bind(2, Behind(path));
  return query.executeStep() ? query.getColumn(0).getInt() : 0;
}

void SharedData::Put(const std::string& path, const std::string& value) {
  Begin();
  SQLite::Statement put(*database, "INSERT OR REPLACE INTO nodes VALUES (?, ?)");
  put.bind(1, path);
  put.bind(2, value);
  put.exec();
  changed.insert(path);
}

void SharedData::Remove(const std::string& path) {
  Begin();
  SQLite::Statement remove(*database, "DELETE FROM nodes WHERE path = ? OR (path > ? AND path < ?)");
  remove.bind(1, path);
  remove.bind(2, First(path));
  remove.bind(3, Behind(path));
  if (remove.exec() > 0) changed.insert(path);
}

std::optional<Json> SharedData::Read(const std::string& user, const std::string& path) {
  if (!MayRead(user, path)) return {};
  const std::string whole = PathOf(*StepsOf(path));
  if (const auto value = ValueAt(whole)) return engine::ParseJson(*value, whole);

  SQLite::Statement query(*database, "SELECT path, value FROM nodes WHERE path > ? AND path < ? LIMIT ?");
  query.bind(1, First(whole));
  query.bind(2, Behind(whole));
  query.bind(3, mostRead);
  Json all;
  for (size_t bytes = 0; bytes < largestRead && query.executeStep();) {
    const std::string found = query.getColumn(0).getString(), value = query.getColumn(1).getString();
    bytes += found.size() + value.size();
    Json* node = &all;
    const Steps below = *StepsOf(found.substr(whole.size() + 1));
    for (const std::string& step : below) node = &(*node)[step];
    *node = engine::ParseJson(value, found);
  }
  return all;
}

bool SharedData::Write(const std::string& user, const std::string& path, const Json& value) {
  const auto steps = StepsOf(path);
  const DataRule* rule = steps ? RuleFor(*steps, false) : nullptr;
  if (!rule || !FitsKind(value, rule->kind)) return false;
  const std::string text = value.dump(-1, ' ', false, Json::error_handler_t::replace), whole = PathOf(*steps);
  if (text.size() > rule->longest) return false;
  if (rule->claim) return value == user && Claim(user, whole);
  if (!Is(rule->writes, *steps, user)) return false;

  if (steps->size() > 3 && !ValueAt(whole)) {
    const Steps folder(steps->begin(), steps->begin() + 3), ofSender(steps->begin(), steps->begin() + 4);
    if (CountBelow(PathOf(folder)) >= int(mostInFolder) || CountBelow(PathOf(ofSender)) >= rule->most) return false;
  }
  Put(whole, text);
  return true;
}

bool SharedData::Claim(const std::string& user, const std::string& path) {
  const std::string holder = Json(user).dump();
  if (const auto known = ValueAt(path)) return known == holder;
  SQLite::Statement earlier(*database, "SELECT path FROM claims WHERE holder = ?");
  earlier.bind(1, user);
  if (earlier.executeStep()) Remove(earlier.getColumn(0).getString());
  Put(path, holder);
  SQLite::Statement claim(*database, "INSERT OR REPLACE INTO claims VALUES (?, ?)");
  claim.bind(1, user);
  claim.bind(2, path);
  claim.exec();
  return true;
}

bool SharedData::Delete(const std::string& user, const std::string& path) {
  const auto steps = StepsOf(path);
  if (!steps) return false;
  const DataRule* rule = RuleFor(*steps, false);
  if (!rule) rule = RuleFor(*steps, true);
  const std::string whole = PathOf(*steps);
  if (!rule) return false;
  if (rule->claim ? ValueAt(whole) != Json(user).dump() : !Is(rule->deletes, *steps, user)) return false;
  Remove(whole);
  return true;
}

// --- Ids

std::optional<std::string> SharedData::KeyOf(const std::string& id) {
  SQLite::Statement query(*database, "SELECT key FROM ids WHERE id = ?");
  query.bind(1, id);
  if (!query.executeStep()) return {};
  return query.getColumn(0).getString();
}

// Of too many those go that have left nothing here, unused for longest first.
void SharedData::KeepKey(const std::string& id, const std::string& key) {
  Begin();
  SQLite::Statement keep(*database, "INSERT OR REPLACE INTO ids VALUES (?, ?, strftime('%s', 'now'))");
  keep.bind(1, id);
  keep.bind(2, key);
  keep.exec();
  static int kept = 0;
  if (++kept % oldestForgottenAtOnce != 0) return;
  if (database->execAndGet("SELECT count(*) FROM ids").getInt64() < mostIds) return;
  database->exec(
      fmt::format("DELETE FROM ids WHERE id IN (SELECT id FROM ids WHERE NOT EXISTS (SELECT 1 FROM nodes WHERE path > "
                  "'socials/' || id || '/' AND path < 'socials/' || id || '0') ORDER BY seen LIMIT {})",
                  2 * oldestForgottenAtOnce));
}

}  // namespace services::rooms
