#include "engine/base/Task.h"

#include <condition_variable>
#include <deque>
#include <thread>

#include "engine/base/Log.h"

namespace engine {
namespace {

// Threads wait for work and are added when all are busy, so that a job that blocks holds up no other.
struct Pool {
  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::function<void()>> jobs;
  size_t idle = 0;

  void Work() {
    std::unique_lock guard(lock);
    for (;;) {
      ++idle;
      wake.wait(guard, [&] { return !jobs.empty(); });
      --idle;
      const std::function<void()> job = std::move(jobs.front());
      jobs.pop_front();
      guard.unlock();
      Guard("task", job);
      guard.lock();
    }
  }
};

}  // namespace

void detail::RunOnPool(std::function<void()> job) {
  static Pool* pool = new Pool;  // its threads live until the process ends
  std::lock_guard guard(pool->lock);
  pool->jobs.push_back(std::move(job));
  if (pool->idle < pool->jobs.size()) std::thread([] { pool->Work(); }).detach();
  pool->wake.notify_one();
}

}  // namespace engine
