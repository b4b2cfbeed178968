#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

enum class AdKind { Banner, Interstitial, Rewarded };
enum class BannerPlace { Top, Bottom, Centre };

// What the ad network reports about an advertisement.
struct AdFacts {
  std::string unit, network, creative, demandSide, placement;
  std::string format;  // "BANNER", "INTER" or "REWARDED"
  double revenue = 0;  // US dollars per impression
};
struct AdFailure {
  int code = 0;
  std::string message;
};

// Shows banners, interstitials and rewarded ads. Each is loaded for a unit, which belongs to our account with the ad
// network, and can be shown once. The local version shows an ad of its own with pictures of the game, see AdCard, and
// only pretends to show banners. To test failures, set the answers of "ads.load" and "ads.show".
class Ads {
 public:
  static engine::Task<bool> Start(std::string key, std::vector<std::string> units);
  static bool Started();
  // Whether ads may be personalised. Empty: the player was not asked.
  static void SetConsent(std::optional<bool> personalised);
  static void SetMuted(bool muted);

  static void Load(AdKind kind, const std::string& unit);
  static bool Ready(AdKind kind, const std::string& unit);
  static void Show(AdKind kind, const std::string& unit);  // covers the game until `closed`

  static void CreateBanner(const std::string& unit, BannerPlace place, engine::Colour background);
  static void ShowBanner(const std::string& unit, bool visible);
  static void DestroyBanner(const std::string& unit);
  static float BannerHeight();  // in units of 1/160 inch

  static engine::Event<AdKind, const AdFacts&> loaded, shown, clicked, closed;
  // `rewarded`: the player gets a reward. `earned`: we get revenue.
  static engine::Event<AdKind, const AdFacts&> rewarded, earned;
  static engine::Event<AdKind, const std::string& /*unit*/, const AdFailure&> loadFailed, showFailed;
};

}  // namespace services
