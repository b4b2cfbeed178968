#include "game/shared/core/NetworkInfo.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/WebRequest.h"
#include "engine/play/PlayScript.h"
#include "game/shared/core/QvTime.h"
#include "game/shared/core/RemoteValues.h"
#include "services/Functions.h"
#include "services/Settings.h"

namespace StandardModules::DeviceInfo {

REGISTER(NetworkInfo)

namespace {

using StandardModule::Utils::QvTime;

constexpr float cloudTimeout = 5, retryDelay = 5;  // seconds
constexpr float publicTimeout = 4;       // seconds to wait for public time servers before the device's clock is trusted
constexpr double offlineRetryDelay = 1;  // seconds, while there is no connection
const TimeSpan maxClockGap = TimeSpan::Minutes(5), refetchAfter = TimeSpan::Seconds(180);

// At least one second, whatever the remote value says, because each ping starts a thread.
int PingCooldown() { return std::max(1, Remote().PingCooldown); }

// Whether somebody plays with game servers that run on the same machine. Their time is no better than the device's.
bool CloudIsThisDevice() {
  return Settings::Get<bool>("functions.local") && !App::headless && !App::deterministic && !PlayScript::playing;
}

// Real seconds, including those during which the device was asleep.
double SecondsPassed() {
  const auto read = [](clockid_t clock) {
    timespec time{};
    ::clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  const double slept = std::round(read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC));  // CLOCK_MONOTONIC stops during sleep
  return Time::RealNow() + slept;
}

struct TimeSource {
  const char* name;
  std::function<DateTime()> fetch;
};
std::vector<TimeSource> PublicSources() {
  const auto ntp = Settings::Get<std::vector<std::string>>("time.ntp");
  const auto daytime = Settings::Get<std::vector<std::string>>("time.daytime");
  const std::string web = Settings::Text("time.web");
  return {{"NTP", [ntp] { return QvTime::GetTimeFromNtpServer(ntp); }},
          {"NIST", [daytime] { return QvTime::GetTimeFromNistServer(daytime); }},
          {"HTTP", [web] { return QvTime::GetTimeFromHttp(web); }}};
}

struct Answer {
  const char* name;
  Task<DateTime> time;
};
// Asks all kinds of time servers at once, so that silent servers of one kind don't delay the others.
std::vector<Answer> AskAllPublicSources() {
  std::vector<Answer> answers;
  for (const TimeSource& source : PublicSources()) answers.push_back({source.name, Task<DateTime>::Run(source.fetch)});
  return answers;
}
const Answer* FirstAnswer(const std::vector<Answer>& answers) {
  for (const Answer& answer : answers)
    if (answer.time.Succeeded() && !answer.time.Value().Never()) return &answer;
  return nullptr;
}
bool AllDone(const std::vector<Answer>& answers) {
  return std::ranges::all_of(answers, [](const Answer& answer) { return answer.time.Done(); });
}

}  // namespace

NetworkInfo::NetworkInfo() : ips(Settings::Get<std::vector<std::string>>("reachability.pings")) {}

void NetworkInfo::OnCreate() {
  Singleton::OnCreate();
  if (autoStart) StartRoutine();
}

void NetworkInfo::StartRoutine() {
  if (pinging && pingCo) return;
  pinging = true;
  if (!pingCo) pingCo = Run(PingAddresses());
  if (networkedTime && !timeCo) timeCo = Run(FetchTime(CloudIsThisDevice()));
}
void NetworkInfo::StopRoutine() { pinging = false; }

Routine NetworkInfo::PingAddresses() {
  if (ips.empty()) {
    pinging = false;
    co_return;
  }
  co_await EndOfFrame();
  addresses = std::vector<Address>(ips.size());
  const auto roundOver = [this] {
    return std::any_of(addresses.begin(), addresses.end(),
                       [](const Address& a) { return a.active && a.active->Done(); }) ||
           std::none_of(addresses.begin(), addresses.end(), [](const Address& a) { return a.active.has_value(); });
  };
  while (pinging) {
    if (PingRound())
      co_await RealSeconds(float(PingCooldown()));
    else
      co_await Until([this, roundOver] { return !pinging || roundOver(); }, float(PingCooldown()));
  }
  if (printDebugLogs) Log("[NetworkInfo]Stopping ping routine.");
  for (Address& address : addresses) address.active.reset();
}

bool NetworkInfo::PingRound() {
  const double now = Time::RealNow();
  bool answered = false;
  for (size_t i = 0; i < addresses.size(); ++i) {
    Address& address = addresses[i];
    if (!address.active) {
      address.active.emplace(ips[i]);
      address.startTime = now;
    } else if (address.active->Done()) {
      address.lastResult = address.active->Milliseconds();
      address.active.reset();
      answered = true;
      if (printDebugLogs) Log("[NetworkInfo]Got ping response from {} - {}ms", ips[i], address.lastResult);
    } else if (now - address.startTime > double(PingCooldown())) {
      address.lastResult = -1;
      address.active.reset();
      // The text says 2000 ms, whatever PingCooldown is.
      if (printDebugLogs) Log("[NetworkInfo]Ping to {} timed out (> 2000ms).", ips[i]);
    }
  }
  return answered;
}

bool NetworkInfo::PingSucceeded(size_t address) {
  return !Available() || address >= Instance()->addresses.size() || Instance()->addresses[address].lastResult != -1;
}

int64_t NetworkInfo::GetPing() const {
  int64_t sum = 0, count = 0;
  for (const Address& address : addresses)
    if (address.lastResult > 0) {
      sum += address.lastResult;
      ++count;
    }
  return count ? sum / count : -1;
}

NetworkInfo::NetworkType NetworkInfo::GetNetworkType() {
  switch (Device::Profile().connectivity) {
    case Connectivity::None:
      return NetworkType::None;
    case Connectivity::Data:
      return NetworkType::Data;
    case Connectivity::Wifi:
    case Connectivity::Other:
      return NetworkType::Wifi;
  }
}

bool NetworkInfo::InternetReachable() {
  using enum WebCheck::Status;
  const WebCheck::Status web = WebCheck::Current();
  if (web == NetVerified) _webSucceeded = true;
  if (!networkedTime || !timeCo || _timeStatus == State::Success) _timeSucceeded = true;

  _errorCode = NO_ERR;
  std::string errors;
  const auto require = [&](bool passed, int error, const char* name) {
    if (passed) return;
    _errorCode += error;
    errors += name;
  };
  require(Device::IsOnline(), NETWORK_UNREACHABLE, "NET_UNREACHABLE, ");
  require(_timeSucceeded, NO_TIMEFETCH, "NO_TIME, ");
  require(web == NetVerified || (web == PendingVerification && _webSucceeded), CANT_REACH_WEB, "WEBCONN_FAIL, ");
  if (_errorCode != NO_ERR && printDebugLogs) {
    LogError("[NetworkInfo]Connection Check failed with error code: {}.", errors);
    LogError("[NetworkInfo]IF THIS LOG IS PRINTING BEFORE PINGCHECK STAGE, IT IS FINE.");
  }
  return _errorCode == NO_ERR;
}

int NetworkInfo::GetErrorCode() const { return std::atoi(fmt::format("{:b}", _errorCode).c_str()); }

// Asks the game's own server first, then public time servers, until one answers. Then waits until a new time is needed.
// If the game's server runs on this device, public time servers take precedence.
Routine NetworkInfo::FetchTime(bool cloudIsThisDevice) {
  for (;;) {
    if (Remote().NetInfoDisableWebcheck) {
      networkedTime = false;
      co_return;
    }
    _timeFetched = false;
    const auto request = WebRequest::Get(Functions::Address() + "api/nowtime");
    request->timeout = cloudTimeout;
    request->Send();
    co_await request;
    const auto millis = request->Result() == WebResult::Success ? ParseInteger(request->Body()) : std::nullopt;
    const DateTime cloudTime = millis ? QvTime::GetTimeFromUtcMillis(*millis) : DateTime();
    if (cloudIsThisDevice)
      co_await PreferPublicSources(cloudTime);
    else if (!TakeTime("cloud", cloudTime))
      co_await AskPublicSourcesInTurn();
    const bool wasOffline = !Device::IsOnline();
    if (_timeFetched)  // the remote value may only arrive now
      co_await Until([this] { return _shouldRefetchTime || Remote().NetInfoDisableWebcheck; });
    else  // retries after this delay, or as soon as the connection is back
      co_await Until([wasOffline] { return wasOffline && Device::IsOnline(); }, retryDelay);
  }
}

// Uses the first answer of a public time server. If that takes long, this device's time counts in the meantime, unless
// a public server has already answered in this run.
Routine NetworkInfo::PreferPublicSources(DateTime deviceTime) {
  const std::vector<Answer> answers = AskAllPublicSources();
  const auto answered = [answers] { return FirstAnswer(answers) || AllDone(answers); };
  co_await Until(answered, publicTimeout);
  if (!_publicTime && !FirstAnswer(answers)) TakeTime("this device", deviceTime);
  co_await Until(answered);
  if (const Answer* first = FirstAnswer(answers)) _publicTime = TakeTime(first->name, first->time.Value());
}

// Asks one kind of public time server after the other, until one answers.
Routine NetworkInfo::AskPublicSourcesInTurn() {
  for (const TimeSource& source : PublicSources()) {
    const Task<DateTime> task = Task<DateTime>::Run(source.fetch);
    co_await Until([task] { return task.Done(); });
    co_await EndOfFrame();
    if (task.Succeeded() && TakeTime(source.name, task.Value())) co_return;
    if (printDebugLogs && !task.Succeeded())
      LogError("[NetworkInfo]{} task encountered some error. Proceeding to next task. Full stack trace follows: {}",
               source.name, task.Error());
  }
}

bool NetworkInfo::TakeTime(const std::string& source, DateTime time) {
  if (time.Never()) return false;
  if (!_ntUtc.Never()) _secondsSinceFirstTimeFetch += (time - _ntUtc).TotalSeconds();
  _ntUtc = time;
  _dtAnchor = DateTime::UtcNow();
  _realAnchor = _lastDiffAt = SecondsPassed();
  lastDiff = {};
  _shouldRefetchTime = false;
  _timeFetched = true;
  _timeStatus = State::Success;
  Log("[NetworkInfo]Got new time from {}: {}", source, _ntUtc.Text());
  return true;
}

// If the device's clock doesn't match the time that has really passed, somebody has changed it. Until the next fetch,
// the game's time continues from its last valid value.
DateTime NetworkInfo::GetUtcTime() {
  if (!networkedTime || _ntUtc.Never()) return DateTime::UtcNow();
  const double now = SecondsPassed();
  const DateTime continued = _ntUtc + lastDiff + TimeSpan::Seconds(now - _lastDiffAt);
  if (_timeStatus == State::Pending) return continued;
  const TimeSpan elapsed = DateTime::UtcNow() - _dtAnchor;
  if (std::abs(elapsed.TotalSeconds() - (now - _realAnchor)) > maxClockGap.TotalSeconds()) {
    LogError(
        "[NetworkInfo]Detected unusual variance in system time. Setting TimeUpdateStatus to pending and "
        "re-fetching.");
    _timeStatus = State::Pending;
    _shouldRefetchTime = true;
    return continued;
  }
  lastDiff = elapsed;
  _lastDiffAt = now;
  return _ntUtc + lastDiff;
}

double NetworkInfo::TimeSinceStartup() {
  if (!Available() || !Instance()->networkedTime || Instance()->_ntUtc.Never()) return Time::RealNow();
  return Instance()->_secondsSinceFirstTimeFetch + (DateTime::UtcNow() - Instance()->_dtAnchor).TotalSeconds();
}

void NetworkInfo::OnUpdate() {
  if (!networkedTime) return;
  // If the device's clock is before the last fetch, it was set back, and the trusted time with it.
  if (_timeStatus == State::Success && DateTime::UtcNow() < _dtAnchor) _shouldRefetchTime = true;
  if (!InternetReachable()) {
    if (Time::RealNow() < _nextTry) return;
    _nextTry = Time::RealNow() + offlineRetryDelay;
    RequestTime();
    const WebCheck::Status web = WebCheck::Current();
    if (web != WebCheck::Status::PendingVerification && web != WebCheck::Status::NetVerified) WebCheck::Verify();
  } else if (DateTime::UtcNow() - _dtAnchor >= refetchAfter) {
    _shouldRefetchTime = true;
  }
}
void NetworkInfo::OnPause(bool paused) {
  if (!paused) RequestTime();
}
void NetworkInfo::OnFocus(bool focused) {
  if (focused) RequestTime();
}

// Only during start-up, because the time isn't trusted while its status is Pending.
void NetworkInfo::RequestTime() {
  const bool startingUp = Scene::Active() && Scene::Active()->name == "_preload";
  if (!networkedTime || !startingUp || _timeStatus == State::Pending) return;
  _timeStatus = State::Pending;
  _shouldRefetchTime = true;
}

}  // namespace StandardModules::DeviceInfo
