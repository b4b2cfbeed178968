#pragma once
#include <string>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

enum class AdKind { Banner, Interstitial, Rewarded };
struct AdRevenue {
  AdKind kind = AdKind::Banner;
  std::string unit, network, placement, currency = "USD";
  double amount = 0;
};

// Advertisements between and beside the game. The local version shows a plain panel that says so.
class Ads {
 public:
  static engine::Task<bool> Start();
  static void Load(AdKind kind, const std::string& unit);
  static bool Ready(AdKind kind, const std::string& unit);
  static void Show(AdKind kind, const std::string& unit);
  static void Hide(AdKind kind, const std::string& unit);  // banners

  static engine::Event<AdKind, const std::string& /*unit*/> loaded, shown, clicked, closed, rewarded;
  static engine::Event<AdKind, const std::string& /*unit*/, const std::string& /*error*/> loadFailed, showFailed;
  static engine::Event<const AdRevenue&> earned;
};

}  // namespace services
