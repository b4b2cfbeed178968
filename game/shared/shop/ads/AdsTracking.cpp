#include "game/shared/shop/ads/AdsTracking.h"

#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/LocalBackend.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(TestingAdsTracking)

namespace {

constexpr const char* trackingKey = "AdsTrackingv3";
constexpr const char* trackingFile = StandardModules::SaveSystem::Backends::LocalBackend::adCounters;

bool SavesReady() { return SaveFileManager::LoadedStatus() == LoadStatus::Loaded; }
int64_t SecondsBetween(int64_t from, int64_t to) { return (to - from) / TimeSpan::perSecond; }

// "I_0_3_1_0": number and count of each AdCheckResult
std::string CountsText(const char* kind, const AdsTrackingInfo::Counts& counts) {
  std::string text = kind;
  for (int i = 0; i < adCheckResultCount; ++i)
    text += fmt::format("_{}_{}", i, counts.at(std::string(NameOf(AdCheckResult(i)))));
  return text;
}

}  // namespace

void AdsTrackingInfo::AddDefaultKeys() {
  for (Counts* counts :
       {&bannerAdShowAfterCheckCounter, &interstitialShowAfterCheckCounter, &rewardedShowAfterCheckCounter})
    for (int i = 0; i < adCheckResultCount; ++i) counts->insert({std::string(NameOf(AdCheckResult(i))), 0});
}

void AdsTrackingInfo::Reset() {
  const bool first = firstTime;
  *this = {};
  firstTime = first;
}

void AdsTracking::init() {
  const AdsTrackingInfo* saved = nullptr;
  if (SavesReady())
    saved = SaveFileManager::GetSaveFile(trackingFile).Find<AdsTrackingInfo>(trackingKey);
  else
    LogError("Trying to load AdsTrackingInfo way too early!");
  if (!saved) {
    Log("AdsTracking : saved info not found");
    return Save();
  }
  info = *saved;
  for (const auto& [result, count] : std::exchange(info.bannerShowAfterCheckCounter, {}))
    info.bannerAdShowAfterCheckCounter[result] += count;
  info.AddDefaultKeys();
}

void AdsTracking::Save() {
  if (!SavesReady()) return LogError("Trying to save data way too early!");
  SaveFileManager::Set(trackingKey, info, trackingFile);
}

void AdsTracking::ClearAll() {
  info.Reset();
  info.gameStartTick = tempStartTick;
  Save();
}

void AdsTracking::Count(int AdsTrackingInfo::* counter, const char* what) {
  ++(info.*counter);
  Save();
  Log("AdsTracking : {}", what);
}
void AdsTracking::CountLater(int AdsTrackingInfo::* counter, const char* what) {
  MainThreadDispatcher::Enqueue([this, counter, what] { Count(counter, what); });
}
void AdsTracking::Count(AdsTrackingInfo::Counts AdsTrackingInfo::* counts, AdCheckResult result, const char* name) {
  const auto found = (info.*counts).find(std::string(NameOf(result)));
  if (found == (info.*counts).end()) return Log("missing key in {} {}", name, int(result));
  ++found->second;
  Save();
  Log("AdsTracking : check result {}", NameOf(result));
}
void AdsTracking::RecordTime(std::vector<std::string> AdsTrackingInfo::* moments, const char* what) {
  (info.*moments).push_back(std::to_string(GameClock::UtcNowTicks()));
  Save();
  Log("AdsTracking : {}", what);
}

using Tracked = AdsTrackingInfo;
void AdsTracking::LoadBannerCalled() { Count(&Tracked::bannerLoadAdCalledCounter, "load banner called"); }
void AdsTracking::OnBannerAfterCheckResult(AdCheckResult result) {
  Count(&Tracked::bannerAdShowAfterCheckCounter, result, "ShowBannerFailed");
}
void AdsTracking::OnBannerAdLoadedEvent() {
  Count(&Tracked::bannerAdLoadedCounter, "banner loaded");
  RecordTime(&Tracked::bannerShowTimeTicks, "banner shown");
}
void AdsTracking::OnBannerAdFailedToLoadEvent(int) {
  CountLater(&Tracked::bannerFailedToLoadedCounter, "banner failed to load");
}
void AdsTracking::ShowInterstitialCalled() {
  Count(&Tracked::interstitialShowAdCalledCounter, "show interstitial called");
}
void AdsTracking::OnInterstitialAfterCheckResult(AdCheckResult result) {
  Count(&Tracked::interstitialShowAfterCheckCounter, result, "OnFailedToShowInterstitial");
}
void AdsTracking::OnInterstitialLoadedEvent() {
  CountLater(&Tracked::interstitialLoadedCounter, "interstitial loaded");
}
void AdsTracking::OnInterstitialFailToLoadEvent(int) {
  CountLater(&Tracked::interstitialFailToLoadCounter, "interstitial failed to load");
}
void AdsTracking::OnInterstitialShown() { RecordTime(&Tracked::interstitialWatchedTicks, "interstitial shown"); }
void AdsTracking::ShowRewardedCalled() { Count(&Tracked::rewardedShowAdCalledCounter, "show rewarded called"); }
void AdsTracking::OnRewardedAfterCheckResult(AdCheckResult result) {
  Count(&Tracked::rewardedShowAfterCheckCounter, result, "OnFailedToShowRewarded");
}
void AdsTracking::OnRewardedLoadedEvent() { CountLater(&Tracked::rewardedLoadedCounter, "rewarded loaded"); }
void AdsTracking::OnRewardedAdFailedToLoadEvent(int) {
  CountLater(&Tracked::rewardedFailToLoadCounter, "rewarded failed to load");
}
void AdsTracking::OnRewardedVideoShown() { RecordTime(&Tracked::rewardedWatchedTicks, "rewarded shown"); }

void AdsTracking::StartTimer() { tempStartTick = GameClock::UtcNowTicks(); }

// A full-screen ad takes the focus, too, but that doesn't count as time away.
void AdsTracking::OnApplicationFocus(bool focus) {
  const GameAdManager* ads = GameAdManager::IfAvailable();
  if (!ads) return;
  Log("AdsTracking : focus {}", focus);
  if (ads->IsFullScreenAdShowing()) return;
  const int64_t now = GameClock::UtcNowTicks();
  if (!focus) {
    applicationLostFocusTick = now;
    return;
  }
  const int64_t leftAt = std::exchange(applicationLostFocusTick, 0);
  if (!leftAt) return;  // the focus was lost to an ad, or before the ads had started
  const std::string away = fmt::format("x{}", SecondsBetween(leftAt, now));
  for (auto* moments : {&info.bannerShowTimeTicks, &info.interstitialWatchedTicks, &info.rewardedWatchedTicks})
    moments->push_back(away);
  Save();
}

void AdsTracking::SendAdInfo() {
  Log("AdsTracking : send info");
  if (!Remote().sendADIssueTrackingEvent) {
    Log("AdsTracking : sendADIssueTrackingEvent is false. Check remote config");
    return ClearAll();
  }
  if (info.firstTime) {
    info.firstTime = false;
    info.gameStartTick = tempStartTick;
    Save();
    return Log(
        "AdsTracking : sendADIssueTrackingEvent not sending because its first time.It sends previous session info.");
  }
  StandardModule::PlayerStat(
      {.counter = TimeDifferences(info.rewardedWatchedTicks, info.gameStartTick),
       .type = fmt::format("B_{}_{}_I_{}_{}_R_{}_{}", info.bannerAdLoadedCounter, info.bannerFailedToLoadedCounter,
                           info.interstitialLoadedCounter, info.interstitialFailToLoadCounter,
                           info.rewardedLoadedCounter, info.rewardedFailToLoadCounter),
       .type_2 = CountsText("B", info.bannerAdShowAfterCheckCounter),
       .game_mode = CountsText("I", info.interstitialShowAfterCheckCounter),
       .game_mode_2 = CountsText("R", info.rewardedShowAfterCheckCounter),
       .end_state = TimeDifferences(info.interstitialWatchedTicks, info.gameStartTick),
       .boss_info = TimeDifferences(info.bannerShowTimeTicks, info.gameStartTick)})
      .SendFirebaseEvent("ad_fail_data");
  ClearAll();
}

std::string AdsTracking::TimeDifferences(const std::vector<std::string>& moments, int64_t from) {
  constexpr size_t maxLength = 100;  // characters; the service cuts off longer texts
  std::string text;
  for (const std::string& moment : moments) {
    const bool away = moment.starts_with('x');
    if (!text.empty() && (away || text.back() != '-')) text += '_';
    if (away) {
      text += moment + '-';
      continue;
    }
    const int64_t ticks = std::atoll(moment.c_str());
    text += std::to_string(SecondsBetween(from, ticks));
    from = ticks;
  }
  if (text.size() <= maxLength) return text;
  const size_t cut = text.rfind('_', maxLength);
  return text.substr(0, cut == std::string::npos ? maxLength : cut);
}
