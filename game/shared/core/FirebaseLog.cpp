#include "game/shared/core/FirebaseLog.h"

#include "engine/base/MainThread.h"
#include "game/shared/core/GameClock.h"
#include "services/CrashLog.h"

namespace {

// Removes everything in angle brackets, including nested ones.
std::string WithoutTemplateArguments(std::string_view name) {
  std::string plain;
  int depth = 0;
  for (const char c : name) {
    if (c == '<') ++depth;
    if (!depth) plain += c;
    if (c == '>') --depth;
  }
  return plain;
}

// "void Save::File::Load(int)" becomes " @ Save::File:Load:42".
std::string Frame(std::string_view function, unsigned line) {
  std::string name = WithoutTemplateArguments(function);
  for (const std::string_view unnamed : {"(anonymous namespace)::", "(anonymous class)::"})
    for (size_t at; (at = name.find(unnamed)) != std::string::npos;) name.erase(at, unnamed.size());
  name.erase(std::min(name.find('('), name.size()));
  name.erase(0, name.find_last_of(" *&") + 1);
  const size_t owner = name.rfind("::");
  const bool isFreeFunction = owner == std::string::npos;
  return fmt::format(" @ {}:{}:{}", isFreeFunction ? "??" : name.substr(0, owner),
                     name.substr(isFreeFunction ? 0 : owner + 2), line);
}

// Appends the caller with its line, then the functions that called it, whose lines are unknown.
std::string AppendStacktrace(const std::string& msg, std::source_location where, const std::string& stack) {
  std::string text = msg + Frame(where.function_name(), where.line());
  std::istringstream functions(stack);
  bool atTop = true;  // no function outside FirebaseLog so far
  for (std::string function; std::getline(functions, function);) {
    if (atTop && function.starts_with("FirebaseLog::")) continue;
    const std::string frame = Frame(function, 0);
    const bool isCaller = atTop && frame == Frame(where.function_name(), 0);  // already in the text, with its line
    if (!isCaller) text += frame;
    atTop = false;
  }
  return text;
}

void Report(const char* severity, const std::string& msg, std::source_location where) {
  const std::string stack = CallStack();
  Guard(severity == std::string_view("Warn") ? "Failed to log warning to Firebase" : "Failed to log error to Firebase",
        [&] {
          CrashLog::SetKey("Log Severity", severity);
          CrashLog::Report(AppendStacktrace(msg, where, stack));
          CrashLog::SetKey("Log Severity", "");
        });
}

bool copying = false;  // log lines of Copy() itself are not copied

void Copy(LogLevel level, const std::string& text, const std::string& trace, const char* from) {
  if (copying) return;
  copying = true;
  const char* prefix = level == LogLevel::Warning ? "[W] " : "[E] ";
  if (level == LogLevel::Log) prefix = "";
  FirebaseLog::CrashlyticsLog(fmt::format("{}{}{}\n{}", prefix, from, text, trace));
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
  Guard(fmt::format("Failed to set key {} to {} in Firebase", key, value), [&] { CrashLog::SetKey(key, value); });
}
void FirebaseLog::CrashlyticsLog(const std::string& msg) {
  Guard("Failed to log to Firebase", [&] { CrashLog::Line(msg); });
}

void QvDebug::Install() {
  static bool installed = false;
  if (std::exchange(installed, true)) return;
  const auto copyLine = [](LogLevel level, const std::string& text, const std::string& trace) {
    if (OnMainThread()) return Copy(level, text, trace, "");
    PostToMain([=] { Copy(level, text, trace, "[Threaded] "); });
  };
  constexpr bool anyThread = true;
  AddLogHook(copyLine, anyThread);
}

AndroidANRInfo& AndroidANRInfo::Instance() {
  static AndroidANRInfo info;
  return info;
}
void AndroidANRInfo::Add(std::deque<std::string>& queue, std::string text) {
  constexpr size_t maxEvents = 5;
  if (queue.size() == maxEvents) queue.pop_front();
  queue.push_back(std::move(text));
}
void AndroidANRInfo::NewStateEvent(const std::string& eventName) {
  Add(stateEventQueue, eventName + GameClock::UtcNow().Text("HH:mm:ss"));
}
void AndroidANRInfo::StartAppStartUp() { appStartUpTime = GameClock::UtcNow(); }
void AndroidANRInfo::EndAppStartUp() { appEndStartUpTime = GameClock::UtcNow(); }
