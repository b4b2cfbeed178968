#include "engine/base/Format.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/GameAdManager.h"

// Which players may see an advertisement, and when. New players win some levels first.

namespace {

int WonLevels() { return QvPrefs::GetInt(QvGameAdManager::PREF_SM_WINCOUNT); }

// A report without this word counts as a won level, also that of a race that was left. LevelComplete.cpp and
// MatchReports.cpp write it, and DailyChallengeController.cpp looks for it, too.
bool SaysFail(const std::string& text) { return HasAny(LowerCase(text), {"fail"}); }

}  // namespace

// A report that had to wait is sent a second time, but its level counts only once.
void QvGameAdManager::CheckForGameWin(const StandardModule::PlayerStat& stat) {
  if (stat.eventName != "Level Complete" || stat.sentBefore) return;
  for (const std::string& text : {stat.end_state, stat.counter, stat.type, stat.type_2})
    if (SaysFail(text)) return;
  Log("Incrementing win count after all level complete event checks in Ad Manager");
  QvPrefs::Increment(PREF_SM_WINCOUNT, 1, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
  CheckAndRequestAds();
}

void QvGameAdManager::CheckAndRequestAds() {
  if (!Requested(AdType::Banner))
    LoadBanner();
  else if (Requested(AdType::Interstitial) && Requested(AdType::Rewarded))
    return Log("TryRequestAdUnits : all types of ads already requested");
  if (!Requested(AdType::Interstitial)) loadAvailableInterstitials();
  if (!Requested(AdType::Rewarded)) loadAvailableRewardedVideos();
}

// A kind that passes all checks counts as requested from then on: CheckAndRequestAds leaves it alone.
AdCheckResult QvGameAdManager::CanShowAds(AdType adType, bool isLoadCheck) {
  const RunFacts* run = RunningGame();
  if (!run) return AdCheckResult::QvGameManagerNull;
  if (run->stage < LoadingStage::ConnectionCheck) return AdCheckResult::RemoteConfigNotFetched;
  if (_adSDKStatus == AdSDKStatus::InitNotCalled) return AdCheckResult::SDKInitNotCalled;
  if (_adSDKStatus == AdSDKStatus::InitCalled) return AdCheckResult::SDKInitCalled;
  if (adType != AdType::Rewarded) {
    if (!run->showAds) return AdCheckResult::ShowAdsFalse;
    // For who has come by an advertisement neither the won levels count nor the pause between two. Each level that he
    // wins requests this kind anew.
    if (!run->IsOrganicUser() && !Remote().DelayAdsForNonOrganics) return AdCheckResult::ShowAds;
  }
  if (!CanAdShowChecksAndroid(adType)) return AdCheckResult::PlatformSpecificChecksNotMet;
  if (adType == AdType::Interstitial && !isLoadCheck)
    if (const auto wait = Cooldown()) return *wait;
  if (!GameSpecificChecks(adType)) return AdCheckResult::GameSpecificChecksNotMet;
  adUnitsRequestedByte |= BitOf(adType);
  return AdCheckResult::ShowAds;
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

// None when the last one was long enough ago. The wait passes faster for players who were paid to install the game.
std::optional<AdCheckResult> QvGameAdManager::Cooldown() const {
  int64_t elapsed = (GameClock::UtcNowTicks() - showLastInterstitialTime) / TimeSpan::perSecond;
  if (ThisRun().IsIncentUser()) elapsed *= Remote().showAdsTimeMultiplierForIncentUsers;
  const int64_t left = Remote().timeBetweenInterstitials - elapsed;
  if (left <= 0) return {};
  AdEventGUIPrinter::Say(&AdEventGUIPrinter::interstitialStatus,
                         Format("Not showing ad, need to wait {0} more sec", left));
  Log("Not showing interstitial ad, need to wait {} more seconds", left);
  return MapCooldownAdCheckWithTimeRemaining(double(left));
}

AdCheckResult QvGameAdManager::MapCooldownAdCheckWithTimeRemaining(double secondsLeft) {
  // The shortest wait first.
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
    // Days and games of an older rule: nothing but this text asks for them.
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
