#pragma once
#include "services/Analytics.h"

// Reports to the engine's own event service how players rate the game. Not used so far.
struct AnalyticsManager {
  static void ReportRateApp(int stars) { services::Analytics::LogCustom("rate_app", {{"rate_app", stars}}); }
  static void ReportRateType(const std::string& type) {
    services::Analytics::LogCustom("rate_type", {{"rate_type", type}});
  }
};
