#include "engine/base/Parallel.h"

#include <atomic>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

namespace engine {
namespace {

// Each thread takes the next free number. A thread that finds none left must not touch `work`: ParallelFor() may have
// returned already, and `work` may be gone.
struct Batch {
  const std::function<void(int)>* work;
  int count;
  std::atomic<int> next{0}, done{0};
  std::mutex lock;
  std::map<int, std::exception_ptr> failures;

  void Help() {
    for (int i = next++; i < count; i = next++) {
      try {
        (*work)(i);
      } catch (...) {
        std::lock_guard guard(lock);
        failures[i] = std::current_exception();
      }
      ++done;
    }
  }
};

// The threads that help with a batch, one for each core except the caller's. They wait until `batchCount` changes.
struct HelperThreads {
  std::mutex lock;
  std::condition_variable wake;
  std::shared_ptr<Batch> batch;
  uint64_t batchCount = 0;

  HelperThreads() {
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) std::thread([this] { Work(); }).detach();
  }
  void Work() {
    for (uint64_t seen = 0;;) {
      std::shared_ptr<Batch> next;
      {
        std::unique_lock guard(lock);
        wake.wait(guard, [&] { return batchCount != seen; });
        seen = batchCount;
        next = batch;
      }
      next->Help();
    }
  }
};

}  // namespace

void ParallelFor(int count, const std::function<void(int)>& work) {
  static HelperThreads* helpers = new HelperThreads;  // its threads live until the process ends
  const auto batch = std::make_shared<Batch>();
  batch->work = &work;
  batch->count = count;
  {
    std::lock_guard guard(helpers->lock);
    helpers->batch = batch;
    ++helpers->batchCount;
  }
  helpers->wake.notify_all();
  batch->Help();
  while (batch->done < count) std::this_thread::yield();
  if (!batch->failures.empty()) std::rethrow_exception(batch->failures.begin()->second);
}

}  // namespace engine
