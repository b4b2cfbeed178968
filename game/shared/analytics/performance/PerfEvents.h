#pragma once
#include "game/shared/analytics/performance/PerfSession.h"

// Reports performance to the analytics service. Most fields of these events hold several values, such as "60_59.8_-1".
class PerfEvents {
 public:
  // The reason for closing a window whose time is up. Any other means that the player has left the game.
  static constexpr const char* onTimer = "timer";

  static void SendSessionStart(const PerfSession& session, const PerfConfig& config);
  static void SendWindow(const PerfSession& session, const std::string& reason, double now);
  static void SendSpike(const PerfSession& session, const PerfSpike& spike, double now);

  template <class... A>
  static std::string Pack(const A&... values) {
    std::string packed;
    (packed.append("_").append(Format(values)), ...);
    return Clip(packed.substr(1));
  }
  static std::string Clip(std::string text);  // to 100 characters
  static std::string Number(double value);    // with at most one decimal; −1 for NaN and infinity

 private:
  template <class T>
  static std::string Format(const T& value) {
    if constexpr (std::is_enum_v<T>)
      return std::string(NameOf(value));
    else if constexpr (std::is_integral_v<T>)
      return std::to_string(value);
    else if constexpr (std::is_floating_point_v<T>)
      return Number(double(value));
    else
      return std::string(value);
  }
};
