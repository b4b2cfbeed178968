#include "engine/platform/Program.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

namespace engine {
namespace {

constexpr const char* self = "/proc/self/exe";

// Only system calls are allowed between vfork and exec: the child still uses this program's memory, where another
// thread may hold a lock. The program is started by its own path, so that process lists show its name. If it has been
// rebuilt since, that path no longer exists, but `self` still works.
void ExecSelf(char** pointers) {
  char path[4096] = {};
  if (::readlink(self, path, sizeof path - 1) > 0) ::execv(path, pointers);
  ::execv(self, pointers);
  ::_exit(127);
}

std::vector<char*> ExecArguments(std::vector<std::string>& arguments) {
  arguments.insert(arguments.begin(), "rovanta");  // the first argument is the program's name
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  return pointers;
}

}  // namespace

Program::Program(std::vector<std::string> arguments) {
  std::vector<char*> pointers = ExecArguments(arguments);
  process = ::vfork();
  if (process < 0) throw std::runtime_error("the program cannot be started once more");
  if (process > 0) return;
  ::prctl(PR_SET_PDEATHSIG, SIGKILL);
  ExecSelf(pointers.data());
}

Program::~Program() {
  if (Ended()) return;
  ::kill(process, SIGKILL);
  ::waitpid(process, nullptr, 0);
}

std::optional<int> Program::Ended() {
  int state = 0;
  if (!result && ::waitpid(process, &state, WNOHANG) == process)
    result = WIFEXITED(state) ? WEXITSTATUS(state) : 128 + WTERMSIG(state);
  return result;
}

// Started by a child process that exits at once, so that the new program isn't a child of this one, and keeps running
// without it.
void Program::StartDetached(std::vector<std::string> arguments) {
  std::vector<char*> pointers = ExecArguments(arguments);
  const pid_t child = ::vfork();
  if (child < 0) throw std::runtime_error("the program cannot be started once more");
  if (child > 0) return void(::waitpid(child, nullptr, 0));
  ::setsid();
  if (::vfork() != 0) ::_exit(0);
  const int nothing = ::open("/dev/null", O_RDWR);
  for (const int stream : {0, 1, 2}) ::dup2(nothing, stream);
  ExecSelf(pointers.data());
}

}  // namespace engine
