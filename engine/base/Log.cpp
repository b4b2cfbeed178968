#include "engine/base/Log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <pthread.h>

#include <atomic>
#include <cstdio>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "engine/base/LogFilter.h"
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
  std::unordered_map<void*, std::string> frames;  // lines of call stacks by address, because finding one takes long
};
// Never destroyed, since lines are written until the very end. The lock is taken before a fork: if another thread held
// it, it would stay locked for ever in the new process.
State& Shared() {
  static State& state = *new State;
  [[maybe_unused]] static const int handlersAdded =
      ::pthread_atfork([] { state.lock.lock(); }, [] { state.lock.unlock(); }, [] { state.lock.unlock(); });
  return state;
}
thread_local bool inHook = false;

const char* PrefixOf(LogLevel level) {
  if (level == LogLevel::Warning) return "warning: ";
  if (level == LogLevel::Error) return "error: ";
  return level == LogLevel::Exception ? "exception: " : "";
}
std::atomic<LogLevel> lowestShown = LogLevel::Log;

// The name of the function at an address, and a line break. Empty if it has none.
std::string LineOfFrame(void* frame) {
  Dl_info found{};
  if (!::dladdr(frame, &found) || !found.dli_sname) return "";
  const std::unique_ptr<char, decltype(&std::free)> name(
      abi::__cxa_demangle(found.dli_sname, nullptr, nullptr, nullptr), &std::free);
  return std::string(name ? name.get() : found.dli_sname) + '\n';
}

// Calls either the hooks for any thread or those for the main thread.
void CallHooks(bool anyThread, LogLevel level, const std::string& text, const std::string& trace) {
  std::vector<Hook> hooks;
  {
    std::lock_guard guard(Shared().lock);
    hooks = Shared().hooks;
  }
  inHook = true;
  for (const Hook& hook : hooks) {
    if (hook.anyThread != anyThread) continue;
    try {
      hook.call(level, text, trace);
    } catch (const std::exception& error) {
      std::fprintf(stderr, "log hook: %s\n", error.what());
    }
  }
  inHook = false;
}

}  // namespace

std::string NamesOfFrames(std::span<void* const> frames) {
  std::string stack;
  std::lock_guard guard(Shared().lock);
  for (void* const frame : frames) {
    const auto [known, isNew] = Shared().frames.try_emplace(frame);
    if (isNew) known->second = LineOfFrame(frame);
    stack += known->second;
  }
  return stack;
}

std::string CallStack() {
  void* frames[48];
  const int count = ::backtrace(frames, std::size(frames));
  return NamesOfFrames({frames + 1, size_t(std::max(count - 1, 0))});  // without this function
}

void log_detail::Write(LogLevel level, std::string_view text) {
  if (level >= lowestShown) std::fprintf(stderr, "%s%.*s\n", PrefixOf(level), int(text.size()), text.data());
  if (inHook) return;
  const std::string kept(text), trace = level >= LogLevel::Error ? CallStack() : "";
  CallHooks(true, level, kept, trace);
  if (OnMainThread())
    CallHooks(false, level, kept, trace);
  else
    PostToMain([=] { CallHooks(false, level, kept, trace); });
}

void SetMinLogLevel(LogLevel lowest) { lowestShown = lowest; }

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

}  // namespace engine
