#pragma once
#include "game/Game.h"

// The numbers are part of saved records and reports.
enum class AdType { Banner, Interstitial, Rewarded };
enum class AdNetworkType { ApplovinMax, Admob, IronSource };
enum class BannerAdPosition { Top, Bottom, Center };

// Whether an advertisement may be loaded or shown now, and if not, why.
enum class AdCheckResult {
  ShowAds,
  SDKInitNotCalled,
  SDKInitCalled,
  SDKNotInit,
  QvGameManagerNull,
  RemoteConfigNotFetched,
  ShowAdsFalse,                  // this player sees none
  PlatformSpecificChecksNotMet,  // too few levels won for a banner
  GameSpecificChecksNotMet,      // too few levels won for one between races
  NO_AD_UNIT_ID,
  NO_AD_LOADED,
  CoolDownInEffect5,  // the last one is not long ago: at most 5 seconds to wait, at most 10 …
  CoolDownInEffect10,
  CoolDownInEffect15,
  CoolDownInEffect20,
  CoolDownInEffect30,
  CoolDownInEffect40,
  CoolDownInEffect
};
constexpr int adCheckResultCount = int(CountUpTo<AdCheckResult::CoolDownInEffect>());
