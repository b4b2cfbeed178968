#include "game/shared/core/MainThreadDispatcher.h"

#include "engine/base/MainThread.h"
#include "services/CrashLog.h"

namespace {

std::function<void()> WithContextLogging(std::function<void()> action, std::source_location from) {
  return [action = std::move(action), from] {
    try {
      action();
    } catch (const std::exception& error) {
      CrashLog::Report(
          fmt::format("Exception occurred in MainThreadDispatcher:\n  Error Message: {}\n  Source: {} in {}:{}\n",
                      error.what(), from.function_name(), from.file_name(), from.line()));
      throw;
    }
  };
}

bool ReportIfNull(const std::function<void()>& action, std::source_location from) {
  if (action) return false;
  LogError("Enqueue was called with a null task! Not enqueuing action! Stacktrace: {}:{}", from.file_name(),
           from.line());
  return true;
}

}  // namespace

void MainThreadDispatcher::Enqueue(std::function<void()> action, From from) {
  if (!ReportIfNull(action, from)) PostToMain(WithContextLogging(std::move(action), from));
}

void MainThreadDispatcher::Enqueue(std::function<void()> action, float delay, From from) {
  if (ReportIfNull(action, from)) return;
  PostToMain([=] {  // routines and the game's clock belong to the main thread
    App::Run([=]() -> Routine {
      co_await Seconds(delay);
      WithContextLogging(action, from)();
    });
  });
}
