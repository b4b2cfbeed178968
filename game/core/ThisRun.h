#pragma once
#include <string>

#include "game/core/LoadingStage.h"

// Facts about this run of the program that many read and only the start-up writes.
struct RunFacts {
  LoadingStage stage = LoadingStage::GameManagerInit;
  RemoteConfigStatus remoteConfig = RemoteConfigStatus::NotInit;
  bool servicesReady = false;  // the cloud's libraries have answered
  bool IsFirstSession = true, IsOfflineMode = false;
  std::string CurrentVersion;
  bool showAds = true, isPremium = false, isVip = false, isVipPremium = false;
};

const RunFacts& ThisRun();  // as long as no game has started: the values above
