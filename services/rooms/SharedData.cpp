#include "services/rooms/SharedData.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace services::rooms {
namespace {

constexpr int lockTimeout = 5000;  // milliseconds, while another program writes to the file
constexpr size_t maxPathLength = 400, maxSteps = 6;
constexpr size_t folderSteps = 3;                          // "socials/ID/friendRequests"; the next step is the sender
constexpr int maxInFolder = 1000;                          // nodes in one folder of a player
constexpr int thinnedAtOnce = 100;                         // nodes that are deleted when a folder is full
constexpr size_t maxCounts = 20'000;                       // entries in `counts`
constexpr int maxFromSender = 500;                         // nodes of one kind from one sender
constexpr int64_t maxBytes = 6 << 20;                      // bytes in all folders together
constexpr size_t cleanUpAfter = 1 << 20;                   // bytes written
constexpr int64_t hour = 36'000'000'000, day = 24 * hour;  // ticks
static_assert(SharedData::maxRead <= maxListLength);
constexpr size_t largestRead = maxMessageSize * 2;  // bytes
constexpr int64_t maxIds = 500'000;
// After this many calls of KeepKey(), the ids are counted. If there are too many, up to twice this number are deleted.
constexpr int keysBetweenCounts = 5000;

// The tables and their columns, in the order in which these were added: older files only have the first ones.
const std::pair<const char*, std::vector<const char*>> tables[] = {
    {"nodes", {"path TEXT PRIMARY KEY", "value TEXT", "folder TEXT", "sender TEXT", "written INTEGER"}},
    {"claims", {"holder TEXT PRIMARY KEY", "path TEXT"}},
    {"ids", {"id TEXT PRIMARY KEY", "key TEXT", "seen INTEGER"}}};

// Returns nothing if the path is invalid.
std::optional<std::vector<std::string>> StepsOf(const std::string& path) {
  std::vector<std::string> steps;
  // SQLite's functions stop reading a text at a zero byte, so the limits wouldn't apply to such a path.
  if (path.size() > maxPathLength || path.find('\0') != std::string::npos) return {};
  for (size_t start = 0; start <= path.size();) {
    const size_t end = std::min(path.find('/', start), path.size());
    if (end == start) return {};
    steps.push_back(path.substr(start, end - start));
    start = end + 1;
  }
  if (steps.empty() || steps.size() > maxSteps) return {};
  return steps;
}

std::string FolderOf(const std::vector<std::string>& steps) {
  return fmt::format("{}", fmt::join(steps.begin(), steps.begin() + folderSteps, "/"));
}

// All paths below a path sort between these two.
std::string LowerBound(const std::string& path) { return path + '/'; }
std::string UpperBound(const std::string& path) { return path + char('/' + 1); }

// When nodes are counted and deleted, a star also matches several steps. If one rule's path were below another's, its
// nodes would be counted and deleted as nodes of the other rule.
std::vector<DataRule> Checked(std::vector<DataRule> rules) {
  for (const DataRule& rule : rules) {
    if (!StepsOf(rule.path)) throw std::logic_error(rule.path + " is no path for a rule");
    for (const DataRule& other : rules)
      if (other.path.starts_with(rule.path + '/'))
        throw std::logic_error(fmt::format("the rule of {} lies below that of {}", other.path, rule.path));
  }
  return rules;
}

void BindAll(SQLite::Statement& query, const std::vector<std::string>& values) {
  int index = 0;
  for (const std::string& value : values) query.bind(++index, value);
}

bool FitsKind(const Json& value, Json::value_t kind) {
  if (kind == Json::value_t::number_integer) return value.is_number_integer();
  return value.type() == kind;
}

}  // namespace

SharedData::SharedData(std::vector<DataRule> rules, const std::filesystem::path& file)
    : rules(Checked(std::move(rules))),
      database(std::make_unique<SQLite::Database>(file.empty() ? ":memory:" : file.string(),
                                                  SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, lockTimeout)) {
  database->exec("PRAGMA journal_mode=WAL");
  database->exec("PRAGMA synchronous=NORMAL");
  database->exec("PRAGMA journal_size_limit=4000000");
  for (const auto& [table, columns] : tables)
    database->exec(fmt::format("CREATE TABLE IF NOT EXISTS {} ({}) WITHOUT ROWID", table, fmt::join(columns, ", ")));
  // Earlier versions accepted paths with zero bytes, for which StepsOf() returns nothing.
  database->exec("DELETE FROM nodes WHERE instr(CAST(path AS BLOB), x'00')");
  UpgradeOldFile();
  database->exec("CREATE INDEX IF NOT EXISTS folders ON nodes (folder, written) WHERE folder IS NOT NULL");
  database->exec("CREATE INDEX IF NOT EXISTS senders ON nodes (sender, written) WHERE sender IS NOT NULL");
  lastWritten = database->execAndGet("SELECT ifnull(max(written), 0) FROM nodes").getInt64();
}

// Upgrades files of the first version, which lack senders and times. All nodes in them count as new.
void SharedData::UpgradeOldFile() {
  constexpr int batchSize = 10'000;
  const auto columnsOf = [this](const char* table) {
    return database->execAndGet(fmt::format("SELECT count(*) FROM pragma_table_info('{}')", table)).getUInt();
  };
  const bool isFirstVersion = columnsOf("nodes") == 2;
  for (const auto& [table, columns] : tables)
    for (size_t i = columnsOf(table); i < columns.size(); ++i) {
      Begin();
      database->exec(fmt::format("ALTER TABLE {} ADD COLUMN {}", table, columns[i]));
    }
  if (!isFirstVersion) return;
  for (std::string last;;) {
    std::vector<std::pair<std::string, std::string>> batch;
    SQLite::Statement query(*database, "SELECT path, value FROM nodes WHERE path > ? ORDER BY path LIMIT ?");
    query.bind(1, last);
    query.bind(2, batchSize);
    while (query.executeStep()) batch.emplace_back(query.getColumn(0).getString(), query.getColumn(1).getString());
    if (batch.empty()) break;
    last = batch.back().first;
    query.reset();
    for (const auto& [path, value] : batch) Put(path, value);
  }
  changed.clear();
  Commit();
}

SharedData::~SharedData() {
  engine::Guard("[SharedData]", [this] { Commit(); });
}

void SharedData::Begin() {
  if (!transaction) transaction = std::make_unique<SQLite::Transaction>(*database);
}

void SharedData::Commit() {
  if (bytesSinceCleanUp > cleanUpAfter || engine::Time::UtcNow() > cleanedUpAt + hour) CleanUp();
  // If it fails, for example because the disk is full, it has ended as well: the next change begins a new one.
  if (const auto ended = std::exchange(transaction, {})) ended->commit();
}

std::set<std::string> SharedData::TakeChanged() { return std::exchange(changed, {}); }

// --- Rights

// Returns the rule for a node, or for the nodes in a folder, which are all of one kind. The folder of everything that a
// player has doesn't count.
const DataRule* SharedData::RuleFor(const Steps& path, bool isFolder) const {
  const auto matches = [](const std::string& step, const std::string& expected) {
    return expected == "*" || expected == step;
  };
  for (const DataRule& rule : rules) {
    const Steps pattern = *StepsOf(rule.path);
    const bool isAbove = path.size() >= folderSteps && path.size() < pattern.size();
    const bool lengthFits = isFolder ? isAbove : path.size() == pattern.size();
    if (lengthFits && std::equal(path.begin(), path.end(), pattern.begin(), matches)) return &rule;
  }
  return nullptr;
}

bool SharedData::HasRight(DataRule::Who who, const Steps& path, const std::string& user) {
  constexpr size_t owner = 1, sender = folderSteps;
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
  const DataRule* rule = RuleFor(*steps, /*isFolder*/ false);
  if (!rule) rule = RuleFor(*steps, /*isFolder*/ true);
  return rule && HasRight(rule->reads, *steps, user);
}

// --- Nodes

std::optional<std::string> SharedData::ValueAt(const std::string& path) {
  SQLite::Statement query(*database, "SELECT value FROM nodes WHERE path = ?");
  query.bind(1, path);
  if (!query.executeStep()) return {};
  return query.getColumn(0).getString();
}

void SharedData::Put(const std::string& path, const std::string& value) {
  Begin();
  SQLite::Statement put(*database,
                        "INSERT OR REPLACE INTO nodes (path, value, folder, sender, written) VALUES (?, ?, ?, ?, ?)");
  put.bind(1, path);
  put.bind(2, value);
  if (const Steps steps = *StepsOf(path); steps.size() > folderSteps) {
    lastWritten = std::max(engine::Time::UtcNow(), lastWritten + 1);  // keeps increasing, whatever the clock does
    put.bind(3, FolderOf(steps));
    put.bind(4, steps[folderSteps]);
    put.bind(5, lastWritten);
    bytesSinceCleanUp += path.size() + value.size();
  }
  put.exec();
  changed.insert(path);
}

void SharedData::Remove(const std::string& path) {
  Begin();
  SQLite::Statement remove(*database, "DELETE FROM nodes WHERE path = ? OR (path > ? AND path < ?)");
  remove.bind(1, path);
  remove.bind(2, LowerBound(path));
  remove.bind(3, UpperBound(path));
  if (remove.exec() > 0) changed.insert(path);
}

std::optional<Json> SharedData::Read(const std::string& user, const std::string& path) {
  if (!MayRead(user, path)) return {};
  if (const auto value = ValueAt(path)) return engine::ParseJson(*value, path);
  if (StepsOf(path)->size() < folderSteps) return Json();

  SQLite::Statement query(
      *database,
      "SELECT path, value FROM nodes WHERE path > ? AND path < ? "
      "ORDER BY row_number() OVER (PARTITION BY sender ORDER BY written DESC), written DESC LIMIT ?");
  query.bind(1, LowerBound(path));
  query.bind(2, UpperBound(path));
  query.bind(3, maxRead);
  Json content;
  for (size_t bytes = 0; bytes < largestRead && query.executeStep();) {
    const std::string found = query.getColumn(0).getString(), value = query.getColumn(1).getString();
    bytes += found.size() + value.size();
    Json* node = &content;
    const Steps below = *StepsOf(found.substr(path.size() + 1));
    for (const std::string& step : below) node = &(*node)[step];
    *node = engine::ParseJson(value, found);
  }
  return content;
}

bool SharedData::Write(const std::string& user, const std::string& path, const Json& value) {
  const auto steps = StepsOf(path);
  const DataRule* rule = steps ? RuleFor(*steps, /*isFolder*/ false) : nullptr;
  if (!rule || !FitsKind(value, rule->kind)) return false;
  const std::string text = value.dump(-1, ' ', false, Json::error_handler_t::replace);
  if (text.size() > rule->maxSize) return false;
  if (rule->claim) return value == user && Claim(user, path);
  if (!HasRight(rule->writes, *steps, user)) return false;

  if (steps->size() > folderSteps && !ValueAt(path) && !MakeSpace(*steps, *rule)) return false;
  Put(path, text);
  return true;
}

// Returns whether there is space for another node, after deleting older ones if necessary. If a sender has too many,
// only those of a kind that expires are deleted. Senders rely on all others.
bool SharedData::MakeSpace(const Steps& path, const DataRule& rule) {
  const std::string &owner = path[1], &sender = path[folderSteps], folder = FolderOf(path);
  if (!KeyOf(owner)) return false;  // nobody would ever read it
  const std::string fromSender = folder + '/' + sender;
  const Selection ofPair{"path > ? AND path < ?", {LowerBound(fromSender), UpperBound(fromSender)}};
  const Selection ofSender{"sender = ? AND path GLOB ?", {sender, rule.path}};
  const Selection inFolder{"folder = ?", {folder}};

  const bool leavesSeveral = path.size() > folderSteps + 1;  // otherwise the sender can only have one node there
  if (leavesSeveral && !Reserve(ofPair, rule.maxCount)) return false;
  if (!Reserve(ofSender, maxFromSender)) {
    if (rule.days == 0) return false;
    Thin(ofSender, thinnedAtOnce);
  }
  if (!Reserve(inFolder, maxInFolder)) Thin(inFolder, thinnedAtOnce);
  return true;
}

// Counts one more node, or returns false if there are `maxCount` already. They are only counted in the file when there
// seem to be too many, since some may have been deleted.
bool SharedData::Reserve(const Selection& nodes, int maxCount) {
  if (counts.size() > maxCounts) counts.clear();
  const auto [count, isNew] = counts.try_emplace(fmt::format("{}", fmt::join(nodes.values, " ")));
  if (isNew || count->second >= maxCount) {
    SQLite::Statement query(*database, fmt::format("SELECT count(*) FROM nodes WHERE {}", nodes.condition));
    BindAll(query, nodes.values);
    query.executeStep();
    count->second = query.getColumn(0).getInt();
  }
  if (count->second >= maxCount) return false;
  ++count->second;
  return true;
}

// Deletes some of these nodes: the oldest ones of the senders who have the most.
void SharedData::Thin(const Selection& nodes, int64_t count) {
  Begin();
  SQLite::Statement thin(
      *database,
      fmt::format("DELETE FROM nodes WHERE path IN (SELECT path FROM (SELECT path, written, row_number() OVER "
                  "(PARTITION BY sender ORDER BY written DESC) AS newer FROM nodes WHERE {}) "
                  "ORDER BY newer DESC, written LIMIT {})",
                  nodes.condition, count));
  BindAll(thin, nodes.values);
  thin.exec();
}

void SharedData::CleanUp() {
  Begin();
  bytesSinceCleanUp = 0;
  cleanedUpAt = engine::Time::UtcNow();
  for (const DataRule& rule : rules) {
    if (rule.days == 0) continue;
    // The plus sign keeps SQLite from searching by path, which would read all profiles, too.
    SQLite::Statement old(*database, "DELETE FROM nodes WHERE folder IS NOT NULL AND written < ? AND +path GLOB ?");
    old.bind(1, cleanedUpAt - rule.days * day);
    old.bind(2, rule.path);
    old.exec();
  }
  SQLite::Statement query(*database,
                          "SELECT count(*), ifnull(sum(length(CAST(path AS BLOB)) + length(CAST(value AS BLOB))), 0) "
                          "FROM nodes WHERE folder IS NOT NULL");
  query.executeStep();
  const int64_t nodes = query.getColumn(0).getInt64(), bytes = query.getColumn(1).getInt64();
  if (bytes > maxBytes) Thin({"folder IS NOT NULL", {}}, nodes - nodes * maxBytes / bytes);
}

bool SharedData::Claim(const std::string& user, const std::string& path) {
  const std::string holder = engine::JsonText(user);
  if (const auto known = ValueAt(path)) return known == holder;
  SQLite::Statement earlier(*database, "SELECT path FROM claims WHERE holder = ?");
  earlier.bind(1, user);
  if (earlier.executeStep())  // releases the node that the player has claimed before
    if (const std::string last = earlier.getColumn(0).getString(); ValueAt(last) == holder) Remove(last);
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
  const DataRule* rule = RuleFor(*steps, /*isFolder*/ false);
  if (!rule) rule = RuleFor(*steps, /*isFolder*/ true);
  if (!rule) return false;
  const bool isAllowed = rule->claim ? ValueAt(path) == engine::JsonText(user) : HasRight(rule->deletes, *steps, user);
  if (!isAllowed) return false;
  Remove(path);
  return true;
}

// --- Ids

std::optional<std::string> SharedData::KeyOf(const std::string& id) {
  SQLite::Statement query(*database, "SELECT key FROM ids WHERE id = ?");
  query.bind(1, id);
  if (!query.executeStep()) return {};
  return query.getColumn(0).getString();
}

// If there are too many ids, deletes some that own no nodes and haven't been used for long.
void SharedData::KeepKey(const std::string& id, const std::string& key) {
  Begin();
  SQLite::Statement keep(*database, "INSERT OR REPLACE INTO ids VALUES (?, ?, strftime('%s', 'now'))");
  keep.bind(1, id);
  keep.bind(2, key);
  keep.exec();
  static int kept = 0;
  if (++kept % keysBetweenCounts != 0) return;
  if (database->execAndGet("SELECT count(*) FROM ids").getInt64() < maxIds) return;
  std::set<std::string> roots;  // "socials": a player's nodes are below "socials/ID"
  for (const DataRule& rule : rules) roots.insert(rule.path.substr(0, rule.path.find('/')));
  std::string ownsNothing = "true";  // '0' is the character after '/', see UpperBound()
  for (const std::string& root : roots)
    ownsNothing += fmt::format(
        " AND NOT EXISTS (SELECT 1 FROM nodes WHERE path > '{0}/' || id || '/' AND path < '{0}/' || id || '0')", root);
  // Only checks the oldest ones, because that takes long. Those that stay count as seen now, so others are next.
  constexpr int checkedIds = 2 * keysBetweenCounts;
  const int deleted = database->exec(
      fmt::format("DELETE FROM ids WHERE id IN (SELECT id FROM (SELECT id FROM ids ORDER BY seen LIMIT {}) WHERE {})",
                  checkedIds, ownsNothing));
  database->exec(
      fmt::format("UPDATE ids SET seen = strftime('%s', 'now') WHERE id IN (SELECT id FROM ids ORDER BY seen LIMIT {})",
                  checkedIds - deleted));
}

}  // namespace services::rooms
