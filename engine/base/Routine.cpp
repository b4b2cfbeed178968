#include "engine/base/Routine.h"

#include "engine/base/Members.h"
#include "engine/base/Time.h"

namespace engine {
namespace {

using Run = detail::RoutineRun;

// In seconds. Because of rounding errors, the frames of a wait may add up to this much less than its length.
constexpr double rounding = 1e-6;

struct Scheduler {
  std::vector<std::shared_ptr<Run>> runs;  // oldest first
  std::shared_ptr<Run> current;
  uint64_t steps = 0;
  // The number of runs of each owner, by Ref::Hash(). Stop() is called for thousands of objects that have no runs, and
  // returns at once for them.
  std::unordered_map<size_t, size_t> runCounts;

  void Add(const std::shared_ptr<Run>& run) {
    runs.push_back(run);
    ++runCounts[run->owner.Hash()];
  }
  void Remove(const std::shared_ptr<Run>& run) {
    if (!std::erase(runs, run)) return;
    const auto entry = runCounts.find(run->owner.Hash());
    if (--entry->second == 0) runCounts.erase(entry);
  }
};
Scheduler& TheScheduler() {
  static Scheduler* instance = new Scheduler;
  return *instance;
}

// A wait ends once this count is higher than when the wait began. For updates it is the frame number: a wait that
// begins before the update of its frame lasts until the update of the next one. For the other phases, it counts the
// calls of Step().
uint64_t CountOf(RoutinePhase phase) {
  return phase == RoutinePhase::Update ? uint64_t(Time::frame) : TheScheduler().steps;
}

std::string Described(const Run& run) {
  return fmt::format("routine {} of {}", run.name, run.owner ? run.owner->GetType().name : "nobody");
}

// Destroying the outermost coroutine also destroys those that it awaits, innermost first. `over` stays until the run is
// freed, since this may be called from inside it.
void End(const std::shared_ptr<Run>& run) {
  run->stopped = true;
  if (run->running) return;  // a routine that stops itself runs on until its next wait
  if (!run->stack.empty()) {
    const auto outermost = run->stack.front();
    run->stack.clear();
    outermost.destroy();
  }
  run->function = nullptr;
  TheScheduler().Remove(run);
}

void Resume(const std::shared_ptr<Run>& run) {
  Scheduler& scheduler = TheScheduler();
  const std::shared_ptr<Run> outer = std::exchange(scheduler.current, run);
  run->running = true;
  for (;;) {
    const size_t depth = run->stack.size();
    const auto top = run->stack.back();
    top.resume();
    if (run->stack.size() > depth) continue;  // it awaits another routine: run that one
    if (!top.done()) break;                   // it is waiting
    if (depth == 1) {
      const auto error = Routine::Coroutine::from_address(top.address()).promise().error;
      if (error) Guard(Described(*run), [&] { std::rethrow_exception(error); });
      run->stopped = true;
      break;
    }
    run->stack.pop_back();  // continue with the routine that awaited it
  }
  run->running = false;
  scheduler.current = outer;
  if (run->stopped) End(run);
}

bool OwnerGone(const Run& run) {
  if (run.owned && !run.owner) return true;
  return std::any_of(run.stack.begin(), run.stack.end(), [](const auto& frame) {
    const auto& promise = Routine::Coroutine::from_address(frame.address()).promise();
    return promise.hasObject && !promise.object;
  });
}

}  // namespace

void RoutineHandle::Stop() {
  if (const auto r = run.lock()) End(r);
}

void Wait::await_suspend(std::coroutine_handle<>) {
  Run& run = *TheScheduler().current;
  run.phase = phase;
  run.over = std::move(over);
  run.waitStart = CountOf(phase);
}

bool Routine::promise_type::Inner::await_suspend(std::coroutine_handle<>) {
  TheScheduler().current->stack.push_back(inner);
  return true;
}

void Routine::promise_type::Inner::await_resume() {
  if (inner.promise().error) std::rethrow_exception(inner.promise().error);
}

Seconds::Seconds(float seconds) {
  over = [end = Time::now + seconds] { return Time::now >= end - rounding; };
}
RealSeconds::RealSeconds(float seconds) {
  over = [end = Time::RealNow() + seconds] { return Time::RealNow() >= end - rounding; };
}
Until::Until(std::function<bool()> predicate, float realSeconds) {
  over = [predicate = std::move(predicate), end = Time::RealNow() + realSeconds] {
    return predicate() || Time::RealNow() >= end;
  };
}

static RoutineHandle Begin(const std::shared_ptr<detail::RoutineRun>& run, Object* owner, std::string name,
                           std::coroutine_handle<> first) {
  run->owner = owner;
  run->owned = owner != nullptr;
  run->name = std::move(name);
  run->stack = {first};
  TheScheduler().Add(run);
  Resume(run);
  return RoutineHandle(run);
}

RoutineHandle Routines::Run(Object* owner, Routine routine, std::string name) {
  const auto run = std::make_shared<detail::RoutineRun>();
  return Begin(run, owner, std::move(name), std::exchange(routine.coroutine, nullptr));
}

RoutineHandle Routines::Run(Object* owner, std::function<Routine()> function, std::string name) {
  const auto run = std::make_shared<detail::RoutineRun>();
  run->function = std::move(function);
  // Called in its final location, since the routine refers to the captures that are stored there.
  Routine routine = run->function();
  return Begin(run, owner, std::move(name), std::exchange(routine.coroutine, nullptr));
}

// Collects the runs first, since ending one may start or end others.
template <class F>
static void EndAll(F&& chosen) {
  std::vector<std::shared_ptr<detail::RoutineRun>> ending;
  for (const auto& run : TheScheduler().runs)
    if (chosen(*run)) ending.push_back(run);
  for (const auto& run : ending) End(run);
}

void Routines::Stop(const Object* owner) {
  const Ref<Object> ownerRef(const_cast<Object*>(owner));
  if (!TheScheduler().runCounts.contains(ownerRef.Hash())) return;
  EndAll([&](const auto& run) { return run.owned && run.owner.SameHandle(ownerRef); });
}

void Routines::Stop(const Object* owner, std::string_view name) {
  const Ref<Object> ownerRef(const_cast<Object*>(owner));
  EndAll([&](const auto& run) { return run.name == name && run.owned && run.owner.SameHandle(ownerRef); });
}

void Routines::StopAll() {
  EndAll([](const auto&) { return true; });
}

void Routines::Step(RoutinePhase phase) {
  Scheduler& scheduler = TheScheduler();
  ++scheduler.steps;
  std::vector<std::shared_ptr<detail::RoutineRun>> due;  // a copy, since each may start or end others
  for (const auto& run : scheduler.runs)
    if (run->phase == phase) due.push_back(run);
  for (const auto& run : due) {
    if (run->stopped || run->running || run->waitStart >= CountOf(phase)) continue;
    if (OwnerGone(*run)) {
      End(run);
      continue;
    }
    bool over = true;
    const bool failed = run->over && !Guard("routine's wait", [&] { over = run->over(); });
    if (failed) End(run);
    if (over && !run->stopped) {  // the condition may have failed, or stopped the routine itself
      run->over = nullptr;
      Resume(run);
    }
  }
}

}  // namespace engine
