#include "engine/base/Log.h"

#include <cstdio>
#include <deque>
#include <mutex>
#include <set>

#include "engine/base/MainThread.h"

namespace engine {
namespace {

struct Hook {
  int number;
  bool anyThread;
  LogHook call;
};
struct State {
  std::mutex lock;
  std::vector<Hook> hooks;
  int lastNumber = 0;
  std::set<std::string, std::less<>> notBuilt;
};
State& Shared() {
  static State* state = new State;  // lines are written until the very end
  return *state;
}
thread_local bool inHook = false;

void CallHooks(bool anyThread, LogLevel level, const std::string& text, const std::string& trace) {
  std::vector<Hook> hooks;
  {
    std::lock_guard guard(Shared().lock);
    hooks = Shared().hooks;
  }
  inHook = true;
  for (const Hook& hook : hooks)
    if (hook.anyThread == anyThread) try {
        hook.call(level, text, trace);
      } catch (const std::exception& error) {
        std::fprintf(stderr, "log hook: %s\n", error.what());
      }
  inHook = false;
}

}  // namespace

void log_detail::Write(LogLevel level, std::string_view text, std::string_view trace) {
  static constexpr const char* marks[] = {"", "warning: ", "error: ", "assertion: ", "exception: "};
  std::fprintf(stderr, "%s%.*s\n", marks[int(level)], int(text.size()), text.data());
  if (inHook) return;
  const std::string kept(text), keptTrace(trace);
  CallHooks(true, level, kept, keptTrace);
  if (OnMainThread())
    CallHooks(false, level, kept, keptTrace);
  else
    PostToMain([=] { CallHooks(false, level, kept, keptTrace); });
}

void LogException(std::string_view where, const std::exception& error) {
  log_detail::Write(LogLevel::Exception, fmt::format("{}: {}", where, error.what()));
}

int AddLogHook(LogHook hook, bool anyThread) {
  std::lock_guard guard(Shared().lock);
  Shared().hooks.push_back({++Shared().lastNumber, anyThread, std::move(hook)});
  return Shared().lastNumber;
}

void RemoveLogHook(int number) {
  std::lock_guard guard(Shared().lock);
  std::erase_if(Shared().hooks, [&](const Hook& hook) { return hook.number == number; });
}

void NotBuilt(std::string_view what) {
  {
    std::lock_guard guard(Shared().lock);
    if (!Shared().notBuilt.emplace(what).second) return;
  }
  LogWarning("not built yet: {}", what);
}

}  // namespace engine
