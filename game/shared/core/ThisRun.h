#pragma once
#include <optional>
#include <string>

#include "engine/base/Event.h"
#include "game/shared/core/LoadingStage.h"

// Facts about this run of the program. The start-up sets them; purchases and payouts change some of them later.
struct RunFacts {
  LoadingStage stage = LoadingStage::GameManagerInit;
  RemoteConfigStatus remoteConfig = RemoteConfigStatus::NotInit;
  float timeElapsed[loadingStageCount] = {};  // seconds spent in each stage
  engine::Event<> onJobsFinished;             // the main scene can start
  bool servicesReady = false;                 // the cloud libraries are available
  bool IsFirstSession = true, IsOfflineMode = false;
  std::string CurrentVersion;
  bool showAds = true;
  bool isPremium = false;           // has a premium subscription of the driving game
  bool isVip = false;               // has the card game's old subscription
  bool isVipPremium = false;        // has any subscription of the driving game
  bool unlimitedEnergy = false;     // gas never runs out
  bool allowOfflineMode = false;    // the game may start without a network
  bool sendTutorialEvents = false;  // reports each stage of the tutorial

  bool IsOrganicUser() const;  // didn't come through an ad
  bool IsIncentUser() const;   // was paid to install the game

  // Granted by a push message. The garage offers it to the player and then clears it.
  struct FCMGrantInfo {
    int carID = -1, carPartLevel = 0, coins = 0, gems = 0;
    std::string carPartName;
  };
  std::optional<FCMGrantInfo> fcmGrantInfo;
  int pushNotifGrant = 0;  // coins from a push message; the top bar pays them out
};

const RunFacts& ThisRun();  // returns the values above until the game has started
RunFacts* RunningGame();    // the same, but writable, for purchases and payouts; null until the game has started
