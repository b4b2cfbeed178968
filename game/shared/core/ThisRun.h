#pragma once
#include <optional>
#include <string>

#include "engine/base/Event.h"
#include "game/shared/core/LoadingStage.h"

// Facts about this run of the program that many read and only the start-up writes.
struct RunFacts {
  LoadingStage stage = LoadingStage::GameManagerInit;
  RemoteConfigStatus remoteConfig = RemoteConfigStatus::NotInit;
  float timeElapsed[loadingStageCount] = {};  // seconds spent in each stage
  engine::Event<> onJobsFinished;             // the main scene may begin
  bool servicesReady = false;                 // the cloud's libraries have answered
  bool IsFirstSession = true, IsOfflineMode = false;
  std::string CurrentVersion;
  bool showAds = true, isPremium = false, isVip = false, isVipPremium = false;
  bool unlimitedEnergy = false;     // gas never runs out
  bool allowOfflineMode = false;    // the game may start without a network
  bool sendTutorialEvents = false;  // each stage of the first steps is reported

  bool IsOrganicUser() const;  // came without an advertisement
  bool IsIncentUser() const;   // was paid to come

  // What a push message grants; the garage asks the player and clears it
  struct FCMGrantInfo {
    int carID = -1, carPartLevel = 0, coins = 0, gems = 0;
    std::string carPartName;
  };
  std::optional<FCMGrantInfo> fcmGrantInfo;
  int pushNotifGrant = 0;  // coins that came with a message; the top bar pays them out
};

const RunFacts& ThisRun();  // as long as no game has started: the values above
RunFacts* RunningGame();    // the same, for code that sells or pays out some of it; none before a game has started
