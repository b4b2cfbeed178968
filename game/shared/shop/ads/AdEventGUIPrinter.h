#pragma once
#include "game/shared/core/Singleton.h"

// What the advertisements are doing, in words for testers. Nothing is recorded unless a scene has this object.
class AdEventGUIPrinter : public StrictSingleton<AdEventGUIPrinter> {
 public:
  std::string sdkStatus, bannerStatus, interstitialStatus, rewardedStatus, canShowAdsStatus, banneradUnit,
      interstitialadUnit;

  static void Say(std::string AdEventGUIPrinter::* field, std::string text) {
    if (AdEventGUIPrinter* printer = IfAvailable()) printer->*field = std::move(text);
  }
  MEMBERS(AdEventGUIPrinter, Component)
};
