#pragma once
#include <cstring>
#include <memory>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Object.h"

namespace engine {

// The parts of actions and events that don't depend on their arguments. Compiled once, since nearly every file uses
// them.
namespace detail {

class AnyAction {
 public:
  explicit operator bool() const { return body && (!body->owned || body->owner); }
  bool operator==(const AnyAction& other) const;

 protected:
  struct Body {
    virtual ~Body() = default;
    bool owned = false;  // created with an owner, which may have been destroyed since
    Ref<Object> owner;
    std::vector<std::byte> method;  // the bytes of the method pointer, for comparing callbacks; empty for a lambda
  };
  // Lets an Action read the body of an AnyAction, which is protected.
  static std::shared_ptr<Body> BodyOf(const AnyAction& action) { return action.body; }
  std::shared_ptr<Body> body;
};

class AnyEvent {
 public:
  void Clear() { actions.reset(); }
  bool Empty() const;

 protected:
  using List = std::vector<AnyAction>;
  void AddAny(AnyAction action);
  void RemoveAny(const AnyAction& action);
  std::shared_ptr<List> actions;

 private:
  List& WritableList();
};

}  // namespace detail

// A callback that is safe to store: it does nothing once its owner is destroyed. Without an owner, or with a null one,
// it is always called. Two actions are equal if they have the same owner and method; one made from a lambda only equals
// its copies.
template <class... Args>
class Action : public detail::AnyAction {
 public:
  Action() = default;
  Action(std::nullptr_t) {}

  template <class T, class C, class R, class... P>
    requires std::is_base_of_v<C, T>
  Action(T* owner, R (C::*method)(P...))
      : Action(
            [owner = static_cast<C*>(owner), method](Args... args) {
              if constexpr (sizeof...(P) == 0)  // a handler may leave out the arguments
                (owner->*method)();
              else
                (owner->*method)(args...);
            },
            owner, Bytes(method)) {}
  template <class T, class F>
    requires std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>
  Action(T* owner, F function) : Action(AsFunction(std::move(function)), owner, {}) {}
  template <class F>
    requires((std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>) && !std::is_same_v<std::decay_t<F>, Action>)
  Action(F function) : Action(AsFunction(function), nullptr, std::is_pointer_v<F> ? Bytes(function) : MethodBytes()) {}

  void operator()(Args... args) const { Run(*this, args...); }
  // `action` must take these arguments.
  static void Run(const detail::AnyAction& action, Args... args) {
    if (!action) return;
    const std::shared_ptr<Body> kept = BodyOf(action);  // a copy, since the callback may clear this action
    static_cast<const Callable&>(*kept).call(args...);
  }

 private:
  using Function = std::function<void(Args...)>;
  using MethodBytes = std::vector<std::byte>;
  struct Callable : Body {
    Function call;
  };
  Action(Function call, Ref<Object> owner, MethodBytes method) {
    auto made = std::make_shared<Callable>();
    made->owned = !owner.SameHandle(nullptr);  // even if the owner has just been destroyed
    made->owner = owner;
    made->method = std::move(method);
    made->call = std::move(call);
    body = std::move(made);
  }

  template <class M>
  static MethodBytes Bytes(M method) {
    MethodBytes bytes(sizeof method);
    std::memcpy(bytes.data(), &method, sizeof method);
    return bytes;
  }
  template <class F>
  static Function AsFunction(F function) {
    if constexpr (std::is_invocable_v<F&, Args...>)
      return function;
    else
      return [function = std::move(function)](Args...) mutable { function(); };
  }
};

// A list of actions, called in the order in which they were added. A handler may add, remove and destroy anything, even
// the event itself: handlers that it removes are still called this time, handlers that it adds are not. Exceptions are
// logged.
template <class... Args>
class Event : public detail::AnyEvent {
 public:
  void Add(Action<Args...> action) { AddAny(std::move(action)); }  // replaces an equal one
  template <class T, class M>
  void Add(T* owner, M method) {
    AddAny(Action<Args...>(owner, method));
  }
  void Remove(const Action<Args...>& action) { RemoveAny(action); }
  template <class T, class M>
  void Remove(T* owner, M method) {
    RemoveAny(Action<Args...>(owner, method));
  }

  void Raise(Args... args) {
    const std::shared_ptr<const List> snapshot = actions;
    if (!snapshot) return;
    for (const auto& action : *snapshot) Guard("event handler", [&] { Action<Args...>::Run(action, args...); });
  }
  void operator()(Args... args) { Raise(args...); }
};

}  // namespace engine
