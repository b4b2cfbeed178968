#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/base/Log.h"
#include "engine/base/MainThread.h"

// A forked process has none of the other threads, so a lock that one of them held would never be released there.
TEST(MainThread, ForkedProcessesDoNotDeadlock) {
  // The first call of each function registers its lock for forks, so it has to come before them.
  engine::PostToMain([] {});
  engine::RemoveLogHook(0);
  std::jthread busy([](const std::stop_token& end) {
    while (!end.stop_requested()) {
      engine::PostToMain([] {});
      engine::RemoveLogHook(0);
    }
  });
  for (int round = 0; round < 100; ++round) {
    const pid_t child = ::fork();
    ASSERT_GE(child, 0);
    if (!child) {
      ::alarm(20);
      engine::ClearPostedWork();
      engine::RemoveLogHook(0);
      ::_exit(0);
    }
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_EQ(status, 0) << "in round " << round;
    engine::ClearPostedWork();
  }
}
