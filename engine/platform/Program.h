#pragma once
#include <optional>
#include <string>
#include <vector>

namespace engine {

// This very program, running once more beside itself. To be started on the main thread: the system ends it together
// with the thread that has started it.
class Program {
 public:
  explicit Program(std::vector<std::string> arguments);  // ends with this one at the latest; throws if it can't begin
  ~Program();                                            // ends it
  Program(const Program&) = delete;
  std::optional<int> Ended();  // its result; none while it runs

  static void StartAlone(std::vector<std::string> arguments);  // it goes on when this one ends

 private:
  int process = 0;
  std::optional<int> result;
};

}  // namespace engine
