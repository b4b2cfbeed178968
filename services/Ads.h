#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

enum class AdKind { Banner, Interstitial, Rewarded };
enum class BannerPlace { Top, Bottom, Centre };

// What the network tells of one advertisement.
struct AdFacts {
  std::string unit, network, creative, demandSide, placement;
  std::string format;  // "BANNER", "INTER" or "REWARDED"
  double revenue = 0;  // US dollars for showing it once
};
struct AdFailure {
  int code = 0;
  std::string message;
};

// Advertisements between and beside the game. Each is loaded for a unit, which the account with the network issues,
// and can be shown once. The local version has one of its own: a card with pictures of the game, see AdCard. It lacks
// nothing but banners, which it only pretends to show. The answers of "ads.load" and "ads.show" make it fail.
class Ads {
 public:
  static engine::Task<bool> Start(std::string key, std::vector<std::string> units);
  static bool Started();
  static void SetConsent(std::optional<bool> fitting);  // may they fit the player? None: he was not asked
  static void SetMuted(bool muted);

  static void Load(AdKind kind, const std::string& unit);
  static bool Ready(AdKind kind, const std::string& unit);
  static void Show(AdKind kind, const std::string& unit);  // covers the game until `closed`

  static void CreateBanner(const std::string& unit, BannerPlace place, engine::Colour background);
  static void ShowBanner(const std::string& unit, bool visible);
  static void DestroyBanner(const std::string& unit);
  static float BannerHeight();  // in units of 1/160 inch

  static engine::Event<AdKind, const AdFacts&> loaded, shown, clicked, closed;
  static engine::Event<AdKind, const AdFacts&> rewarded, earned;  // a reward for the player; revenue for us
  static engine::Event<AdKind, const std::string& /*unit*/, const AdFailure&> loadFailed, showFailed;
};

}  // namespace services
