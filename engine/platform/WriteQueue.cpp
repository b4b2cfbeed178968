#include "engine/platform/WriteQueue.h"

#include <deque>
#include <future>

#include "engine/base/MainThread.h"
#include "engine/platform/Files.h"

namespace engine {
namespace {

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
  const Step step = std::move(steps.front());
  steps.pop_front();
  step.done(step.stored.get());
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
  const std::shared_future<bool> before = steps.empty() ? std::shared_future<bool>() : steps.back().stored;
  auto work = [before, files = std::move(files)] {
    if (before.valid()) before.wait();
    bool stored = false;
    Guard("[WriteQueue]", [&] { stored = Write(files); });
    PostToMain(TellEnded);
    return stored;
  };
  steps.push_back({std::async(std::launch::async, std::move(work)).share(), std::move(done)});
}

void WriteQueue::Finish() {
  while (!steps.empty()) TellOldest();
}

}  // namespace engine
