#pragma once
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/MainThread.h"

namespace engine {

namespace detail {
void RunOnPool(std::function<void()> job);  // a job that blocks doesn't delay others
void WaitForPool(float realSeconds);        // returns when no job is running, or after this time
}  // namespace detail

enum class TaskState { Running, Completed, Faulted, Cancelled };

// The result of a job on another thread, or of anything else that ends later. Poll it, await it in a routine, or use
// Then() to continue on the main thread.
template <class T = std::monostate>
class Task {
 public:
  Task() = default;
  // False for an empty task: don't call anything else on it
  explicit operator bool() const { return state != nullptr; }

  static Task Run(std::function<T()> job) {
    Task task = Begin();
    detail::RunOnPool([task, job = std::move(job)] {
      try {
        task.Complete(job());
      } catch (...) {
        task.Fail(std::current_exception());
      }
    });
    return task;
  }
  static Task Of(T value) {
    Task task = Begin();
    task.Complete(std::move(value));
    return task;
  }
  // For results that don't come from Run(). Call Complete(), Fail() or Cancel() on it later, from any thread. Only the
  // first call counts, and returns true.
  static Task Begin() {
    Task task;
    task.state = std::make_shared<State>();
    return task;
  }
  bool Complete(T value) const {
    return End(TaskState::Completed, [&] { state->value.emplace(std::move(value)); });
  }
  bool Fail(std::exception_ptr error) const {
    return End(TaskState::Faulted, [&] { state->error = error; });
  }
  bool Fail(const std::string& message) const { return Fail(std::make_exception_ptr(std::runtime_error(message))); }
  bool Cancel() const {
    return End(TaskState::Cancelled, [&] { state->error = std::make_exception_ptr(std::runtime_error("cancelled")); });
  }

  TaskState Status() const { return state->status.load(std::memory_order_acquire); }
  bool Done() const { return Status() != TaskState::Running; }
  bool Succeeded() const { return Status() == TaskState::Completed; }
  const T& Value() const {  // rethrows the exception of a failed job; also throws if it isn't done
    if (!Succeeded())
      std::rethrow_exception(state->error ? state->error : std::make_exception_ptr(std::runtime_error("not done")));
    return *state->value;
  }
  std::string Error() const {
    if (!Done() || Succeeded()) return "";
    try {
      std::rethrow_exception(state->error);
    } catch (const std::exception& error) {
      return error.what();
    } catch (...) {
      return "unknown failure";
    }
  }
  // Calls `f(task)` on the main thread once the task has ended, or in the next frame if it already has. If your object
  // may be destroyed by then, capture `self = Ref(this)` and check it.
  void Then(std::function<void(const Task&)> f) const {
    std::lock_guard guard(state->lock);
    if (Done())
      PostToMain([task = *this, f = std::move(f)] { f(task); });
    else
      state->callbacks.push_back(std::move(f));
  }

 private:
  struct State {
    std::mutex lock;
    std::atomic<TaskState> status = TaskState::Running;
    std::optional<T> value;
    std::exception_ptr error;
    std::vector<std::function<void(const Task&)>> callbacks;
  };
  template <class F>
  bool End(TaskState status, F&& store) const {
    std::lock_guard guard(state->lock);
    if (Done()) return false;
    store();
    state->status.store(status, std::memory_order_release);
    for (auto& f : state->callbacks) PostToMain([task = *this, f = std::move(f)] { f(task); });
    state->callbacks.clear();
    return true;
  }
  std::shared_ptr<State> state;
};

}  // namespace engine
