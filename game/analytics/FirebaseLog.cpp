#include "game/analytics/FirebaseLog.h"

#include "game/startup/QvGameManager.h"
#include "services/CrashLog.h"

namespace {

void Report(const char* severity, const std::string& msg, std::source_location where) {
  Guard("Failed to report", [&] {
    CrashLog::SetKey("Log Severity", severity);
    CrashLog::Report(fmt::format("{} @ {}:{}", msg, where.function_name(), where.line()));
    CrashLog::SetKey("Log Severity", "");
  });
}

thread_local bool copying = false;  // what is logged on the way is not copied again

void Copy(LogLevel level, const std::string& text, const std::string& trace, const char* from) {
  if (std::exchange(copying, true)) return;
  const char* mark = level == LogLevel::Log ? "" : level == LogLevel::Warning ? "[W] " : "[E] ";
  FirebaseLog::CrashlyticsLog(fmt::format("{}{}{}\n{}", mark, from, text, trace));
  copying = false;
}

}  // namespace

void FirebaseLog::Error(const std::string& msg, std::source_location where) {
  LogError("{}", msg);
  Report("Error", msg, where);
}
void FirebaseLog::Warn(const std::string& msg, std::source_location where) {
  LogWarning("{}", msg);
  Report("Warn", msg, where);
}
void FirebaseLog::SetKey(const std::string& key, const std::string& value) {
  Guard("Failed to set key " + key, [&] { CrashLog::SetKey(key, value); });
}
void FirebaseLog::CrashlyticsLog(const std::string& msg) {
  Guard("Failed to log to Firebase", [&] { CrashLog::Line(msg); });
}

void QvDebug::Install() {
  static bool installed = false;
  if (std::exchange(installed, true)) return;
  const auto main = std::this_thread::get_id();
  AddLogHook([](LogLevel level, const std::string& text, const std::string& trace) { Copy(level, text, trace, ""); });
  AddLogHook(
      [main](LogLevel level, const std::string& text, const std::string& trace) {
        if (std::this_thread::get_id() != main) PostToMain([=] { Copy(level, text, trace, "[Threaded] "); });
      },
      true);
}

AndroidANRInfo& AndroidANRInfo::Instance() {
  static AndroidANRInfo info;
  return info;
}
void AndroidANRInfo::Add(std::deque<std::string>& queue, std::string text) {
  if (queue.size() == 5) queue.pop_front();
  queue.push_back(std::move(text));
}
void AndroidANRInfo::NewStateEvent(const std::string& eventName) {
  Add(stateEventQueue, eventName + QvGameManager::GetUtcNow(true).Text("HH:mm:ss"));
}
void AndroidANRInfo::StartAppStartUp() { appStartUpTime = QvGameManager::GetUtcNow(); }
void AndroidANRInfo::EndAppStartUp() { appEndStartUpTime = QvGameManager::GetUtcNow(); }
