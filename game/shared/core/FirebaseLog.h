#pragma once
#include <deque>
#include <source_location>

#include "engine/base/DateTime.h"
#include "game/Game.h"

// Adds handled errors, key facts and recent log lines to the crash reports.
struct FirebaseLog {
  static void Error(const std::string& msg, std::source_location where = std::source_location::current());
  static void Warn(const std::string& msg, std::source_location where = std::source_location::current());
  static void SetKey(const std::string& key, const std::string& value);
  static void CrashlyticsLog(const std::string& msg);
};

// Copies every log line into the crash reports. Further calls of Install() do nothing.
struct QvDebug {
  static void Install();
};

// Keeps the latest events of this run, for reports about an app that has stopped responding. Nothing reads them so far.
class AndroidANRInfo {
 public:
  static AndroidANRInfo& Instance();
  void NewPlayerStatEvent(const std::string& eventName) { Add(playerStatEventQueue, eventName); }
  void NewStateEvent(const std::string& eventName);
  void StartAppStartUp();
  void EndAppStartUp();

  std::deque<std::string> playerStatEventQueue, stateEventQueue;  // the last five, oldest first
  DateTime appStartUpTime, appEndStartUpTime;

 private:
  static void Add(std::deque<std::string>& queue, std::string text);
};
