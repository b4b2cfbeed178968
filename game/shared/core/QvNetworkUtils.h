#pragma once
#include "game/Game.h"

// Sends reports to the developers, without waiting: alerts for people, and a sample of event names for statistics.
struct QvNetworkUtils {
  static void YeetMessageToAlertsChannel(const std::string& msg);
  static void YeetEventToMonitoringDb(const std::string& eventName);
};
