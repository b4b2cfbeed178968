#include "engine/base/Task.h"

#include <pthread.h>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <thread>

#include "engine/base/Log.h"

namespace engine {
namespace {

// A thread pool that grows when all of its threads are busy.
struct Pool {
  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::function<void()>> jobs;
  size_t idle = 0, working = 0;  // numbers of threads
  bool closed = false;
  std::condition_variable quiet;  // notified when the last running job has ended

  void Work() {
    std::unique_lock guard(lock);
    for (;;) {
      ++idle;
      wake.wait(guard, [&] { return !jobs.empty(); });
      --idle;
      std::function<void()> job = std::move(jobs.front());
      jobs.pop_front();
      ++working;
      guard.unlock();
      Guard("task", job);
      job = nullptr;  // destroys its captures while the lock is free
      guard.lock();
      if (--working == 0) quiet.notify_all();
    }
  }

  // Called before the program's globals are destroyed, since running jobs may use them.
  void Close() {
    std::unique_lock guard(lock);
    closed = true;
    jobs.clear();
    WaitUntilQuiet(guard, 2);  // seconds
  }
  void WaitUntilQuiet(std::unique_lock<std::mutex>& guard, float seconds) {
    quiet.wait_for(guard, std::chrono::duration<float>(seconds), [&] { return working == 0 && jobs.empty(); });
  }
};

// Its threads live until the process ends. A forked process has none of them, so it gets a new pool.
Pool& ThePool() {
  static Pool* pool = [] {
    std::atexit([] { ThePool().Close(); });
    ::pthread_atfork(nullptr, nullptr, [] { pool = new Pool; });
    return new Pool;
  }();
  return *pool;
}

}  // namespace

void detail::RunOnPool(std::function<void()> job) {
  Pool& pool = ThePool();
  std::lock_guard guard(pool.lock);
  if (pool.closed) return;
  pool.jobs.push_back(std::move(job));
  if (pool.idle < pool.jobs.size()) std::thread([&pool] { pool.Work(); }).detach();
  pool.wake.notify_one();
}

void detail::WaitForPool(float realSeconds) {
  std::unique_lock guard(ThePool().lock);
  ThePool().WaitUntilQuiet(guard, realSeconds);
}

}  // namespace engine
