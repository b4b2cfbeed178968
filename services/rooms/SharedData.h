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

// What players may do with one kind of node, named by its path: "players/*/requests/*". Its second step is the id of
// the player it belongs to, its fourth that of its sender. No rule's path may be the beginning of another's.
struct DataRule {
  enum class Who : uint8_t { Everybody, Owner, Sender, Both };
  std::string path;
  Who writes = Who::Owner, reads = Who::Everybody, deletes = Who::Owner;
  Json::value_t kind = Json::value_t::string;  // of its value
  size_t longest = 64;                         // bytes of it
  int most = 1;                                // nodes of this kind from one player to another
  int days = 0;                                // that it waits to be read; 0: for ever
  // Taken by the first player who writes it: its value is his id. His earlier one becomes free again.
  bool claim = false;
};

// What players leave for each other, in a file that survives the service. Each caller is known by his key, and the
// first rule that fits the path decides. Anybody may make up ids and leave much: then the oldest nodes of the one who
// has left most give way, so that what a friend leaves always arrives.
class SharedData {
 public:
  static constexpr int mostRead = 500;  // nodes at once: after deleting them, the reader gets the next ones

  SharedData(std::vector<DataRule> rules, const std::filesystem::path& file);  // empty: in memory, for tests
  ~SharedData();

  // None: the user may not. A folder begins with the newest node of each sender, the newest first, and ends where an
  // answer is full.
  std::optional<Json> Read(const std::string& user, const std::string& path);
  bool Write(const std::string& user, const std::string& path, const Json& value);
  bool Delete(const std::string& user, const std::string& path);
  bool MayRead(const std::string& user, const std::string& path) const;
  std::set<std::string> TakeChanged();  // paths of nodes changed since the last call
  void Commit();                        // after it, nothing written so far gets lost, however the service ends

  std::optional<std::string> KeyOf(const std::string& id);  // base64
  void KeepKey(const std::string& id, const std::string& key);

 private:
  using Steps = std::vector<std::string>;
  const DataRule* RuleFor(const Steps& path, bool folder) const;
  static bool Is(DataRule::Who who, const Steps& path, const std::string& user);
  bool Claim(const std::string& user, const std::string& path);
  void ReadOldFile();
  void Begin();
  void Put(const std::string& path, const std::string& value);
  bool MakePlace(const Steps& path, const DataRule& rule);
  void Thin(const std::string& folder, int64_t nodes);
  void CleanUp();
  void Remove(const std::string& path);
  std::optional<std::string> ValueAt(const std::string& path);
  bool IsFull(const std::string& what, int most, const char* condition, const std::string& first,
              const std::string& second);

  const std::vector<DataRule> rules;
  std::unique_ptr<SQLite::Database> database;
  std::unique_ptr<SQLite::Transaction> changes;
  std::set<std::string> changed;
  std::unordered_map<std::string, int> counts;  // most nodes that there can be, by sender or folder
  int64_t lastWritten = 0;                      // ticks
  int64_t cleanedUp = 0;                        // ticks
  size_t leftSince = 0;                         // bytes left since the last clean-up
};

}  // namespace services::rooms
