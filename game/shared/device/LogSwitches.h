#pragma once

// Classes that write much more into the log while a tester wants it. In a player's build nobody ever switches one on.
struct LogSwitches {
  bool ShowExperimentDebug = false, ShowCratesFTUEDebugLogs = false, ShowCarShopControllerDebugLogs = false,
       ShowCarInfoPanelDebugLogs = false;
};
inline LogSwitches logSwitches;
