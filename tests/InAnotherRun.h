#pragma once
#include <poll.h>
#include <sys/inotify.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <functional>
#include <stdexcept>

#include "engine/base/Random.h"
#include "engine/base/Task.h"
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"

// Runs `work` in a separate process, like another run of the game, and kills it after the given time unless that is 0.
// Returns whether it ended without an error.
// A failed EXPECT inside `work` doesn't fail the test: let `work` write its results to a file, and check that in the
// test.
inline bool InAnotherRun(const std::function<void()>& work, int killAfterMicroseconds = 0) {
  engine::WriteQueue::Finish();        // otherwise both processes would write at the same time
  engine::detail::WaitForPool(0.05f);  // a lock that another thread holds now would stay locked in the new process
  const pid_t child = ::fork();
  if (child < 0) throw std::runtime_error("no other run can begin");  // kill(-1) would end every process
  if (!child) {
    work();
    std::exit(0);
  }
  if (killAfterMicroseconds) {
    ::usleep(useconds_t(killAfterMicroseconds));
    ::kill(child, SIGKILL);
  }
  int status = 0;
  while (::waitpid(child, &status, 0) < 0 && errno == EINTR) {  // otherwise it could still write during the next run
  }
  return status == 0;
}

// Like InAnotherRun, but kills the process at a random moment between its start and shortly after its first saved file.
// `latest` is the end of that time span on this machine, estimated from earlier runs.
inline void InAKilledRun(const std::function<void()>& work) {
  static double latest = 30'000;  // microseconds
  const int folder = ::inotify_init1(IN_CLOEXEC);
  ::inotify_add_watch(folder, engine::Files::DataFolder().c_str(), IN_MOVED_TO);
  InAnotherRun(work, engine::Random::Range(1, int(latest)));
  pollfd stored{folder, POLLIN, 0};
  latest *= ::poll(&stored, 1, 0) ? 0.8 : 1.5;
  ::close(folder);
}
