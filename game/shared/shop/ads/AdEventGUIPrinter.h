#pragma once
#include "game/shared/core/Singleton.h"

// The current state of the ads as text, for testers. Nothing is recorded unless a scene contains this object.
class AdEventGUIPrinter : public StrictSingleton<AdEventGUIPrinter> {
 public:
  static constexpr const char* loaded = "loaded";  // in `bannerStatus` from when a banner has loaded until it is hidden
  std::string sdkStatus, bannerStatus, interstitialStatus, rewardedStatus, canShowAdsStatus, banneradUnit,
      interstitialadUnit;

  static void Say(std::string AdEventGUIPrinter::* field, std::string text) {
    if (AdEventGUIPrinter* printer = IfAvailable()) printer->*field = std::move(text);
  }
  MEMBERS(AdEventGUIPrinter, Component)
};
