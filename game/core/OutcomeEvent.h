#pragma once
#include <optional>
#include <tuple>

#include "engine/base/Event.h"

// An event whose outcome may be known already: a handler that is added then hears it at once, and all later ones too.
template <class... Args>
class OutcomeEvent {
 public:
  using Outcome = std::optional<std::tuple<Args...>>;
  explicit OutcomeEvent(Outcome (*known)()) : known(known) {}

  void Add(engine::Action<Args...> handler) {
    event.Add(handler);
    if (const Outcome outcome = known()) std::apply(handler, *outcome);
  }
  template <class T, class M>
  void Add(T* owner, M method) {
    Add(engine::Action<Args...>(owner, method));
  }
  void Remove(const engine::Action<Args...>& handler) { event.Remove(handler); }
  template <class T, class M>
  void Remove(T* owner, M method) {
    event.Remove(owner, method);
  }
  void Raise(Args... args) { event.Raise(args...); }

 private:
  Outcome (*known)();
  engine::Event<Args...> event;
};
