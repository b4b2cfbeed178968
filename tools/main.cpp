#include "engine/base/Log.h"
#include "tools/Tool.h"

// The main program of all content tools. Each of them defines its own MakeContent().
int main(int count, char** arguments) {
  const std::string name = std::filesystem::path(arguments[0]).filename();
  if (count == 3) return engine::Guard(name, [&] { MakeContent(arguments[1], arguments[2]); }) ? 0 : 1;
  engine::LogError("use: {} CONTENT OUT", name);
  return 2;
}
