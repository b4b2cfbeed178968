#pragma once
#include <filesystem>
#include <memory>
#include <set>
#include <unordered_map>

#include "services/rooms/RoomMessages.h"

namespace SQLite {
class Database;
class Transaction;
}  // namespace SQLite

namespace services::rooms {

// What players may do with one kind of node, that is, a stored value. The kind is given by its path:
// "players/*/requests/*". The second step of a path is the id of the player who owns the node, the fourth the id of its
// sender. No rule's path may be the beginning of another's.
struct DataRule {
  // Both: the owner as well as the sender.
  enum class Who : uint8_t { Everybody, Owner, Sender, Both };
  std::string path;
  Who writes = Who::Owner, reads = Who::Everybody, deletes = Who::Owner;
  Json::value_t kind = Json::value_t::string;  // of its value
  size_t maxSize = 64;                         // bytes of its value
  int maxCount = 1;                            // nodes of this kind from one player to another
  int days = 0;                                // days until it expires; 0: it doesn't
  // The first player who writes the node claims it. Its value is their id, and the node that they had claimed before is
  // released.
  bool claim = false;
};

// Stores what players leave for each other, in a file that outlives the service. Callers are identified by their ids,
// which RoomHall has verified, and the first rule that matches the path applies. Since anybody can invent ids and leave
// a lot of data, the oldest nodes of the sender with the most nodes are deleted when space runs out, so that what a
// friend leaves still arrives.
class SharedData {
 public:
  // The most nodes that one read returns. A reader who deletes them gets the next ones.
  static constexpr int maxRead = 500;

  SharedData(std::vector<DataRule> rules, const std::filesystem::path& file);  // empty: in memory, for tests
  ~SharedData();

  // Returns nothing if the user isn't allowed to. A folder begins with the newest node of each sender, the newest of
  // them first, and ends where an answer is full.
  std::optional<Json> Read(const std::string& user, const std::string& path);
  bool Write(const std::string& user, const std::string& path, const Json& value);
  bool Delete(const std::string& user, const std::string& path);
  bool MayRead(const std::string& user, const std::string& path) const;
  std::set<std::string> TakeChanged();  // paths of nodes changed since the last call
  void Commit();                        // afterwards, only a crash of the whole machine can lose what was written

  std::optional<std::string> KeyOf(const std::string& id);  // the player's public key, in base64
  void KeepKey(const std::string& id, const std::string& key);

 private:
  using Steps = std::vector<std::string>;
  const DataRule* RuleFor(const Steps& path, bool isFolder) const;
  static bool HasRight(DataRule::Who who, const Steps& path, const std::string& user);
  bool Claim(const std::string& user, const std::string& path);
  void UpgradeOldFile();
  void Begin();
  void Put(const std::string& path, const std::string& value);
  struct Selection {  // the nodes that fit a condition
    const char* condition;
    std::vector<std::string> values;  // for the question marks in it
  };
  bool MakeSpace(const Steps& path, const DataRule& rule);
  bool Reserve(const Selection& nodes, int maxCount);
  void Thin(const Selection& nodes, int64_t count);
  void CleanUp();
  void Remove(const std::string& path);
  std::optional<std::string> ValueAt(const std::string& path);

  const std::vector<DataRule> rules;
  std::unique_ptr<SQLite::Database> database;
  std::unique_ptr<SQLite::Transaction> transaction;
  std::set<std::string> changed;
  std::unordered_map<std::string, int> counts;  // upper bounds for the number of nodes, by Selection::values
  int64_t lastWritten = 0;                      // ticks
  int64_t cleanedUpAt = 0;                      // ticks
  size_t bytesSinceCleanUp = 0;
};

}  // namespace services::rooms
