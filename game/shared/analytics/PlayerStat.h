#pragma once
#include <deque>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModule {

// The values that can be reported with an event. Callers set those that matter and leave out the rest.
struct EventValues {
  std::string counter, type, type_2, game_mode, game_mode_2, end_state, boss_info;
  int currentLevel = 0;
  float price = 0;
  int moves = 0, score = 0, currentBalance = 0, grantBalance = 0;
  std::string ad_type;  // the frame rate, if left out
  std::string ad_error, ad_unit_id, ad_action, ad_ready, kingdom;
};

// An event for the analytics service, and for the attribution service, which finds out through which ad a player came:
//   PlayerStat::Report("Rating", {.counter = "rate_me", .type = "rated", .score = 5});
// Until the services are ready, events are held back in order. Never rename an event: the services, the setting
// "attribution.tokens", the remote list of excluded events and listeners in the game use its name.
class PlayerStat : public EventValues {
 public:
  // The `end_state` of a lost level. Any level whose report doesn't contain this word counts as won.
  static constexpr const char* lost = "fail";

  // `rconfig3` lists the player's variants of all experiments.
  std::string language, app_version, levels_version, rconfig3, currency, eventName;
  bool sentBefore = false;  // it was held back, and listeners are called again
  // Called once the analytics service has the event. Never called if the program ends before that, or if the remote
  // values are unknown, because the service gets no events then.
  std::function<void()> onDelivered;

  // By default, fills in the language, version, variants and frame rate.
  explicit PlayerStat(bool useDefaultValues = true) : PlayerStat({}, useDefaultValues) {}
  explicit PlayerStat(EventValues values, bool useDefaultValues = true);
  virtual ~PlayerStat() = default;

  static void Report(const std::string& name, EventValues values) { PlayerStat(std::move(values)).SendEvent(name); }
  void SendEvent(const std::string& name) { Send(name, false); }
  void SendAdEvent(const std::string& name) { Send(name, false); }       // the same
  void SendFirebaseEvent(const std::string& name) { Send(name, true); }  // only to the analytics service
  // Adds a value that only the attribution service gets.
  void AddParameter(const std::string& key, const std::string& value) { additionalParameters[key] = value; }

  static bool ShouldSendToAdjust(const std::string& eventName);
  static inline Event<const std::string&> OnEventSent;  // raised twice for an event that was held back
  static inline Event<PlayerStat&> OnSendPlayerStat;    // with the copy that will be sent

 protected:
  // Sending copies the event. Derived classes have to override this to keep their other overrides.
  virtual std::shared_ptr<PlayerStat> Clone() const { return std::make_shared<PlayerStat>(*this); }
  virtual void SendAppsflyerEvent(const std::string& eventName);  // for games with a second attribution service
  virtual Json getFBParams(const std::string& deviceId) const;
  virtual Json getDictionary() const;

 private:
  struct HeldEvent {
    std::shared_ptr<PlayerStat> stat;
    bool firebaseOnly;
  };
  void Send(const std::string& name, bool firebaseOnly);
  static void HoldOrDeliver(const HeldEvent& event);
  static void Deliver(const HeldEvent& event);
  void SendToAnalytics() const;
  void SendEventToAdjust() const;
  void SendToMonitoring() const;

  OrderedMap<std::string, std::string> additionalParameters;
  static inline std::deque<HeldEvent> held;
  static inline bool _queueFlushed = false;
};

}  // namespace StandardModule
