#pragma once
#include <deque>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModule {

// What a caller may report about an event. It sets the fields that matter and leaves out the rest.
struct EventValues {
  std::string counter, type, type_2, game_mode, game_mode_2, end_state, boss_info;
  int currentLevel = 0;
  float price = 0;
  int moves = 0, score = 0, currentBalance = 0, grantBalance = 0;
  std::string ad_type;  // left out: the frame rate
  std::string ad_error, ad_unit_id, ad_action, ad_ready, kingdom;
};

// One event of the game for statistics, sent under a name to the analytics and attribution services:
//   PlayerStat::Report("Rating", {.counter = "rate_me", .type = "rated", .score = 5});
// What is sent before they are ready waits and goes out in order. A name has to stay: the services know it, the setting
// "attribution.tokens", the remote list of excluded events, and listeners in the game.
class PlayerStat : public EventValues {
 public:
  std::string language, app_version, levels_version, rconfig3, currency, eventName;
  bool sentBefore = false;            // it had to wait, and listeners hear of it a second time
  std::function<void()> onDelivered;  // the analytics service has it; the program may end before that

  explicit PlayerStat(bool useDefaultValues = true) : PlayerStat({}, useDefaultValues) {}
  explicit PlayerStat(EventValues values, bool useDefaultValues = true);
  virtual ~PlayerStat() = default;

  static void Report(const std::string& name, EventValues values) { PlayerStat(std::move(values)).SendEvent(name); }
  void SendEvent(const std::string& name) { Send(name, false); }
  void SendAdEvent(const std::string& name) { Send(name, false); }
  void SendFirebaseEvent(const std::string& name) { Send(name, true); }  // to the analytics service alone
  // Only the attribution service gets it.
  void AddParameter(const std::string& key, const std::string& value) { additionalParameters[key] = value; }

  static bool ShouldSendToAdjust(const std::string& eventName);
  static inline Event<const std::string&> OnEventSent;  // twice for an event that had to wait
  static inline Event<PlayerStat&> OnSendPlayerStat;    // with the copy that goes out

 protected:
  // What waits and goes out is a copy: a derived class without its own Clone() would lose what it overrides.
  virtual std::shared_ptr<PlayerStat> Clone() const { return std::make_shared<PlayerStat>(*this); }
  virtual void SendAppsflyerEvent(const std::string& eventName);  // for games that have a second attribution service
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
