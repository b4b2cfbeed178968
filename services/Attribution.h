#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

// Finds out which campaign brought the player to the game, and logs events for it.
class Attribution {
 public:
  struct Origin {
    std::string network, campaign, adGroup;
  };
  struct Start {
    std::string appToken, preinstallFile;
    bool sandbox = true;
    float consentWait = 10;  // seconds
    engine::Action<const std::string& /*message*/, const std::string& /*id*/, const std::string& /*time*/> succeeded;
    engine::Action<const std::string& /*message*/> failed;
    engine::Action<const std::optional<Origin>&> originChanged;
  };
  static void Begin(Start start);
  static engine::Task<bool> Enabled();
  static engine::Task<std::optional<Origin>> FindOrigin();
  static engine::Task<std::string> DeviceId();
  static void Track(std::string_view token, const std::vector<std::pair<std::string, std::string>>& parameters,
                    double revenue = 0, std::string_view currency = {});
  struct AdRevenue {
    std::string source, currency, network, unit, placement;
    double amount = 0;
  };
  static void TrackAdRevenue(const AdRevenue& revenue);

  // Asks the player, with a dialog of the system, for permission to be tracked across apps. Devices without such a
  // dialog count as approved.
  enum class Tracking { NotAsked, Restricted, Denied, Approved };
  static engine::Task<Tracking> AskForTracking();
};

}  // namespace services
