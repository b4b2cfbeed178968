#pragma once
#include <string>

#include "services/Answers.h"

namespace services {

// Logs events for statistics on how the game is played. The local version writes them as JSON lines to analytics.log in
// the data folder.
class Analytics {
 public:
  static void Log(std::string_view event, const engine::Json& parameters = engine::Json::object());
  static void LogCustom(std::string_view event, const engine::Json& parameters);  // the engine's own event service
  static void LogAttribution(std::string_view event, const engine::Json& parameters);
  static void SetConsent(bool analyticsStorage, bool adStorage);  // without `analyticsStorage`, nothing is written
  static engine::Task<std::string> InstanceId();
};

}  // namespace services
