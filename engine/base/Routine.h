#pragma once
#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"

// Coroutines on the main thread. A function that returns Routine can wait with co_await. The part up to the first wait
// runs inside the call that starts it. No wait ends immediately, not even Seconds(0).
//
//   Routine Flash() {
//     for (int i = 0; i < 3; ++i) { glow->SetAlpha(1); co_await Seconds(0.2f); ... }
//   }
//   handle = Run(Flash());
//   Run([=]() -> Routine { ... });  // pass the lambda, don't call it: its captures would be gone after the first wait
namespace engine {

class Routine;

// When a routine continues after a wait.
enum class RoutinePhase { Update, FixedStep, EndOfFrame };

namespace detail {

// A running routine and the routines that it awaits, innermost last.
struct RoutineRun {
  Ref<Object> owner;
  bool owned = false;                 // created with an owner, which may have been destroyed since
  std::function<Routine()> function;  // keeps the captures of a lambda alive
  std::vector<std::coroutine_handle<>> stack;
  RoutinePhase phase = RoutinePhase::Update;
  std::function<bool()> over;  // whether the wait is over, checked whenever `phase` is reached; null = it always is
  bool running = false, stopped = false;
  uint64_t waitStart = 0;  // what CountOf() in Routine.cpp returned when the wait began
  std::string name;
};

}  // namespace detail

// Stops a routine, or lets another one wait for its end. False once it has ended or was stopped.
class RoutineHandle {
 public:
  RoutineHandle() = default;
  explicit RoutineHandle(std::weak_ptr<detail::RoutineRun> run) : run(std::move(run)) {}
  explicit operator bool() const {
    const auto r = run.lock();
    return r && !r->stopped;
  }
  void Stop();

 private:
  std::weak_ptr<detail::RoutineRun> run;
};

struct Wait {
  RoutinePhase phase = RoutinePhase::Update;
  std::function<bool()> over;  // ends the wait once it returns true; null = the wait ends when `phase` is next reached

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<>);
  void await_resume() const {}
};

struct NextFrame : Wait {};
struct FixedStep : Wait {
  FixedStep() { phase = RoutinePhase::FixedStep; }
};
struct EndOfFrame : Wait {
  EndOfFrame() { phase = RoutinePhase::EndOfFrame; }
};
struct Seconds : Wait {  // game time
  explicit Seconds(float seconds);
};
struct RealSeconds : Wait {
  explicit RealSeconds(float seconds);
};
struct Until : Wait {
  explicit Until(std::function<bool()> predicate) { over = std::move(predicate); }
  Until(std::function<bool()> predicate, float realSeconds);  // also ends after this time
};

class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Coroutine = std::coroutine_handle<promise_type>;
  struct promise_type {
    std::exception_ptr error;
    // The object of a member function. When it is destroyed, the routine ends, and so do those that await it.
    Ref<Object> object;
    bool hasObject = false;
    promise_type() = default;
    template <class... Rest>
    promise_type(const Object& object, const Rest&...) : object(const_cast<Object*>(&object)), hasObject(true) {}
    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    template <class W>
      requires std::is_base_of_v<Wait, W>
    Wait await_transform(W wait) {
      return std::move(wait);
    }
    struct Inner {  // awaits another routine as part of this run, and rethrows its exception
      Coroutine inner;
      bool await_ready() const { return false; }
      bool await_suspend(std::coroutine_handle<>);
      void await_resume();
      ~Inner() {
        if (inner) inner.destroy();
      }
    };
    Inner await_transform(Routine routine) { return Inner{std::exchange(routine.coroutine, nullptr)}; }
    Wait await_transform(RoutineHandle handle) {
      return {RoutinePhase::Update, [handle] { return !handle; }};
    }
    template <class T>
    struct ForTask : Wait {
      Task<T> task;
      T await_resume() const { return task.Value(); }  // a copy, since this may be the last reference to the task
    };
    template <class T>
    ForTask<T> await_transform(Task<T> task) {
      return {{RoutinePhase::Update, [task] { return task.Done(); }}, task};
    }
    // Anything else with a Done() function, such as a web request or a scene load.
    template <class T>
      requires requires(const T& t) {
        { t->Done() } -> std::convertible_to<bool>;
      }
    Wait await_transform(T waited) {
      return {RoutinePhase::Update, [waited] { return !waited || waited->Done(); }};
    }
  };

  Routine(Routine&& other) noexcept : coroutine(std::exchange(other.coroutine, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(coroutine, other.coroutine);
    return *this;
  }
  ~Routine() {
    if (coroutine) coroutine.destroy();
  }

 private:
  friend struct Routines;
  explicit Routine(Coroutine coroutine) : coroutine(coroutine) {}
  Coroutine coroutine;
};

// Starts and updates all routines. Components use their own Run().
struct Routines {
  static RoutineHandle Run(Object* owner, Routine routine, std::string name = {});
  static RoutineHandle Run(Object* owner, std::function<Routine()> function, std::string name = {});
  static void Stop(const Object* owner);
  static void Stop(const Object* owner, std::string_view name);
  static void StopAll();
  static void Step(RoutinePhase phase);  // called in every frame or fixed step; the oldest routine goes first
};

// Runs `f` at the end of the scope, even if the routine is stopped while it waits inside. If `f` throws, the exception
// is logged.
template <class F>
class Finally {
 public:
  explicit Finally(F f) : f(std::move(f)) {}
  ~Finally() { Guard("clean-up", f); }
  Finally(const Finally&) = delete;

 private:
  F f;
};

}  // namespace engine

namespace engine::detail {
// Whether the first parameter of a routine may have this type. References may only refer to Objects, or to types that
// are still incomplete here: lambdas, and classes whose member functions are defined inside them.
template <class First>
consteval bool RoutineMayReferTo() {
  using T = std::remove_cvref_t<First>;
  if constexpr (std::is_reference_v<First> && requires { sizeof(T); })
    return std::is_base_of_v<Object, T>;
  else
    return true;
}
}  // namespace engine::detail

// A routine outlives the call that created it, so it takes its parameters by value. The exceptions are the object of a
// member function, because the routine ends with it, and a lambda, which Run() keeps alive.
template <class First, class... Rest>
struct std::coroutine_traits<engine::Routine, First, Rest...> {
  static_assert(engine::detail::RoutineMayReferTo<First>() && (!std::is_reference_v<Rest> && ...),
                "a routine takes its parameters by value");
  static_assert(!std::is_same_v<First, std::string_view> && (!std::is_same_v<Rest, std::string_view> && ...),
                "a routine takes texts as std::string: what a string_view shows may be gone after the first wait");
  using promise_type = engine::Routine::promise_type;
};
