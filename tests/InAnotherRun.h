#pragma once
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <functional>

// Runs `work` in a process of its own, as another run of the game would; killed after a time unless that is 0.
inline void InAnotherRun(const std::function<void()>& work, int killAfterMicroseconds = 0) {
  const pid_t child = ::fork();
  if (!child) {
    work();
    std::exit(0);
  }
  if (killAfterMicroseconds) {
    ::usleep(useconds_t(killAfterMicroseconds));
    ::kill(child, SIGKILL);
  }
  ::waitpid(child, nullptr, 0);
}
