#include "engine/platform/Device.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "services/Analytics.h"
#include "services/Attribution.h"
#include "services/SocialNetwork.h"

// Reports what ads have earned, in US dollars.

namespace Qv::ApplovinMax {
namespace {

using Stat = StandardModule::PlayerStat;

constexpr const char *KEY_APPLOVIN_MAX_BANNER_IMPRESSION = "applovinMaxBannerImpressions",
                     *KEY_APPLOVIN_MAX_BANNER_REVENUE = "applovinMaxBannerRevenue";
// In spite of its name, this only contains what hasn't been reported yet.
constexpr const char* KEY_APPLOVIN_MAX_TOTAL_REVENUE = "applovinTotalAdRevenue";
constexpr const char* KEY_APPLOVIN_MAX_TOTAL_LTV = "applovinTotalLTV";  // all that this player's ads have earned
constexpr const char* source = "applovin_max_sdk";

// Each of these amounts has its own event, which is sent once per player. `sent` is the preference that remembers it.
constexpr struct {
  float earned;
  const char *event, *sent;
} milestones[] = {{0.25f, "ltv_25", "25ltvsent"},  {0.5f, "ltv_50", "50ltvsent"}, {1, "ltv_100", "100ltvsent"},
                  {1.5f, "ltv_150", "150ltvsent"}, {2, "ltv_200", "200ltvsent"},  {3, "ltv_300", "300ltvsent"}};

std::string RevenueText(double revenue) { return fmt::format("{:.6f}", revenue); }
int GetCurrentLevel() { return GameAdManager::Available() ? GameAdManager::Instance()->GetGameProgress() : 0; }
void AddTo(const char* key, double revenue) { QvPrefs::SetFloat(key, QvPrefs::GetFloat(key) + float(revenue)); }

}  // namespace

// If the length is odd, the first half is the shorter one.
std::pair<std::string, std::string> ApplovinMaxAdEventListener::SplitIdInHalf(const std::string& id) {
  return {id.substr(0, id.size() / 2), id.substr(id.size() / 2)};
}

void ApplovinMaxAdEventListener::ReportStoredRevenue() {
  const float unreported = QvPrefs::GetFloat(KEY_APPLOVIN_MAX_TOTAL_REVENUE);
  if (unreported > Remote().AdRevenueEventThreshold) {
    Guard("[Ads] revenue event", [&] {
      Stat stat({.price = unreported});
      stat.currency = "USD";
      stat.SendEvent("Start Trial");
    });
    QvPrefs::SetFloat(KEY_APPLOVIN_MAX_TOTAL_REVENUE, 0);
  }
  const float lifetime = QvPrefs::GetFloat(KEY_APPLOVIN_MAX_TOTAL_LTV);
  for (const auto& milestone : milestones) {
    if (lifetime <= milestone.earned || QvPrefs::GetInt(milestone.sent) != 0) continue;
    Stat().SendEvent(milestone.event);
    QvPrefs::SetInt(milestone.sent, 1);
  }
}

void ApplovinMaxAdEventListener::TrackAdClick(const char* type, const AdFacts& ad) {
  Stat({.counter = ad.network, .type = type, .end_state = RevenueText(ad.revenue), .ad_type = ad.unit})
      .SendEvent("Ad Click");
}

// Sends one report for ten banners.
void ApplovinMaxAdEventListener::SendBannerViews(const AdFacts& ad, float revenue) {
  constexpr int batchSize = 10;
  const int count = QvPrefs::GetInt(KEY_APPLOVIN_MAX_BANNER_IMPRESSION) + 1;
  const float sum = QvPrefs::GetFloat(KEY_APPLOVIN_MAX_BANNER_REVENUE) + revenue;
  const bool full = count >= batchSize;
  QvPrefs::SetInt(KEY_APPLOVIN_MAX_BANNER_IMPRESSION, full ? 0 : count);
  QvPrefs::SetFloat(KEY_APPLOVIN_MAX_BANNER_REVENUE, full ? 0 : sum);
  if (!full) return;
  const auto [firstHalf, secondHalf] = SplitIdInHalf(ad.creative);
  Stat({.counter = counter,
        .type = firstHalf,
        .type_2 = secondHalf,
        .game_mode = game_mode,
        .game_mode_2 = game_mode_2,
        .end_state = RevenueText(sum),
        .boss_info = ad.demandSide,
        .price = price,
        .ad_type = "banner",
        .ad_action = ad.placement,
        .kingdom = ad.network})
      .SendAdEvent("Ad View");
  ResetFields();
}

void ApplovinMaxAdEventListener::SendAdView(AdKind kind, const AdFacts& ad) const {
  const auto [device1, device2] = SplitIdInHalf(cachedAdjustAdid);
  const auto [creative1, creative2] = SplitIdInHalf(ad.creative);
  Analytics::Log("view_item_list", {{"adjust_local_device_id_1", device1},
                                    {"adjust_local_device_id_2", device2},
                                    {"ad_type", kind == AdKind::Interstitial ? "interstitial" : "rewarded"},
                                    {"game_mode", game_mode},
                                    {"game_mode_2", game_mode_2},
                                    {"counter", counter},
                                    {"price", price},
                                    {"end_state", RevenueText(ad.revenue)},
                                    {"type", creative1},
                                    {"type_2", creative2},
                                    {"kingdom", ad.network},
                                    {"boss_info", ad.demandSide},
                                    {"ad_action", ad.placement},
                                    {"rconfig3", cachedRconfig},
                                    {"language", Device::Profile().language},
                                    {"app_version", Device::version},
                                    {"game_id", Device::applicationId}});
}

void ApplovinMaxAdEventListener::OnAdRevenuePaidEvent(AdKind kind, const AdFacts& ad) {
  Log("OnAdRevenuePaidEvent : {} : {}", ad.unit, ad.format);
  if (kind != AdKind::Banner) Guard("[Ads] ad view", [&] { SendAdView(kind, ad); });
  if (kind == AdKind::Interstitial) ResetFields();
  Guard("[Ads] attribution",
        [&] { Attribution::TrackAdRevenue({source, "USD", ad.network, ad.unit, ad.placement, ad.revenue}); });
  Guard("[Ads] analytics", [&] {
    Analytics::Log("ad_impression", {{"ad_platform", source},
                                     {"ad_source", ad.network},
                                     {"ad_unit_name", ad.unit},
                                     {"ad_format", ad.format},
                                     {"value", ad.revenue},
                                     {"currency", "USD"},
                                     {"ad_placement", ad.placement},
                                     {"game_id", Device::applicationId},
                                     {"level_number", GetCurrentLevel()},
                                     {"days_since_install", cachedDaysSinceInstall},
                                     {"session_number", cachedSessionNumber}});
  });
  MainThreadDispatcher::Enqueue([revenue = ad.revenue] {
    Guard("Exception in OnAdRevenuePaidEvent: ", [&] {
      if (SocialNetwork::Initialized())
        SocialNetwork::Log("AdImpression", revenue, {{"fb_currency", "USD"}});
      else
        Log("[Ads] the social network has not started");
      AddTo(KEY_APPLOVIN_MAX_TOTAL_REVENUE, revenue);
      AddTo(KEY_APPLOVIN_MAX_TOTAL_LTV, revenue);
    });
  });
}

}  // namespace Qv::ApplovinMax
