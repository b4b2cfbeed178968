#include "engine/platform/WriteQueue.h"

#include <pthread.h>

#include <condition_variable>
#include <deque>
#include <future>

#include "engine/base/MainThread.h"
#include "engine/platform/Files.h"

namespace engine {
namespace {

void TellEnded();

// The thread that writes. It is made for the first step and stays: making one for each would cost the frame more than
// all the rest of handing a step over.
class Writer {
 public:
  ~Writer() {
    {
      const std::lock_guard hold(lock);
      ending = true;
    }
    wake.notify_one();
    if (thread.joinable()) thread.join();
  }
  std::shared_future<bool> Do(std::packaged_task<bool()> work) {
    std::shared_future<bool> stored = work.get_future().share();
    {
      const std::lock_guard hold(lock);
      waiting.push_back(std::move(work));
    }
    if (!thread.joinable()) thread = std::thread([this] { Work(); });
    wake.notify_one();
    return stored;
  }

 private:
  // What waits when the program ends is still written.
  void Work() {
    for (std::unique_lock hold(lock);;) {
      wake.wait(hold, [this] { return ending || !waiting.empty(); });
      if (waiting.empty()) return;
      std::packaged_task<bool()> work = std::move(waiting.front());
      waiting.pop_front();
      hold.unlock();
      work();
      work = {};  // with the copies of records that it held, outside the lock
      PostToMain(TellEnded);
      hold.lock();
    }
  }

  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::packaged_task<bool()>> waiting;
  bool ending = false;
  std::thread thread;
};

// A forked process has none of the threads, so it gets a new writer. The writer is made with the first step, and so
// destroyed before all globals that were there earlier: steps that still wait can use them.
Writer& TheWriter() {
  static std::unique_ptr<Writer> writer;
  const auto make = [] {
    static_cast<void>(writer.release());  // its thread does not exist here and cannot be joined
    writer = std::make_unique<Writer>();
  };
  static std::once_flag first;
  std::call_once(first, [&] {
    ::pthread_atfork(nullptr, nullptr, make);
    make();
  });
  return *writer;
}

struct Step {
  std::shared_future<bool> stored;
  Action<bool> done;
};
std::deque<Step> steps;  // the oldest first

// What is collected for one step
int together = 0;
std::vector<WriteQueue::Later> joinedFiles;
std::vector<Action<bool>> joinedDone;

bool Write(const std::vector<WriteQueue::Later>& files) {
  std::vector<Files::NewFile> made;
  for (const auto& [file, content] : files)
    if (std::optional<std::string> now = content()) made.push_back({file, *std::move(now)});
  return Files::WriteTogether(made);
}

void TellOldest() {
  static int failed = 0;  // in a row
  const Step step = std::move(steps.front());
  steps.pop_front();
  const bool stored = step.stored.get();
  failed = stored ? 0 : failed + 1;
  step.done(stored);
  if (!stored) WriteQueue::onNotStored.Raise(failed);
}

void TellEnded() {
  while (!steps.empty() && steps.front().stored.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
    TellOldest();
}

}  // namespace

WriteQueue::Together::Together() { ++together; }
WriteQueue::Together::~Together() {
  if (--together || joinedDone.empty()) return;
  Add(std::exchange(joinedFiles, {}), [all = std::exchange(joinedDone, {})](bool stored) {
    for (const Action<bool>& done : all) done(stored);
  });
}

void WriteQueue::Add(std::vector<Later> files, Action<bool> done) {
  if (together) {
    std::ranges::move(files, std::back_inserter(joinedFiles));
    return joinedDone.push_back(std::move(done));
  }
  std::packaged_task<bool()> work([files = std::move(files)] {
    bool stored = false;
    Guard("[WriteQueue]", [&] { stored = Write(files); });
    return stored;
  });
  steps.push_back({TheWriter().Do(std::move(work)), std::move(done)});
}

void WriteQueue::Finish() {
  while (!steps.empty()) TellOldest();
}

bool WriteQueue::DiskIsFull() { return Files::FreeMiB() == 0; }

}  // namespace engine
