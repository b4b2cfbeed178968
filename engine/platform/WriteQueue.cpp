#include "engine/platform/WriteQueue.h"

#include <pthread.h>

#include <condition_variable>
#include <deque>
#include <future>

#include "engine/base/MainThread.h"
#include "engine/platform/Files.h"

namespace engine {
namespace {

void ReportFinished();

// The writing thread. It is created for the first batch and kept, since creating it each time would take more of a
// frame than everything else that adding a batch does.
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
  std::shared_future<bool> Enqueue(std::packaged_task<bool()> work) {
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
  // Batches that are still waiting when the program ends are written, too.
  void Work() {
    for (std::unique_lock hold(lock);;) {
      wake.wait(hold, [this] { return ending || !waiting.empty(); });
      if (waiting.empty()) return;
      std::packaged_task<bool()> work = std::move(waiting.front());
      waiting.pop_front();
      hold.unlock();
      work();
      work = {};  // frees the data that it held, outside the lock
      PostToMain(ReportFinished);
      hold.lock();
    }
  }

  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::packaged_task<bool()>> waiting;
  bool ending = false;
  std::thread thread;
};

// A forked process has none of the threads, so it gets a new writer. The writer is created with the first batch, and so
// it is destroyed before all globals that existed earlier: waiting batches can still use them.
Writer& CurrentWriter() {
  static std::unique_ptr<Writer> writer;
  const auto createWriter = [] {
    static_cast<void>(writer.release());  // its thread does not exist here and cannot be joined
    writer = std::make_unique<Writer>();
  };
  static std::once_flag first;
  std::call_once(first, [&] {
    ::pthread_atfork(nullptr, nullptr, createWriter);
    createWriter();
  });
  return *writer;
}

struct Batch {
  std::shared_future<bool> stored;
  Action<bool> done;
};
std::deque<Batch> batches;  // the oldest first

int openBatches = 0;  // number of OneBatch objects that exist
// Collected while there is one.
std::vector<WriteQueue::Later> joinedFiles;
std::vector<Action<bool>> joinedDone;

bool Write(const std::vector<WriteQueue::Later>& files) {
  std::vector<Files::NewFile> newFiles;
  for (const auto& [file, content] : files)
    if (std::optional<std::string> text = content()) newFiles.push_back({file, *std::move(text)});
  return Files::WriteTogether(newFiles);
}

void ReportOldest() {
  static int failed = 0;  // in a row
  const Batch batch = std::move(batches.front());
  batches.pop_front();
  const bool stored = batch.stored.get();  // waits until the batch is written
  failed = stored ? 0 : failed + 1;
  batch.done(stored);
  if (!stored) WriteQueue::onWriteFailed.Raise(failed);
}

void ReportFinished() {
  while (!batches.empty() && batches.front().stored.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
    ReportOldest();
}

}  // namespace

WriteQueue::OneBatch::OneBatch() { ++openBatches; }
WriteQueue::OneBatch::~OneBatch() {
  --openBatches;
  if (openBatches > 0 || joinedDone.empty()) return;
  Add(std::exchange(joinedFiles, {}), [all = std::exchange(joinedDone, {})](bool stored) {
    for (const Action<bool>& done : all) done(stored);
  });
}

void WriteQueue::Add(std::vector<Later> files, Action<bool> done) {
  if (openBatches) {
    std::ranges::move(files, std::back_inserter(joinedFiles));
    return joinedDone.push_back(std::move(done));
  }
  std::packaged_task<bool()> work([files = std::move(files)] {
    bool stored = false;
    Guard("[WriteQueue]", [&] { stored = Write(files); });
    return stored;
  });
  batches.push_back({CurrentWriter().Enqueue(std::move(work)), std::move(done)});
}

void WriteQueue::Finish() {
  while (!batches.empty()) ReportOldest();
}

bool WriteQueue::DiskIsFull() { return Files::FreeMiB() == 0; }

}  // namespace engine
