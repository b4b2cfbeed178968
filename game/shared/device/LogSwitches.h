#pragma once

// Turn on detailed logging for single classes. Only testers can do that, so in players' builds these are always off.
struct LogSwitches {
  bool ShowExperimentDebug = false, ShowCratesFTUEDebugLogs = false, ShowCarShopControllerDebugLogs = false,
       ShowCarInfoPanelDebugLogs = false;
};
inline LogSwitches logSwitches;
