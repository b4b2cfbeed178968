#pragma once
#include "engine/base/Members.h"
#include "engine/base/Task.h"

namespace services {

// How a service answers: after a delay, with a failure, or never. The settings under "answers" say so for each service
// by name; tests and the debug panel change it while the game runs. One call of a service may have an answer of its
// own, as "accounts.delete"; without one it answers like the service.
struct Answers {
  float delay = 0;  // real seconds; an answer comes a frame later at the earliest
  bool never = false;
  std::string failure;  // what goes wrong; empty: nothing
  bool operator==(const Answers&) const = default;

  // All services that answer, by the names under which settings and tests say how. One that is missing here is refused:
  // nobody would notice a misspelt name.
  static constexpr std::string_view onDevice[] = {"analytics", "attribution", "cloud", "consent"};
  static constexpr std::string_view overNetwork[] = {"accounts", "ads",    "database",     "functions",
                                                     "games",    "push",   "reachability", "remoteConfig",
                                                     "reviews",  "social", "store",        "worldAds"};

  static Answers& Of(std::string_view service);

  // `answer` runs on the main thread when its time has come; what it throws fails the task.
  template <class T>
  static engine::Task<T> Give(std::string_view service, std::function<T()> answer) {
    engine::Task<T> task = engine::Task<T>::Begin();
    Later(service, [task, answer = std::move(answer)](const std::string& failure) {
      if (!failure.empty()) return void(task.Fail(failure));
      try {
        task.Complete(answer());
      } catch (...) {
        task.Fail(std::current_exception());
      }
    });
    return task;
  }
  static void Later(std::string_view service, std::function<void(const std::string& failure)> answer);
};
FIELDS(Answers, delay, never, failure)

}  // namespace services
