#pragma once
#include "engine/base/DateTime.h"
#include "game/shared/core/Singleton.h"
#include "services/Reachability.h"

namespace StandardModules::DeviceInfo {

// Checks whether the internet can be reached, and keeps the time by a clock that the player can't change.
class NetworkInfo : public Singleton<NetworkInfo> {
 public:
  // Bits of an error code. StartupChecks.cpp adds 1, 2, 4 and 128 for errors of its own.
  static constexpr int NO_ERR = 0, CANT_REACH_WEB = 8, BAD_PING = 16, NO_TIMEFETCH = 32, NETWORK_UNREACHABLE = 64;
  enum class NetworkType { None, Wifi, Data, Other };
  enum class State { Fail = -1, Pending, Success };

  bool autoStart = false, printDebugLogs = false;
  bool networkedTime = false;    // if false, the device's own clock is used
  std::vector<std::string> ips;  // addresses to ping; the first two stand for IPv4 and IPv6

  void StartRoutine();
  void StopRoutine();
  bool InternetReachable();
  int GetErrorCode() const;  // of the last InternetReachable(); its bits as decimal digits: 64 + 8 gives 1001000
  static NetworkType GetNetworkType();  // never Other: such a connection counts as Wifi
  DateTime GetUtcTime();
  static bool IPv4Success() { return PingSucceeded(0); }
  static bool IPv6Success() { return PingSucceeded(1); }
  int64_t GetPing() const;  // average in milliseconds; −1 if there is none
  State TimeStatus() const { return _timeStatus; }
  static double TimeSinceStartup();  // seconds; restarts at 0 when the time has been fetched for the first time

  NetworkInfo();
  void OnCreate() override;
  void OnUpdate() override;
  void OnPause(bool paused) override;
  void OnFocus(bool focused) override;
  MEMBERS(NetworkInfo, Component, autoStart, printDebugLogs, networkedTime, ips)

 private:
  struct Address {
    std::optional<services::Ping> active;
    double startTime = 0;    // real seconds
    int64_t lastResult = 0;  // milliseconds; −1: failed, 0: none yet
  };
  static bool PingSucceeded(size_t address);  // also true while there is no result
  Routine PingAddresses();
  Routine FetchTime(bool cloudIsThisDevice);
  Routine PreferPublicSources(DateTime deviceTime);
  Routine AskPublicSourcesInTurn();
  bool PingRound();                                         // returns whether an address has answered
  bool TakeTime(const std::string& source, DateTime time);  // returns false if the source had no answer
  void RequestTime();

  std::vector<Address> addresses;
  RoutineHandle pingCo, timeCo;
  bool pinging = false;
  DateTime _ntUtc;                         // the network's time at the last fetch
  DateTime _dtAnchor;                      // the device's clock at the last fetch
  double _realAnchor = 0;                  // the last fetch, in real seconds
  TimeSpan lastDiff;                       // time since the last fetch, by the device's clock
  double _lastDiffAt = 0;                  // when `lastDiff` was measured, in real seconds
  double _secondsSinceFirstTimeFetch = 0;  // up to the last fetch
  double _nextTry = 0;                     // the next check while the internet can't be reached, in real seconds
  bool _shouldRefetchTime = false, _webSucceeded = false, _timeSucceeded = false;
  bool _timeFetched = false;  // in the current round of FetchTime()
  bool _publicTime = false;   // a public time server has answered in this run
  State _timeStatus = State::Pending;
  int _errorCode = NO_ERR;
};

}  // namespace StandardModules::DeviceInfo

using StandardModules::DeviceInfo::NetworkInfo;
