#pragma once
#include "game/Game.h"

// Short reports to the maker: alerts for people, and a sample of event names for statistics. Nobody waits for them.
struct QvNetworkUtils {
  static void YeetMessageToAlertsChannel(const std::string& msg);
  static void YeetEventToMonitoringDb(const std::string& eventName);
};
