#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// A JSON tree that all devices of a player share. Nodes have paths: "saves/USER/CarSave". They can be read once,
// written, or listened to. Addresses whose beginning was passed to Provide() use a different implementation.
//
// The local version has one tree per address, which all copies of the game on this machine share. Below `saves` each
// player has their own file, so that saving doesn't get slower with the number of players.
class Database {
 public:
  static constexpr const char* saves = "saves";  // the node that contains the saved games
  static Database& At(const std::string& address);
  using Maker = std::function<std::unique_ptr<Database>()>;
  static void Provide(const std::string& beginning, Maker maker);  // call it before the first At() of such an address
  virtual ~Database() = default;

  virtual engine::Task<engine::Json> Read(const std::string& path);  // null: no such node
  virtual engine::Task<> Write(const std::string& path, engine::Json value);
  virtual engine::Task<> WriteText(const std::string& path, std::string json);
  virtual engine::Task<> Delete(const std::string& path);
  // Writes several nodes below `path` atomically, by name. Databases from Provide() don't support this.
  engine::Task<> WriteTogether(const std::string& path, std::map<std::string, std::string> texts);

  // Calls back on the main thread with the node's value: once soon after this call, then whenever it has changed.
  // `error` says why there is no value. Returns a number for StopListening().
  using Listener = engine::Action<const engine::Json&, const std::string& /*error*/>;
  virtual int Listen(const std::string& path, Listener listener);
  virtual void StopListening(int number);
  virtual void GoOnline();
  virtual void GoOffline();  // requests wait until GoOnline()

 protected:
  Database() = default;

 private:
  struct Tree;
  explicit Database(const std::string& address);
  std::shared_ptr<Tree> tree;
};

}  // namespace services
