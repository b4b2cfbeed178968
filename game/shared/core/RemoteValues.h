#pragma once
#include "engine/base/EveryField.h"

// Values that the publisher can change after the release, with their defaults. Each is read once per run from the
// remote value of the same name; RemoteConfiguration.cpp lists the exceptions. Nothing reads the values marked "unused"
// so far.
struct RemoteValues {
  // Versions, start-up and content
  std::string prod_url;
  std::string stage_url;
  std::string stagingVersion;     // unused
  double forceUpdateVersion = 0;  // older versions must update; 0 = none
  bool WaitForAllBundles = true;  // the start waits for all content bundles, not just for those of priority 0
  bool BundleFailoverAnalyticsEnabled = true;  // reports downloads that needed the mirror
  std::string RemoteAssetBundles;              // the content catalogue
  int TutorialList = 0;  // N = the card game's tutorials come from "TutorialListN"; 0 = from "TutorialList"
  bool CloudSaveSourceOfTruth = false;  // keeps pinging the network after the start
  bool ForceConnCheckSuccess = false;   // QvGameManager::ConnectionCheck() always succeeds
  bool NetInfoDisableWebcheck = false;  // uses the device's clock instead of a trusted time
  int PingCooldown = 2;                 // seconds
  int64_t minimumSpace = 5'242'880;     // bytes that must be free
  int64_t SanityCheck = 0;   // shows whether the remote values were read correctly, see QvGameManager::sanityCheckValue
  int screenSleepTime = -1;  // −1 = never, −2 = as set in the system
  std::string experimentMapping;              // see Experiments.cpp
  std::string SaveConfig;                     // a SaveConfig as JSON
  std::string RemotePopup;                    // unused
  std::string UMPDebugModeDeviceIdentifiers;  // devices on which the consent form is tested

  // Rating
  std::string gameRatingLink;
  int64_t ShowRateDialog = 0;          // the zone that a player must have reached
  int askLaterDaysForReviewPopup = 2;  // days until a player who has declined is asked again
  // A player who gives at least this many stars is then asked to rate in the store
  int minAcceptableRatingForFakePopup = 4;
  bool CheckRatingVersion = false;  // unused
  int RatingTestEnabled = 0;        // unused

  // Ads and shop
  std::string showNoAds = "false";    // "true" = no ads
  std::string GrantVIPJson;           // advertising ids of players who see no ads
  std::string listOfNetworkPartners;  // networks that pay players to install the game
  std::string saleTitleText = "TIER SALE";
  std::string AdditionalExcludedDevices;  // models that are too weak for ads
  bool AlwaysAllowAds = false;            // ignores showNoAds
  bool UseQvAds = false;                  // unused
  bool LogSuspiciousBanner = false;       // reports banners that open their page by themselves
  bool DelayAdsForNonOrganics = false;    // players who came through an ad have to win levels before they see ads, too
  bool sendADIssueTrackingEvent = false;
  bool sendAdRevenueEventToAttributionPartner = true;
  float delayTimeForAdSDKWakeUp = 10;       // seconds until the ad service starts
  float ImmersiveAdsLoadDelaySeconds = 10;  // seconds between requests for ads on billboards
  float AdRevenueEventThreshold = 0.02f;    // US dollars
  int showAdsLevel = 4;          // levels won before the first ad; also the gas that a player gets for watching one
  int showAdsLevelBanners = -1;  // the same for banners; −1 = as showAdsLevel
  int showAdsLevelIncent = 0;    // replaces showAdsLevel for players who were paid to install the game
  int timeBetweenInterstitials = 14;  // seconds
  int MaxAdRefetchDelay = 4;          // seconds; with 0, an ad that fails to load is requested again in every frame
  int adNetwork = 0;                  // an AdNetworkType
  int hideRewarded = 0;               // 1 = no rewarded ads
  int iapDoubleFirst = 1;             // 1 = doubles the gems of the first purchase
  int XDaysAdStart = 1;               // only logged
  int XGamesAdStart = 1;              // only logged
  int showAdsTimeMultiplierForIncentUsers = 3;  // players paid to install the game see ads this many times as often
  int maxConcurrentImmersiveAds = 3;            // on billboards in the city
  int bannerRefreshRate = 30;                   // unused
  int timeBetweenRewarded = 0;                  // unused
  int minRewardedVidCoins = 10;                 // unused
  int showAtt = 1;                              // unused
  int DelayAdSdkInit = 1;                       // unused

  // Analytics, notifications and device
  // The three daily reminders only appear if `tipLocTags` has more than nine texts, see NotificationsManager.cpp.
  bool showLunchNotifs = false;
  bool showNightNotifs = false;
  bool showEveningNotifs = false;
  bool LogEventsToMonitoring = true;        // see EventSendProbability
  bool sendExcludedEventsToAdjust = false;  // ignores excludedAdjustEventsJson
  bool DeviceInfoEnabled = false;           // stores facts about the device in the save data
  bool AndroidMemoryOptimizationEnabled = false;
  bool IOSMemoryOptimizationEnabled = false;
  bool SaveErrorLogKillswitch = false;                          // unused
  bool CloudSaveMergeKillswitch = false;                        // unused
  engine::OrderedMap<std::string, float> EventSendProbability;  // read from the JSON below
  std::string EventSendProbabilityJson = R"({"example_event": 0.1, "default_is_1": 1})";
  std::string excludedAdjustEventsJson =
      R"(["Ad View","Search","Achievement","View","Level Complete","Registration Complete","Add to Wishlist",)"
      R"("Push Opened","Add Shipping Info","Ad Click","Add to Cart","Checkout Start","View Promotion","Join Group",)"
      R"("Start Trial","Rating"])";
  std::string ANRDetectorConfig =
      R"({"anrCountUntilAdBlock": 2,"anrThresholdMs": 3500,"closeAppBeforeGoogleANR": true})";

  // Driving and online play
  int OnlineDisabled = 0;   // above 0 = nobody plays online; below 0 = players choose their region in the settings
  int cameraTest = 1;       // no effect: no scene has an intro camera
  int OnlineRoomSize = 16;  // players in a room, at most
  int OnlineLobbyZoneLocked = -1;  // unused
  int OnlinePropsEnabled = 1;      // 1 = a ball lies in the city
  int defaultRight = 1;            // unused
  int QualitySettings = 3;         // unused
  int DifficultyTest = -1;         // unused

  // Live events and the card game
  int K = 16;                         // how much one match can change a rating
  int iapStarterTest = 3;             // offers with another `abtest` aren't made
  int SalePurchaseGraceHours = 0;     // hours without offers after the player has bought one
  int NonSalePurchaseGraceHours = 0;  // hours without offers after any other purchase
  int LowCurrencyAmount = 27500;      // coins; players with fewer get other daily deals
  int churnTest = 0;                  // variant of an experiment with rules of the ChurnManager
  int FireChurn = 0;                  // above 0 = the player may stop playing, which starts rules of the ChurnManager
  int FirePayer = 0;                  // unused
  int FireChurnPayer = 0;             // above 0 = a paying player may stop playing
  int leaderboardBotMaxTrophyToMimic = 4000;       // unused
  int leaderboardBotMaxTrophyLoadoutToUse = 4000;  // unused
  int MaxMatchmakingPing = 100;                    // milliseconds
  float GeneralTrophyRangeSearchModifier = 1.5f;   // factor on the arena's range for an opponent's trophies
  float shopRareDiscoveryChance = 0.2f;            // unused
  float chestRareDiscoveryChance = 0.2f;           // chance that a card with `shopRareDiscovery` is drawn again
  float leaderboardBotTrophyMultiplier = 0.92f;    // unused
  bool AdditionalTrophiesForWinStreak = true;
  bool OnlyFaceUserCassettes = false;  // unused
  bool UseStorageForSaves = false;     // unused
  bool ShowRecommendedDecks = false;
  bool UsePinchTapes = true;    // unused
  bool UseUpgradeRoad = false;  // rewards on the trophy road also require critical levels
  bool AllowDailySpin = false;
  bool DisableXSub = false;                                       // unused
  bool RequireAuthToSetReferrer = false;                          // unused
  std::string GameLoopConfig;                                     // see DDAGameLoop
  std::string DisabledPlayerStaticInfoIDs = "[]";                 // ids of cards that can't be used in co-op matches
  std::string leaderboardBotNames = R"(["Ava","Milo","Nadia"])";  // unused

  // Races, rewards and chests
  int TempZoneUnlockSeconds = 120;  // unused
  int IsTrafficDisabled = 0;
  int UseAdditionalBundlesPrompt = 0;  // extra cars: 1 = asks before downloading; 0 = downloads even in the tutorial
  int IsCarDeformationDisabled = 0;
  int OnlineRaceFirstRewardBronzeKeys = 30;    // for LIVE_RACE_FIRST_REWARD_THRESHOLD wins in a day
  int OnlineRaceSecondRewardBronzeKeys = 100;  // for LIVE_RACE_SECOND_REWARD_THRESHOLD wins
  int OnlineRaceThirdRewardSilverKeys = 10;    // for LIVE_RACE_THIRD_REWARD_THRESHOLD wins
  int OnlineRaceCoinsReward = 1900;            // for every win
  int RacePassTierPurchaseDiamondCost = 150;
  int DailyChestUnlocks = 3;  // chests a day that open automatically, see AutoOpenChests
  bool UseNewShop2025 = true;
  bool TempZoneUnlockSwitchesRoom = false;  // no effect so far, see TemporaryZoneUnlocks.cpp
  bool AutoOpenChests = false;              // chests open automatically
};
FIELDS(RemoteValues, sendAdRevenueEventToAttributionPartner, prod_url, stage_url, forceUpdateVersion, stagingVersion,
       gameRatingLink, showAdsLevel, showAdsLevelBanners, showAdsLevelIncent, ShowRateDialog, bannerRefreshRate,
       timeBetweenRewarded, hideRewarded, minRewardedVidCoins, defaultRight, timeBetweenInterstitials, saleTitleText,
       showNoAds, showAtt, cameraTest, RatingTestEnabled, QualitySettings, DifficultyTest, OnlineDisabled,
       OnlineRoomSize, OnlineLobbyZoneLocked, OnlinePropsEnabled, adNetwork, screenSleepTime,
       DisabledPlayerStaticInfoIDs, showLunchNotifs, showNightNotifs, showEveningNotifs, CheckRatingVersion,
       shopRareDiscoveryChance, iapStarterTest, iapDoubleFirst, AdditionalTrophiesForWinStreak, leaderboardBotNames,
       leaderboardBotMaxTrophyToMimic, leaderboardBotTrophyMultiplier, leaderboardBotMaxTrophyLoadoutToUse,
       OnlyFaceUserCassettes, UseStorageForSaves, ShowRecommendedDecks, UsePinchTapes, SalePurchaseGraceHours,
       NonSalePurchaseGraceHours, chestRareDiscoveryChance, experimentMapping, LowCurrencyAmount, DelayAdSdkInit,
       FireChurn, FirePayer, FireChurnPayer, churnTest, RemotePopup, UseUpgradeRoad, AlwaysAllowAds,
       LogSuspiciousBanner, MaxAdRefetchDelay, AdRevenueEventThreshold, AllowDailySpin, LogEventsToMonitoring,
       EventSendProbabilityJson, CloudSaveSourceOfTruth, ForceConnCheckSuccess, UseQvAds, PingCooldown, GrantVIPJson,
       DisableXSub, UMPDebugModeDeviceIdentifiers, WaitForAllBundles, DeviceInfoEnabled, BundleFailoverAnalyticsEnabled,
       AndroidMemoryOptimizationEnabled, IOSMemoryOptimizationEnabled, K, TutorialList, RequireAuthToSetReferrer,
       AdditionalExcludedDevices, RemoteAssetBundles, SanityCheck, NetInfoDisableWebcheck, ANRDetectorConfig,
       XDaysAdStart, XGamesAdStart, DelayAdsForNonOrganics, delayTimeForAdSDKWakeUp,
       showAdsTimeMultiplierForIncentUsers, sendADIssueTrackingEvent, listOfNetworkPartners, GameLoopConfig,
       maxConcurrentImmersiveAds, ImmersiveAdsLoadDelaySeconds, SaveConfig, sendExcludedEventsToAdjust,
       excludedAdjustEventsJson, SaveErrorLogKillswitch, CloudSaveMergeKillswitch, minAcceptableRatingForFakePopup,
       askLaterDaysForReviewPopup, minimumSpace, TempZoneUnlockSeconds, IsTrafficDisabled, UseAdditionalBundlesPrompt,
       UseNewShop2025, TempZoneUnlockSwitchesRoom, IsCarDeformationDisabled, OnlineRaceFirstRewardBronzeKeys,
       OnlineRaceSecondRewardBronzeKeys, OnlineRaceThirdRewardSilverKeys, OnlineRaceCoinsReward,
       RacePassTierPurchaseDiamondCost, AutoOpenChests, DailyChestUnlocks, MaxMatchmakingPing,
       GeneralTrophyRangeSearchModifier)
static_assert(engine::ListsEveryField<RemoteValues, 1>(), "all but EventSendProbability are listed");

std::string RemoteKeyOf(std::string_view member);  // the name of its remote value

RemoteValues& Remote();  // returns the defaults until the game has started
