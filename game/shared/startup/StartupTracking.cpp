#include "game/shared/startup/StartupTracking.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/analytics/CMPDataAccess.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/QvTime.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdsTracking.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Consent.h"

REGISTER(StartupTracking)

namespace {

using Stat = StandardModule::PlayerStat;

constexpr const char *PREF_LAST_STARTUP = "startup:lastStartupDate",
                     *PREF_LAST_STARTUP_TIMES = "startup:lastSevenFirstStartupHours",
                     *PREF_DEFERRED_QUIT = "startup:deferredQuitEvent";
constexpr int STARTUPS_TO_TRACK = 7, noHour = -1;
// The stages are split between two fields of an event. This is the first stage in the second field.
constexpr size_t firstLateStage = 10;

std::vector<int> StartupHours() {
  std::vector<int> hours = QvPrefs::GetIntArr(PREF_LAST_STARTUP_TIMES);
  hours.resize(STARTUPS_TO_TRACK, noHour);
  return hours;
}

std::string SecondsText(std::span<const float> stages) { return fmt::format("{:.2f}", fmt::join(stages, "_")); }

// The number of ad networks that the player allows, and whether the player was asked.
std::string ConsentFacts() {
  using StandardModules::Analytics::CMPDataAccess;
  return Format("{0}_{1}", CMPDataAccess::GetNumberOfConsentedNetworks(), CMPDataAccess::GetUserWasUMPed());
}

std::string DeviceFacts(bool coldStart) {
  const DeviceProfile& device = Device::Profile();
  return fmt::format("{}_launch_{}_{}", coldStart ? "cold" : "hot", device.model, device.memoryMiB);
}

// How often the program has hung, in this version and in the last run. Resets the latter.
std::string TakeHangs() {
  const int last = QvPrefs::GetInt("ANRLastSession");
  QvPrefs::SetInt("ANRLastSession", 0);
  return fmt::format("_{}_{}", DeviceInfo::DetectedANRs(), last);
}

}  // namespace

void StartupTracking::BeginStartup() {
  _elapsedTime.Begin(App::Focused());
  _coldStart = DeviceInfo::IsColdStart();
  RecordDailyStart();
}

void StartupTracking::RecordDailyStart() {
  const DateTime now = GameClock::UtcNow();
  if (!QvTime::CanDailyReset(QvPrefs::GetDate(PREF_LAST_STARTUP, DateTime::FromUnixSeconds(0)), now)) return;
  IsFirstDailyStartup = true;
  QvPrefs::SetDate(PREF_LAST_STARTUP, now);
  std::vector<int> hours = StartupHours();
  auto slot = std::find(hours.begin(), hours.end(), noHour);
  if (slot == hours.end()) slot = std::rotate(hours.begin(), hours.begin() + 1, hours.end());  // reuse the oldest
  *slot = now.Hour();
  QvPrefs::SetIntArr(PREF_LAST_STARTUP_TIMES, hours);
}

// Returns the most frequent hour, or the earliest of several. If all are equally frequent, returns their mean.
int StartupTracking::GetAverageStartupHour() {
  constexpr int noon = 12;
  std::map<int, int> counts;
  int sum = 0, recorded = 0;
  for (const int hour : StartupHours())
    if (hour != noHour) {
      ++counts[hour];
      sum += hour;
      ++recorded;
    }
  if (!recorded) return noon;
  const auto isRarer = [](const auto& a, const auto& b) { return a.second < b.second; };
  const auto least = std::min_element(counts.begin(), counts.end(), isRarer);
  const auto most = std::max_element(counts.begin(), counts.end(), isRarer);
  return least->second == most->second ? sum / recorded : most->first;
}

void StartupTracking::FirebaseComplete(bool success) {
  Log("Startup tracking - Firebase complete : {}", success ? "True" : "False");
  _firebaseEndSeconds = _elapsedTime.Seconds();
  _firebaseSuccess = success;
  _fbComplete = true;
  if (success) SendQuitReport(QvPrefs::GetString(PREF_DEFERRED_QUIT), /*fromEarlierRun*/ true);
}

void StartupTracking::AttributionPartnerStartupComplete() {
  Log("Startup tracking - attribution complete");
  _attributionEndSeconds = _elapsedTime.Seconds();
  _kcComplete = true;
}

void StartupTracking::UMPConsentComplete(bool complete) {
  Log("Startup tracking - UMPConsent complete : {}", complete ? "True" : "False");
  _umpComplete = true;
}

void StartupTracking::EndStartup(bool offlineMode) {
  Log("Startup tracking - Scene load complete");
  _offlineStartup = offlineMode;
  _sceneLoaded = true;
}

void StartupTracking::OnUpdate() {
  if (_eventSent || !_fbComplete || !_kcComplete || !_sceneLoaded || !_umpComplete) return;
  _eventSent = true;
  SendLaunchEvent();
}

void StartupTracking::SetDeviceExclusionReason(const std::string& reason) {
  Log("Startup tracking - Set DeviceExclusion Reason");
  deviceExclusionReasonStr += reason + "_";
}

// All events have the same fields, so most of them don't hold what their names say.
void StartupTracking::SendLaunchEvent() {
  NetworkInfo& network = *NetworkInfo::Instance();
  const double fetched = _firebaseSuccess ? _firebaseEndSeconds - _firebaseStartSeconds : -1;
  // Nothing stores "notifEnabled" so far, so the event always reports notifications as disabled.
  const std::string player =
      Format("{0}_NOT_DETERMINED_1_{1}_{2}_{3}_{4}", QvPrefs::GetString("notifEnabled", "false"), ConsentFacts(),
             ThisRun().IsOrganicUser(), ThisRun().IsIncentUser(), attributedNetworkName);
  Stat({.counter = DeviceFacts(_coldStart),
        .type = NumberText(_elapsedTime.Seconds(), "F2"),
        .type_2 = Format("IPv6:{0},IPv4:{1}_{2}", NetworkInfo::IPv6Success(), NetworkInfo::IPv4Success(), TakeHangs()),
        .game_mode = Format("{0}_{1}", fetched, int(_firebaseSuccess)),
        .game_mode_2 = network.GetUtcTime().Text(),
        .boss_info = player,
        .currentLevel = _offlineStartup,
        .price = float(_attributionEndSeconds - _attributionStartSeconds),
        .moves = int(NetworkInfo::GetNetworkType()),
        .score = _backgroundCount,
        .grantBalance = network.GetErrorCode(),
        .kingdom = AssetManager::BundleVersion()})
      .SendFirebaseEvent("login");
  AdsTracking::Instance()->SendAdInfo();
  Log("Sent launch login event");
}

void StartupTracking::SendTooLongStartupEvent(std::span<const float> elapsedPerStage) {
  Stat({.type = SecondsText(elapsedPerStage.first(firstLateStage)),
        .type_2 = SecondsText(elapsedPerStage.subspan(firstLateStage))},
       /*useDefaultValues*/ false)
      .SendEvent("delayed_startup");
}

void StartupTracking::OnFocus(bool focused) {
  if (!focused && _elapsedTime.HasFocus() && _elapsedTime.HasStarted() && !_eventSent) ++_backgroundCount;
  _elapsedTime.SetFocus(focused);
}

void StartupTracking::OnPause(bool paused) {
  _elapsedTime.SetPaused(paused);
  if (paused) return StoreQuitReport(QuitReport());
  if (QvPrefs::GetString(PREF_DEFERRED_QUIT).empty()) return;
  QvPrefs::SetString(PREF_DEFERRED_QUIT, "");
  Log("Startup quit data cleared — user resumed");
}

// The player may not come back, so the report is sent immediately if possible. If the program ends before it is
// delivered, the next run sends it again.
void StartupTracking::OnQuit() {
  const std::string report = QuitReport();
  if (report.empty()) return;
  StoreQuitReport(report);
  if (ThisRun().servicesReady) SendQuitReport(report, /*fromEarlierRun*/ false);
}

// Returns an empty text once the start is over. SendQuitReport() reads the parts in this order, even if an earlier
// version has stored them. So add new parts at the end, and never use "|" in them.
std::string StartupTracking::QuitReport() const {
  if (!_elapsedTime.HasStarted() || _eventSent || !RunningGame()) return "";
  const std::span<const float> stages = ThisRun().timeElapsed;
  const std::string milestones =
      fmt::format("fb:{:d}_kc:{:d}_scene:{:d}_ump:{:d}", _fbComplete, _kcComplete, _sceneLoaded, _umpComplete);
  const std::string consent = fmt::format("{}_NOT_DETERMINED_{}", NameOf(Consent::CurrentStatus()), ConsentFacts());
  return fmt::format("{}|{}|{}|{:.2f}|{}|{}|{}", SecondsText(stages.first(firstLateStage)),
                     SecondsText(stages.subspan(firstLateStage)), NameOf(ThisRun().stage), _elapsedTime.Seconds(),
                     milestones, consent, DeviceFacts(_coldStart));
}

void StartupTracking::StoreQuitReport(const std::string& report) {
  if (report.empty()) return;
  QvPrefs::SetString(PREF_DEFERRED_QUIT, report);
  Preferences::Flush();
  Log("Startup quit event deferred, stage: {}", NameOf(ThisRun().stage));
}

void StartupTracking::SendQuitReport(const std::string& text, bool fromEarlierRun) const {
  std::istringstream report(text);
  Stat stat(/*useDefaultValues*/ false);
  std::string stage, total;
  for (std::string* part : {&stat.type, &stat.type_2, &stage, &total, &stat.boss_info, &stat.end_state, &stat.counter})
    if (!std::getline(report, *part, '|')) return;
  const double seconds = ParseNumber(total).value_or(-1);
  stat.game_mode = fmt::format("{}_{:.2f}", NameOf(Parse<LoadingStage>(stage).value_or(LoadingStage{})), seconds);
  stat.currentLevel = fromEarlierRun;
  stat.moves = int(NetworkInfo::GetNetworkType());
  stat.price = float(seconds);
  stat.score = _backgroundCount;
  stat.onDelivered = [text] {
    if (QvPrefs::GetString(PREF_DEFERRED_QUIT) == text) QvPrefs::SetString(PREF_DEFERRED_QUIT, "");
  };
  stat.SendFirebaseEvent("startup_quit");
  Log("Sent startup quit event of {} session", fromEarlierRun ? "the previous" : "this");
}
