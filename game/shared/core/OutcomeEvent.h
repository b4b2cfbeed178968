#pragma once
#include <optional>
#include <tuple>

#include "engine/base/Event.h"

enum class LateHandler { CalledAlways, CalledOnce };

// An event whose outcome may already be known. A handler that is added then is called immediately. LateHandler decides
// whether it is also called for later events.
template <class... Args>
class OutcomeEvent {
 public:
  using Outcome = std::optional<std::tuple<Args...>>;
  explicit OutcomeEvent(Outcome (*getKnownOutcome)()) : OutcomeEvent(LateHandler::CalledAlways, getKnownOutcome) {}
  OutcomeEvent(LateHandler late, Outcome (*getKnownOutcome)()) : late(late), getKnownOutcome(getKnownOutcome) {}

  void Add(engine::Action<Args...> handler) {
    const Outcome outcome = getKnownOutcome();
    if (!outcome || late == LateHandler::CalledAlways) event.Add(handler);
    if (outcome) std::apply(handler, *outcome);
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
  const LateHandler late;
  Outcome (*getKnownOutcome)();
  engine::Event<Args...> event;
};
