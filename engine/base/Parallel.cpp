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
    for (int i; (i = next++) < count; ++done) try {
        (*work)(i);
      } catch (...) {
        std::lock_guard guard(lock);
        failures[i] = std::current_exception();
      }
  }
};

struct Crew {
  std::mutex lock;
  std::condition_variable wake;
  std::shared_ptr<Batch> batch;
  uint64_t batches = 0;

  Crew() {
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) std::thread([this] { Work(); }).detach();
  }
  void Work() {
    for (uint64_t seen = 0;;) {
      std::shared_ptr<Batch> next;
      {
        std::unique_lock guard(lock);
        wake.wait(guard, [&] { return batches != seen; });
        seen = batches;
        next = batch;
      }
      next->Help();
    }
  }
};

}  // namespace

void ParallelFor(int count, const std::function<void(int)>& work) {
  static Crew* crew = new Crew;  // its threads live until the process ends
  const auto batch = std::make_shared<Batch>();
  batch->work = &work;
  batch->count = count;
  {
    std::lock_guard guard(crew->lock);
    crew->batch = batch;
    ++crew->batches;
  }
  crew->wake.notify_all();
  batch->Help();
  while (batch->done < count) std::this_thread::yield();
  if (!batch->failures.empty()) std::rethrow_exception(batch->failures.begin()->second);
}

}  // namespace engine
