/*
 * Sends game events, with their values, to the analytics, attribution, custom log and monitoring
 * services. Send copies the event and tells the listeners; HoldOrDeliver then either keeps it or
 * passes it to Deliver. The first delivery sets _queueFlushed and sends the held events ahead of
 * its own, and from then on HoldOrDeliver delivers at once. The column table decides which service
 * gets which value and under which name, so the payload builders share one loop. Deliver also
 * decides, from firebaseOnly and the exclusion list, which services hear of the event.
 */
#include "game/shared/analytics/PlayerStat.h"

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "game/shared/analytics/EventNames.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/core/QvNetworkUtils.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "services/Analytics.h"
#include "services/Attribution.h"

namespace StandardModule {
namespace {

// Always 0 so far, because neither game sets it.
int HighestLevel(const PlayerStat&) { return QvPrefs::GetInt("HS"); }

// Which services get a value, and under which name. ToCustomLog: Analytics::LogCustom().
enum Service { ToAnalytics = 1, ToAttribution = 2, ToCustomLog = 4, ToAll = ToAnalytics | ToAttribution | ToCustomLog };
// A value is a member of PlayerStat or a function that computes it from one. The services field is
// a set of bits: ToAnalytics | ToAttribution is 3, which has no bit in common with ToCustomLog, 4,
// so LogCustom() doesn't get such a value.
struct Column {
  const char* name;
  std::variant<std::string PlayerStat::*, int PlayerStat::*, float PlayerStat::*, int (*)(const PlayerStat&)> value;
  int services = ToAll;
};
// The current level has two rows because its name differs by service: currentlevel for analytics
// and attribution, currentLevel for the custom log.
constexpr Column columns[] = {{"counter", &PlayerStat::counter},
                              {"type", &PlayerStat::type},
                              {"type_2", &PlayerStat::type_2},
                              {"game_mode", &PlayerStat::game_mode},
                              {"game_mode_2", &PlayerStat::game_mode_2},
                              {"end_state", &PlayerStat::end_state},
                              {"boss_info", &PlayerStat::boss_info},
                              {"currentlevel", &PlayerStat::currentLevel, ToAnalytics | ToAttribution},
                              {"currentLevel", &PlayerStat::currentLevel, ToCustomLog},
                              {"price", &PlayerStat::price},
                              {"moves", &PlayerStat::moves, ToAnalytics | ToAttribution},
                              {"score", &PlayerStat::score},
                              {"currentBalance", &PlayerStat::currentBalance, ToAnalytics | ToAttribution},
                              {"grantBalance", &PlayerStat::grantBalance},
                              {"ad_type", &PlayerStat::ad_type},
                              {"ad_error", &PlayerStat::ad_error},
                              {"ad_unit_id", &PlayerStat::ad_unit_id},
                              {"ad_action", &PlayerStat::ad_action},
                              {"ad_ready", &PlayerStat::ad_ready},
                              {"language", &PlayerStat::language},
                              {"app_version", &PlayerStat::app_version},
                              {"levels_version", &PlayerStat::levels_version, ToAttribution | ToCustomLog},
                              {"kingdom", &PlayerStat::kingdom, ToAnalytics | ToAttribution},
                              {"rconfig3", &PlayerStat::rconfig3, ToAnalytics | ToAttribution},
                              {"highestLevel", &HighestLevel, ToAnalytics | ToAttribution},
                              {"currency", &PlayerStat::currency, ToAttribution}};
// Fails when EventValues gets another field, which needs a row.
static_assert(sizeof(EventValues) == 13 * sizeof(std::string) + 6 * sizeof(int), "without a row it is never sent");

template <class F>
void EachValue(const PlayerStat& stat, Service service, F&& use) {
  for (const Column& column : columns)
    if (column.services & service)
      std::visit([&](auto value) { use(column.name, std::invoke(value, stat)); }, column.value);
}

std::string Variants() { return RunningGame() ? Rconfig() : ""; }

// A parsing error is caught and logged here, so a malformed remote setting doesn't stop the
// delivery that asks for the list.
std::vector<std::string> GetExcludedAdjustEvents(const std::string& json) {
  std::vector<std::string> names;
  try {
    if (!json.empty()) FromText(json, "excluded events", names);
  } catch (const std::exception& error) {
    LogError("Failed to parse excludedAdjustEventsJson: {}. Using empty exclusion list.", error.what());
  }
  return names;
}

}  // namespace

// Without useDefaultValues the caller's values stay as given. Otherwise an empty ad_type takes the
// frame rate as text, such as 59.94, while a filled one is kept.
PlayerStat::PlayerStat(EventValues values, bool useDefaultValues) : EventValues(std::move(values)) {
  if (!useDefaultValues) return;
  language = Device::Profile().language;
  app_version = Device::version;
  rconfig3 = Variants();
  if (ad_type.empty()) ad_type = fmt::format("{:.2f}", FrameRateController::CurrentFrameRate());
}

// A held event passes through here again when it is released, so OnEventSent listeners hear its
// name twice. rconfig3 is tried again, since it stays empty while no game is running.
void PlayerStat::Send(const std::string& name, bool firebaseOnly) {
  eventName = name;
  if (rconfig3.empty()) rconfig3 = Variants();
  OnEventSent.Raise(name);
  const HeldEvent event{Clone(), firebaseOnly};  // a copy, since the caller may change its own
  OnSendPlayerStat.Raise(*event.stat);
  HoldOrDeliver(event);
}

void PlayerStat::HoldOrDeliver(const HeldEvent& event) {
  const auto hold = [event] {
    Log("holding event : {}", event.stat->eventName);
    held.push_back(event);
  };
  if (_queueFlushed) return Deliver(event);
  if (!ThisRun().servicesReady) return hold();
  Attribution::Enabled().Then([event, hold](const Task<bool>& enabled) {
    const bool canDeliver = _queueFlushed || (enabled.Succeeded() && enabled.Value());  // maybe flushed by now
    // A failed question is treated like a disabled service: the event is kept rather than lost.
    if (!canDeliver) return hold();
    Deliver(event);
  });
}

void PlayerStat::Deliver(const HeldEvent& event) {
  _queueFlushed = true;  // must come first, otherwise the held events would be held again
  // Held events are sent before this one, as if they were new.
  for (const HeldEvent& earlier : std::exchange(held, {})) {
    earlier.stat->sentBefore = true;
    // Send sees _queueFlushed and delivers each one at once, while the emptied list keeps the
    // nested call from looping over them again.
    earlier.stat->Send(earlier.stat->eventName, earlier.firebaseOnly);
  }
  PlayerStat& stat = *event.stat;
  if (stat.rconfig3.empty()) stat.rconfig3 = Variants();
  Log("Sending In Game Event: {}", stat.eventName);
  Json payload;
  EachValue(stat, ToAttribution, [&](const char* name, const auto& value) { payload[name] = value; });
  Log("Event Payload: {}", JsonText(payload));
  if (!stat.eventName.starts_with("perf_")) AndroidANRInfo::Instance().NewPlayerStatEvent(stat.eventName);
  // Changes the delivered copy, so the suffix is added once per delivery. The payload logged above
  // lacks it, but the services below get it.
  stat.ad_unit_id += "_000000";  // intended, even if the id is empty
  stat.SendToAnalytics();
  if (event.firebaseOnly) return;
  if (ShouldSendToAdjust(stat.eventName))
    stat.SendEventToAdjust();
  else
    Log("Not sending event {} to Adjust as it's excluded.", stat.eventName);
  stat.SendAppsflyerEvent(stat.eventName);
  Analytics::LogCustom(stat.eventName, stat.getDictionary());
  stat.SendToMonitoring();
}

void PlayerStat::SendAppsflyerEvent(const std::string&) {
  Log("Told to send an appsflyer event, but we don't have it anymore.");
}

void PlayerStat::SendToAnalytics() const {
  // Without a successfully loaded remote configuration, analytics gets nothing and onDelivered
  // isn't called here.
  if (ThisRun().remoteConfig != RemoteConfigStatus::Success) return;
  // The callback carries its own copy, since the device id may arrive after this event is gone.
  const auto send = [copy = Clone()](const std::string& id) {
    Guard("[PlayerStat]", [&] {
      Analytics::Log(FirebaseEventName::GetFirebaseEventFromAttributionPartnerEvent(copy->eventName),
                     copy->getFBParams(id));
      if (copy->onDelivered) copy->onDelivered();
    });
  };
  static std::string deviceId;  // kept, because the last events of a run can't wait for an answer
  if (!deviceId.empty()) return send(deviceId);
  Attribution::DeviceId().Then([send](const Task<std::string>& id) {
    // After a failure the event goes out with an empty id and the next event asks again.
    if (id.Succeeded()) deviceId = id.Value();
    send(deviceId);
  });
}

// The id is split in two, with an odd character going to the second half: five characters give two
// and three.
Json PlayerStat::getFBParams(const std::string& deviceId) const {
  Json parameters{{"adjust_local_device_id_1", deviceId.substr(0, deviceId.size() / 2)},
                  {"adjust_local_device_id_2", deviceId.substr(deviceId.size() / 2)}};
  EachValue(*this, ToAnalytics, [&](const char* name, const auto& value) { parameters[name] = value; });
  return parameters;
}

Json PlayerStat::getDictionary() const {
  Json parameters = Json::object();
  EachValue(*this, ToCustomLog, [&](const char* name, const auto& value) {
    // Empty texts are left out here, unlike in getFBParams, while numbers are sent even when they
    // are 0. The requires test keeps empty() from being compiled for numbers.
    if constexpr (requires { value.empty(); })
      if (value.empty()) return;
    parameters[name] = value;
  });
  return parameters;
}

// The remote switch sendExcludedEventsToAdjust overrides the list, and without a running game no
// event is excluded.
bool PlayerStat::ShouldSendToAdjust(const std::string& eventName) {
  if (!RunningGame()) return true;
  const std::vector<std::string> excluded = GetExcludedAdjustEvents(Remote().excludedAdjustEventsJson);
  return Remote().sendExcludedEventsToAdjust || !Contains(excluded, eventName);
}

void PlayerStat::SendEventToAdjust() const {
  std::vector<std::pair<std::string, std::string>> parameters;
  EachValue(*this, ToAttribution,
            [&](const char* name, const auto& value) { parameters.emplace_back(name, FormatValue(value).Text()); });
  parameters.insert(parameters.end(), additionalParameters.begin(), additionalParameters.end());
  Attribution::Track(AdjustEventTokenProvider::Instance().GetEventToken(eventName), parameters);
}

void PlayerStat::SendToMonitoring() const {
  if (!RunningGame()) return;
  // An event without an entry gets probability 1. With an entry of 0.25, a draw of 0.1 is sent and
  // one of 0.6 is only logged.
  const float probability = LookupOr(Remote().EventSendProbability, eventName, 1);
  const float drawn = Random::Value();
  if (Remote().LogEventsToMonitoring && drawn < probability) return QvNetworkUtils::YeetEventToMonitoringDb(eventName);
  Log("Debug: Not logging event {0} to monitoring db because either {1} ({2}) is false or {3} > {4}.GetOrDefault({5}, "
      "1) ({6})",
      eventName, "LogEventsToMonitoring", Remote().LogEventsToMonitoring, drawn, "EventSendProbability", eventName,
      probability);
}

}  // namespace StandardModule
