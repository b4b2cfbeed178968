#pragma once
#include <cstring>
#include <memory>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Object.h"

namespace engine {

// A callback that may be kept: it does nothing once its owner is gone. Two with the same owner and the same method are
// equal; one made from a lambda equals only its copies.
template <class... Args>
class Action {
 public:
  Action() = default;
  Action(std::nullptr_t) {}

  template <class T, class C, class R, class... P>
    requires std::is_base_of_v<C, T>
  Action(T* owner, R (C::*method)(P...)) : Action(Ref<Object>(owner), Bytes(method)) {
    body->call = [owner = static_cast<C*>(owner), method](Args... args) {
      if constexpr (sizeof...(P) == 0)  // a handler may leave out the arguments
        (owner->*method)();
      else
        (owner->*method)(args...);
    };
  }
  template <class T, class F>
    requires std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>
  Action(T* owner, F function) : Action(Ref<Object>(owner), {}) {
    body->call = [function = std::move(function)](Args... args) mutable { Call(function, args...); };
  }
  template <class F>
    requires((std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>) && !std::is_same_v<std::decay_t<F>, Action>)
  Action(F function) : Action(nullptr, {}) {
    if constexpr (std::is_pointer_v<F>) body->method = Bytes(function);
    body->call = [function = std::move(function)](Args... args) mutable { Call(function, args...); };
  }

  explicit operator bool() const { return body && (!body->owned || body->owner); }
  void operator()(Args... args) const {
    if (!*this) return;
    const std::shared_ptr<Body> kept = body;  // the callback may clear this very action
    kept->call(args...);
  }
  bool operator==(const Action& other) const {
    if (body == other.body) return true;
    return body && other.body && !body->method.empty() && body->method == other.body->method &&
           body->owned == other.body->owned && body->owner.SameHandle(other.body->owner);
  }

 private:
  struct Body {
    bool owned;
    Ref<Object> owner;
    std::vector<std::byte> method;  // what makes two callbacks equal; empty for a lambda
    std::function<void(Args...)> call;
  };
  Action(Ref<Object> owner, std::vector<std::byte> method)
      : body(std::make_shared<Body>(Body{owner != nullptr, owner, std::move(method), {}})) {}

  template <class M>
  static std::vector<std::byte> Bytes(M method) {
    std::vector<std::byte> bytes(sizeof method);
    std::memcpy(bytes.data(), &method, sizeof method);
    return bytes;
  }
  template <class F>
  static void Call(F&& function, Args... args) {
    if constexpr (std::is_invocable_v<F&, Args...>)
      function(args...);
    else
      function();
  }

  std::shared_ptr<Body> body;
};

// A list of actions, called in the order they were added. Handlers may add, remove and destroy anything meanwhile, the
// event itself included: those removed still run this time, those added do not yet, and one that fails is logged.
template <class... Args>
class Event {
 public:
  void Add(Action<Args...> action) {
    List& list = Changed();
    std::erase_if(list, [](const auto& known) { return !known; });
    for (auto& known : list)
      if (known == action) return void(known = std::move(action));
    list.push_back(std::move(action));
  }
  template <class T, class M>
  void Add(T* owner, M method) {
    Add(Action<Args...>(owner, method));
  }
  void Remove(const Action<Args...>& action) {
    if (actions) std::erase(Changed(), action);
  }
  template <class T, class M>
  void Remove(T* owner, M method) {
    Remove(Action<Args...>(owner, method));
  }
  void Clear() { actions.reset(); }
  bool Empty() const {
    if (actions)
      for (const auto& action : *actions)
        if (action) return false;
    return true;
  }

  void Raise(Args... args) {
    const std::shared_ptr<const List> snapshot = actions;
    if (!snapshot) return;
    for (const auto& action : *snapshot) Guard("event handler", [&] { action(args...); });
  }
  void operator()(Args... args) { Raise(args...); }

 private:
  using List = std::vector<Action<Args...>>;
  List& Changed() {  // whoever is walking the list keeps the old one
    if (!actions)
      actions = std::make_shared<List>();
    else if (actions.use_count() > 1)
      actions = std::make_shared<List>(*actions);
    return *actions;
  }
  std::shared_ptr<List> actions;
};

}  // namespace engine
