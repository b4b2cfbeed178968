#include "engine/base/MainThread.h"

#include <pthread.h>

#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/Log.h"

namespace engine {
namespace {

struct Posted {
  std::mutex lock;
  std::vector<std::function<void()>> work;
};
// Never destroyed, since other threads may post until the very end. The lock is taken before a fork: if another thread
// held it, it would stay locked for ever in the new process.
Posted& Queue() {
  static Posted& posted = *new Posted;
  [[maybe_unused]] static const int handlersAdded =
      ::pthread_atfork([] { posted.lock.lock(); }, [] { posted.lock.unlock(); }, [] { posted.lock.unlock(); });
  return posted;
}
const std::thread::id mainThread = std::this_thread::get_id();

}  // namespace

bool OnMainThread() { return std::this_thread::get_id() == mainThread; }

void PostToMain(std::function<void()> work) {
  std::lock_guard guard(Queue().lock);
  Queue().work.push_back(std::move(work));
}

void RunPostedWork() {
  std::vector<std::function<void()>> work;
  {
    std::lock_guard guard(Queue().lock);
    work.swap(Queue().work);
  }
  for (auto& f : work) Guard("posted work", f);
}

void ClearPostedWork() {
  std::lock_guard guard(Queue().lock);
  Queue().work.clear();
}

}  // namespace engine
