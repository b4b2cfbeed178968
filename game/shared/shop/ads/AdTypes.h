#pragma once
#include "game/Game.h"

// These numbers are stored and reported, so never change them.
enum class AdType { Banner, Interstitial, Rewarded };
enum class AdNetworkType { ApplovinMax, Admob, IronSource };
enum class BannerAdPosition { Top, Bottom, Center };

// Whether an ad may be loaded or shown now, and if not, why.
enum class AdCheckResult {
  ShowAds,
  SDKInitNotCalled,
  SDKInitCalled,
  SDKNotInit,
  QvGameManagerNull,
  RemoteConfigNotFetched,
  ShowAdsFalse,                  // ads are switched off for this player
  PlatformSpecificChecksNotMet,  // too few levels won for a banner
  GameSpecificChecksNotMet,      // too few levels won for an interstitial
  NO_AD_UNIT_ID,
  NO_AD_LOADED,
  CoolDownInEffect5,  // at most 5 seconds of the cooldown after the last ad are left; the next values: at most 10, 15 …
  CoolDownInEffect10,
  CoolDownInEffect15,
  CoolDownInEffect20,
  CoolDownInEffect30,
  CoolDownInEffect40,
  CoolDownInEffect
};
constexpr int adCheckResultCount = int(CountUpTo<AdCheckResult::CoolDownInEffect>());
