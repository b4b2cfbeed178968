#pragma once
#include <optional>
#include <string>
#include <vector>

namespace engine {

// Runs another instance of this program. Start it on the main thread, because the system ends it together with the
// thread that started it.
class Program {
 public:
  // Ends together with this program, at the latest. Throws if no process can be created.
  explicit Program(std::vector<std::string> arguments);
  ~Program();  // kills it
  Program(const Program&) = delete;
  std::optional<int> Ended();  // the exit code; nothing while it is running

  static void StartDetached(std::vector<std::string> arguments);  // keeps running when this program ends

 private:
  int process = 0;
  std::optional<int> result;
};

}  // namespace engine
