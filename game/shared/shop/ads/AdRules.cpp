#include "engine/base/Format.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/GameAdManager.h"

// Decides which players see ads, and when. New players have to win some levels first.

namespace {

int WonLevels() { return QvPrefs::GetInt(QvGameAdManager::PREF_SM_WINCOUNT); }

// Every other report counts as a won level, even if the player has left the race.
bool ReportsFailure(const std::string& text) {
  return ContainsAny(LowerCase(text), {StandardModule::PlayerStat::lost});
}

// Players who installed the game because of an ad see banners and interstitials without having to win levels, and
// without a cooldown, unless the remote value DelayAdsForNonOrganics is on.
bool SkipsRules(AdType adType) {
  return adType != AdType::Rewarded && !ThisRun().IsOrganicUser() && !Remote().DelayAdsForNonOrganics;
}

}  // namespace

// Reports that had to wait are sent a second time, but their level only counts once.
void QvGameAdManager::CheckForGameWin(const StandardModule::PlayerStat& stat) {
  if (stat.eventName != "Level Complete" || stat.sentBefore) return;
  for (const std::string& text : {stat.end_state, stat.counter, stat.type, stat.type_2})
    if (ReportsFailure(text)) return;
  Log("Incrementing win count after all level complete event checks in Ad Manager");
  QvPrefs::Increment(PREF_SM_WINCOUNT, 1, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
  CheckAndRequestAds();
}

void QvGameAdManager::CheckAndRequestAds() {
  if (Requested(AdType::Banner) && Requested(AdType::Interstitial) && Requested(AdType::Rewarded))
    return Log("TryRequestAdUnits : all types of ads already requested");
  if (!Requested(AdType::Banner)) LoadBanner();
  if (!Requested(AdType::Interstitial)) loadAvailableInterstitials();
  if (!Requested(AdType::Rewarded)) loadAvailableRewardedVideos();
}

// An ad type that passes all checks counts as requested from then on, so CheckAndRequestAds() skips it. Players who
// skip the rules are the exception: each level they win requests their ads again.
AdCheckResult QvGameAdManager::CheckAndMarkRequested(AdType adType, bool isLoadCheck) {
  const AdCheckResult result = CanShowAds(adType, isLoadCheck);
  if (result == AdCheckResult::ShowAds && !SkipsRules(adType)) adUnitsRequestedByte |= BitOf(adType);
  return result;
}

AdCheckResult QvGameAdManager::CanShowAds(AdType adType, bool isLoadCheck) const {
  const RunFacts* run = RunningGame();
  if (!run) return AdCheckResult::QvGameManagerNull;
  if (run->stage < LoadingStage::ConnectionCheck) return AdCheckResult::RemoteConfigNotFetched;
  if (_adSDKStatus == AdSDKStatus::InitNotCalled) return AdCheckResult::SDKInitNotCalled;
  if (_adSDKStatus == AdSDKStatus::InitCalled) return AdCheckResult::SDKInitCalled;
  if (adType != AdType::Rewarded && !run->showAds) return AdCheckResult::ShowAdsFalse;
  if (SkipsRules(adType)) return AdCheckResult::ShowAds;
  if (!CanAdShowChecksAndroid(adType)) return AdCheckResult::PlatformSpecificChecksNotMet;
  if (adType == AdType::Interstitial && !isLoadCheck)
    if (const auto wait = Cooldown()) return *wait;
  return GameSpecificChecks(adType) ? AdCheckResult::ShowAds : AdCheckResult::GameSpecificChecksNotMet;
}

bool QvGameAdManager::CanAdShowChecksAndroid(AdType adType) const {
  if (adType != AdType::Banner) return true;
  Log("CanAdShowChecksAndroid adtype : {} : count : {} : showAdsLevelBanners :  {}", NameOf(adType), WonLevels(),
      Remote().showAdsLevelBanners);
  return WonLevels() >= Remote().showAdsLevelBanners;
}

bool QvGameAdManager::GameSpecificChecks(AdType adType) const {
  if (adType != AdType::Interstitial) return true;
  Log("GameSpecificChecks adtype : {} : count : {} : showAdsLevel :  {}", NameOf(adType), WonLevels(),
      Remote().showAdsLevel);
  return WonLevels() >= Remote().showAdsLevel;
}

// Returns nothing once the cooldown is over. It is shorter for players who were paid to install the game.
std::optional<AdCheckResult> QvGameAdManager::Cooldown() const {
  int64_t elapsedSeconds = (GameClock::UtcNowTicks() - showLastInterstitialTime) / TimeSpan::perSecond;
  if (ThisRun().IsIncentUser()) elapsedSeconds *= Remote().showAdsTimeMultiplierForIncentUsers;
  const int64_t remainingSeconds = Remote().timeBetweenInterstitials - elapsedSeconds;
  if (remainingSeconds <= 0) return {};
  AdEventGUIPrinter::Say(&AdEventGUIPrinter::interstitialStatus,
                         Format("Not showing ad, need to wait {0} more sec", remainingSeconds));
  Log("Not showing interstitial ad, need to wait {} more seconds", remainingSeconds);
  return MapCooldownAdCheckWithTimeRemaining(double(remainingSeconds));
}

AdCheckResult QvGameAdManager::MapCooldownAdCheckWithTimeRemaining(double secondsLeft) {
  // shortest wait first
  constexpr std::pair<int, AdCheckResult> steps[] = {
      {5, AdCheckResult::CoolDownInEffect5},   {10, AdCheckResult::CoolDownInEffect10},
      {15, AdCheckResult::CoolDownInEffect15}, {20, AdCheckResult::CoolDownInEffect20},
      {30, AdCheckResult::CoolDownInEffect30}, {40, AdCheckResult::CoolDownInEffect40}};
  for (const auto& [seconds, answer] : steps)
    if (secondsLeft <= seconds) return answer;
  return AdCheckResult::CoolDownInEffect;
}

bool QvGameAdManager::IsFirstSession() const {
  if (!RunningGame()) return true;
  if (!ThisRun().IsFirstSession) return false;
  QvPrefs::SetBool(PREF_SM_NEWADLOGIC, true);
  return true;
}

std::string QvGameAdManager::GetShowAdsDebug(AdType adType, AdCheckResult reason) const {
  std::string text = std::string(NameOf(adType)) + " : ";
  if (reason == AdCheckResult::RemoteConfigNotFetched) {
    text += "[Remote Config Not Fetched Yet.]";
  } else if (reason == AdCheckResult::QvGameManagerNull) {
    text += "[QvGameManager Not Initialized Yet.]";
  } else if (!isAdSDKInitialized()) {
    text += "[Ad sdk is not initialized yet.]";
  } else if (reason == AdCheckResult::GameSpecificChecksNotMet) {
    text += " [Failed at game specific Checks]";
  } else if (reason == AdCheckResult::PlatformSpecificChecksNotMet) {
    // The numbers of days and games belong to an older rule, and are only used in this text.
    if (!QvPrefs::GetBool(PREF_SM_NEWADLOGIC)) return text;
    const DateTime now = GameClock::UtcNow();
    const int days = int((now - QvPrefs::GetDate(PREF_SM_FIRSTDAY, now)).TotalDays());
    text +=
        fmt::format("[days {}/{}], [games {}/{}]", days, Remote().XDaysAdStart, WonLevels(), Remote().XGamesAdStart);
  } else if (reason == AdCheckResult::ShowAdsFalse) {
    text += fmt::format("[showAds ? {}], ", ThisRun().showAds);
  }
  AdEventGUIPrinter::Say(&AdEventGUIPrinter::canShowAdsStatus, text);
  return text;
}
