#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// A JSON tree that all devices of a player see. Nodes are named by path: "saves/USER/CarSave". Read it once, write it,
// or listen to it. All copies of the game on this machine share one tree per address, so two running games meet.
// An address with a beginning that was given to `Provide` leads to the database of its maker. Below "saves" each player
// has a file of his own, so that saving does not get slower with the number of players.
class Database {
 public:
  static Database& At(const std::string& address);
  using Maker = std::function<std::unique_ptr<Database>()>;
  static void Provide(const std::string& beginning, Maker maker);  // before the first At() of such an address
  virtual ~Database() = default;

  virtual engine::Task<engine::Json> Read(const std::string& path);  // null: no such node
  virtual engine::Task<> Write(const std::string& path, engine::Json value);
  virtual engine::Task<> WriteText(const std::string& path, std::string json);
  virtual engine::Task<> Delete(const std::string& path);
  // Nodes below `path`, by name, as one step: others find all of them new, or none. Only where saves lie.
  engine::Task<> WriteTogether(const std::string& path, std::map<std::string, std::string> texts);

  // Calls back on the main thread with the node's value, soon and after every change; `error` is empty or says why
  // there is no value. Gives a number for StopListening.
  using Listener = engine::Action<const engine::Json&, const std::string& /*error*/>;
  virtual int Listen(const std::string& path, Listener listener);
  virtual void StopListening(int number);
  virtual void GoOnline();
  virtual void GoOffline();  // what is asked meanwhile waits until it is online again

 protected:
  Database() = default;

 private:
  struct Tree;
  explicit Database(const std::string& address);
  std::shared_ptr<Tree> tree;
};

}  // namespace services
