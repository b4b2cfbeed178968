#pragma once
#include <filesystem>
#include <memory>
#include <set>

#include "services/rooms/RoomMessages.h"

namespace SQLite {
class Database;
class Transaction;
}  // namespace SQLite

namespace services::rooms {

// What players may do with one kind of node, named by its path: "players/*/requests/*". The first star is the id of
// whom it belongs to, the second that of who has sent it.
struct DataRule {
  enum class Who : uint8_t { Everybody, Owner, Sender, Both };
  std::string path;
  Who writes = Who::Owner, reads = Who::Everybody, deletes = Who::Owner;
  Json::value_t kind = Json::value_t::string;  // of its value
  size_t longest = 64;                         // bytes of it
  int most = 1;                                // of such nodes, from one to another
  bool claim =
      false;  // free for the first who comes: its value is his id. Each has one at most; an earlier one is free
};

// What players leave for each other, in a file that survives the service. Whoever asks is known by his key, and the
// first rule that fits the path decides.
class SharedData {
 public:
  SharedData(std::vector<DataRule> rules, const std::filesystem::path& file);  // empty: in memory, for tests
  ~SharedData();

  // None: he may not.
  std::optional<Json> Read(const std::string& user, const std::string& path);
  bool Write(const std::string& user, const std::string& path, const Json& value);
  bool Delete(const std::string& user, const std::string& path);
  bool MayRead(const std::string& user, const std::string& path) const;
  std::set<std::string> TakeChanged();  // paths of nodes since the last time
  void Commit();                        // nothing after it gets lost, however the service ends

  std::optional<std::string> KeyOf(const std::string& id);  // base64
  void KeepKey(const std::string& id, const std::string& key);

 private:
  using Steps = std::vector<std::string>;
  const DataRule* RuleFor(const Steps& path, bool folder) const;
  static bool Is(DataRule::Who who, const Steps& path, const std::string& user);
  bool Claim(const std::string& user, const std::string& path);
  void Begin();
  void Put(const std::string& path, const std::string& value);
  void Remove(const std::string& path);
  std::optional<std::string> ValueAt(const std::string& path);
  int CountBelow(const std::string& path);

  const std::vector<DataRule> rules;
  std::unique_ptr<SQLite::Database> database;
  std::unique_ptr<SQLite::Transaction> changes;
  std::set<std::string> changed;
};

}  // namespace services::rooms
