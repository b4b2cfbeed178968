#include "game/analytics/PlayerStat.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "game/analytics/EventNames.h"
#include "game/analytics/FirebaseLog.h"
#include "game/analytics/QvNetworkUtils.h"
#include "game/save/QvPrefs.h"
#include "game/startup/QvGameManager.h"
#include "services/Analytics.h"
#include "services/Attribution.h"

namespace StandardModule {
namespace {

// Which service hears of a field, and under which name.
struct Column {
  const char* name;
  std::string PlayerStat::* text;
  bool analytics = true, engine = true;
};
constexpr Column texts[] = {{"counter", &PlayerStat::counter},
                            {"type", &PlayerStat::type},
                            {"type_2", &PlayerStat::type_2},
                            {"game_mode", &PlayerStat::game_mode},
                            {"game_mode_2", &PlayerStat::game_mode_2},
                            {"end_state", &PlayerStat::end_state, true, false},
                            {"boss_info", &PlayerStat::boss_info},
                            {"ad_type", &PlayerStat::ad_type},
                            {"ad_error", &PlayerStat::ad_error},
                            {"ad_unit_id", &PlayerStat::ad_unit_id},
                            {"ad_action", &PlayerStat::ad_action},
                            {"ad_ready", &PlayerStat::ad_ready},
                            {"language", &PlayerStat::language},
                            {"app_version", &PlayerStat::app_version},
                            {"levels_version", &PlayerStat::levels_version, false},
                            {"kingdom", &PlayerStat::kingdom, true, false},
                            {"rconfig3", &PlayerStat::rconfig3, true, false},
                            {"currency", &PlayerStat::currency, false, false}};

std::string Rconfig() { return QvGameManager::Available() ? ::QvGameManager::Rconfig() : ""; }
int HighestLevel() { return QvPrefs::GetInt("HS"); }

std::vector<std::string> GetExcludedAdjustEvents(const std::string& json) {
  std::vector<std::string> names;
  if (!json.empty())
    Guard("Failed to parse excludedAdjustEventsJson. Using empty exclusion list.",
          [&] { FromText(json, "excluded events", names); });
  return names;
}

}  // namespace

PlayerStat::PlayerStat(bool useDefaultValues) {
  if (!useDefaultValues) return;
  language = Device::Profile().language, app_version = Device::version;
  rconfig3 = Rconfig();
  ad_type = fmt::format("{:.2f}", Time::unscaledDelta > 0 ? 1 / Time::unscaledDelta : 0);
}

void PlayerStat::Send(const std::string& name, bool firebaseOnly) {
  eventName = name;
  if (rconfig3.empty()) rconfig3 = Rconfig();
  OnEventSent.Raise(name);
  const HeldEvent event{Clone(), firebaseOnly};  // the caller may go on with his own
  HoldOrDeliver(event);
  OnSendPlayerStat.Raise(*event.stat);
}

void PlayerStat::HoldOrDeliver(const HeldEvent& event) {
  const auto hold = [event] {
    Log("holding event : {}", event.stat->eventName);
    held.push_back(event);
  };
  if (_queueFlushed) return Deliver(event);
  if (!QvGameManager::Available() || !::QvGameManager::Instance()->FirebaseDependenciesFinished()) return hold();
  Attribution::Enabled().Then([event, hold](const Task<bool>& enabled) {
    _queueFlushed || (enabled.Succeeded() && enabled.Value()) ? Deliver(event) : hold();
  });
}

void PlayerStat::Deliver(const HeldEvent& event) {
  _queueFlushed = true;
  for (const HeldEvent& earlier : std::exchange(held, {})) Deliver(earlier);  // those that waited go first
  PlayerStat& stat = *event.stat;
  Log("Sending In Game Event: {}", stat.eventName);
  if (!stat.eventName.starts_with("perf_")) AndroidANRInfo::Instance().NewPlayerStatEvent(stat.eventName);
  stat.ad_unit_id += "_000000";
  stat.SendToAnalytics();
  if (event.firebaseOnly) return;
  if (ShouldSendToAdjust(stat.eventName))
    stat.SendEventToAdjust();
  else
    Log("Not sending event {} to Adjust as it's excluded.", stat.eventName);
  Analytics::LogCustom(stat.eventName, stat.getDictionary());
  stat.SendToMonitoring();
}

void PlayerStat::SendToAnalytics() const {
  if (!QvGameManager::Available() ||
      ::QvGameManager::Instance()->remoteConfigInitialized() != RemoteConfigStatus::Success)
    return;
  Attribution::DeviceId().Then([copy = Clone()](const Task<std::string>& id) {
    Guard("[PlayerStat]", [&] {
      Analytics::Log(FirebaseEventName::GetFirebaseEventFromAttributionPartnerEvent(copy->eventName),
                     copy->getFBParams(id.Succeeded() ? id.Value() : ""));
    });
  });
}

Json PlayerStat::getFBParams(const std::string& id) const {
  Json parameters{{"adjust_local_device_id_1", id.substr(0, id.size() / 2)},
                  {"adjust_local_device_id_2", id.substr(id.size() / 2)}};
  for (const Column& column : texts)
    if (column.analytics) parameters[column.name] = this->*column.text;
  parameters.update({{"score", score},
                     {"currentlevel", currentLevel},
                     {"highestLevel", HighestLevel()},
                     {"grantBalance", grantBalance},
                     {"price", double(price)},
                     {"currentBalance", currentBalance},
                     {"moves", moves}});
  return parameters;
}

Json PlayerStat::getDictionary() const {
  Json parameters{{"currentLevel", currentLevel}, {"grantBalance", grantBalance}, {"price", price}, {"score", score}};
  for (const Column& column : texts)
    if (column.engine && !(this->*column.text).empty()) parameters[column.name] = this->*column.text;
  return parameters;
}

bool PlayerStat::ShouldSendToAdjust(const std::string& eventName) {
  if (!QvGameManager::Available()) return true;
  const ::QvGameManager& manager = *::QvGameManager::Instance();
  const std::vector<std::string> excluded = GetExcludedAdjustEvents(manager.excludedAdjustEventsJson);
  return manager.sendExcludedEventsToAdjust || std::find(excluded.begin(), excluded.end(), eventName) == excluded.end();
}

void PlayerStat::SendEventToAdjust() const {
  std::vector<std::pair<std::string, std::string>> parameters;
  for (const Column& column : texts) parameters.emplace_back(column.name, this->*column.text);
  const std::pair<const char*, std::string> numbers[] = {{"currentlevel", std::to_string(currentLevel)},
                                                         {"price", NumberText(price)},
                                                         {"moves", std::to_string(moves)},
                                                         {"score", std::to_string(score)},
                                                         {"currentBalance", std::to_string(currentBalance)},
                                                         {"grantBalance", std::to_string(grantBalance)},
                                                         {"highestLevel", std::to_string(HighestLevel())}};
  parameters.insert(parameters.end(), std::begin(numbers), std::end(numbers));
  parameters.insert(parameters.end(), additionalParameters.begin(), additionalParameters.end());
  Attribution::Track(AdjustEventTokenProvider::Instance().GetEventToken(eventName), parameters);
}

void PlayerStat::SendToMonitoring() const {
  if (!QvGameManager::Available()) return;
  const ::QvGameManager& manager = *::QvGameManager::Instance();
  const auto set = manager.EventSendProbability.find(eventName);
  const float probability = set == manager.EventSendProbability.end() ? 1 : set->second, drawn = Random::Value();
  if (manager.LogEventsToMonitoring && drawn <= probability && probability > 0)
    QvNetworkUtils::YeetEventToMonitoringDb(eventName);
}

}  // namespace StandardModule
