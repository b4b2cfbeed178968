#pragma once
#include <string>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// A JSON tree that all devices of a player see. Nodes are named by path: "saves/USER/CarSave". Read it once, write it,
// or listen to it. Several programs on this machine share one tree, so two running games meet.
class Database {
 public:
  static Database& At(const std::string& address);  // one per address

  engine::Task<engine::Json> Read(const std::string& path);  // null: no such node
  engine::Task<> Write(const std::string& path, engine::Json value);
  engine::Task<> WriteText(const std::string& path, const std::string& json);
  engine::Task<> Delete(const std::string& path);

  // Calls back on the main thread with the node's value, soon and after every change; `error` is empty or says why
  // there is no value. Gives a number for StopListening.
  using Listener = engine::Action<const engine::Json&, const std::string& /*error*/>;
  int Listen(const std::string& path, Listener listener);
  void StopListening(int number);
  void GoOnline();
  void GoOffline();  // reads and writes wait until it is online again

 private:
  explicit Database(const std::string& address);
  struct Tree;
  std::shared_ptr<Tree> tree;
};

}  // namespace services
