#include "services/CrashLog.h"

#include <map>

#include "engine/base/Json.h"
#include "services/LineFile.h"

namespace services {
namespace {

std::mutex lock;
std::map<std::string, std::string, std::less<>> facts;

LineFile& LogFile() {
  static LineFile file("crash.log");
  return file;
}

}  // namespace

void CrashLog::SetKey(std::string_view key, std::string_view value) {
  std::lock_guard guard(lock);
  facts[std::string(key)] = value;
}
void CrashLog::Line(std::string_view text) { LogFile().Add(text); }
void CrashLog::Report(std::string_view text) {
  std::lock_guard guard(lock);
  const std::string known = engine::JsonText(engine::Json(facts));
  LogFile().Add("REPORT " + std::string(text) + " " + known);
}

}  // namespace services
