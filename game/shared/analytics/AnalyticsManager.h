#pragma once
#include "services/Analytics.h"

// How players rate the game, for the engine's own event service.
struct AnalyticsManager {
  static void ReportRateApp(int stars) { services::Analytics::LogCustom("rate_app", {{"rate_app", stars}}); }
  static void ReportRateType(const std::string& type) {
    services::Analytics::LogCustom("rate_type", {{"rate_type", type}});
  }
};
