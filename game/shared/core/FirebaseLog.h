#pragma once
#include <deque>
#include <source_location>

#include "engine/base/DateTime.h"
#include "game/Game.h"

// The door to crash reports: failures that were survived, facts, and the last lines of the log.
struct FirebaseLog {
  static void Error(const std::string& msg, std::source_location where = std::source_location::current());
  static void Warn(const std::string& msg, std::source_location where = std::source_location::current());
  static void SetKey(const std::string& key, const std::string& value);
  static void CrashlyticsLog(const std::string& msg);
};

// Copies every line of the log into the crash report. A second call of Install() does nothing.
struct QvDebug {
  static void Install();
};

// What happened last in this run, for a report about a program that no longer answers. No report asks for it so far.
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
