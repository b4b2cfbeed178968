#pragma once
#include "engine/base/Members.h"
#include "engine/base/Task.h"

namespace services {

// Simulates how a service such as ads or the store answers: after a delay, with a failure, or never. The settings under
// "answers" contain this for each service, and tests can change it while the game is running. A `call` is the name of a
// service, or of a single operation, such as "accounts.delete". Operations without settings answer like their service.
struct Answers {
  float delay = 0;  // real seconds; an answer comes at the beginning of a frame, never within the call
  bool never = false;
  std::string failure;  // error message; empty: no failure
  bool operator==(const Answers&) const = default;

  // The names of all services. Those in `overNetwork` fail while the device is offline. Other names are rejected, so
  // that a misspelt one is noticed.
  static constexpr std::string_view onDevice[] = {"analytics", "attribution", "cloud", "consent"};
  static constexpr std::string_view overNetwork[] = {"accounts", "ads",    "database",     "functions",
                                                     "games",    "push",   "reachability", "remoteConfig",
                                                     "reviews",  "social", "store",        "worldAds"};

  static Answers& Of(std::string_view call);

  // Calls `answer` on the main thread after the delay. If it throws, the task fails.
  template <class T>
  static engine::Task<T> Give(std::string_view call, std::function<T()> answer) {
    engine::Task<T> task = engine::Task<T>::Begin();
    Later(call, [task, answer = std::move(answer)](const std::string& failure) {
      if (!failure.empty()) return void(task.Fail(failure));
      try {
        task.Complete(answer());
      } catch (...) {
        task.Fail(std::current_exception());
      }
    });
    return task;
  }
  // The same with a callback. `failure` is empty if the service succeeds.
  static void Later(std::string_view call, std::function<void(const std::string& failure)> answer);
};
FIELDS(Answers, delay, never, failure)

}  // namespace services
