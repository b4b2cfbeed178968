#pragma once
#include "engine/base/EveryField.h"

// Values that the publisher can change after the release, with their defaults. Each is read once per run from the
// remote value of the same name; RemoteConfiguration.cpp lists the exceptions. Some have no effect so far, so search
// for a name before you rely on it.
struct RemoteValues {
  // Versions, start-up and content
  std::string prod_url, stage_url, stagingVersion;
  double forceUpdateVersion = 0;  // older versions must update; 0 = none
  bool WaitForAllBundles = true, BundleFailoverAnalyticsEnabled = true;
  std::string RemoteAssetBundles;  // the content catalogue
  int TutorialList = 0;
  bool CloudSaveSourceOfTruth = false, ForceConnCheckSuccess = false;
  bool NetInfoDisableWebcheck = false;  // uses the device's clock instead of a trusted time
  int PingCooldown = 2;                 // seconds
  int64_t minimumSpace = 5'242'880;     // bytes that must be free
  int64_t SanityCheck = 0;
  int screenSleepTime = -1;  // −1 = never, −2 = as set in the system
  std::string experimentMapping, SaveConfig, RemotePopup, UMPDebugModeDeviceIdentifiers;

  // Rating
  std::string gameRatingLink;
  int64_t ShowRateDialog = 0;  // the zone that a player must have reached
  int askLaterDaysForReviewPopup = 2, minAcceptableRatingForFakePopup = 4;
  bool CheckRatingVersion = false;
  int RatingTestEnabled = 0;

  // Ads and shop
  std::string showNoAds = "false", GrantVIPJson, listOfNetworkPartners, saleTitleText = "TIER SALE",
              AdditionalExcludedDevices;
  bool AlwaysAllowAds = false, UseQvAds = false, LogSuspiciousBanner = false, DelayAdsForNonOrganics = false,
       sendADIssueTrackingEvent = false, sendAdRevenueEventToAttributionPartner = true;
  float delayTimeForAdSDKWakeUp = 10, ImmersiveAdsLoadDelaySeconds = 10;  // seconds
  float AdRevenueEventThreshold = 0.02f;                                  // US dollars
  int showAdsLevel = 4;          // levels won before the first ad; also the gas that a player gets for watching one
  int showAdsLevelBanners = -1;  // the same for banners; −1 = as showAdsLevel
  int showAdsLevelIncent = 0;    // replaces showAdsLevel for players who were paid to install the game
  int timeBetweenInterstitials = 14;  // seconds
  int MaxAdRefetchDelay = 4;          // seconds; with 0, an ad that fails to load is requested again in every frame
  int adNetwork = 0;                  // an AdNetworkType
  int hideRewarded = 0, iapDoubleFirst = 1, XDaysAdStart = 1, XGamesAdStart = 1,
      showAdsTimeMultiplierForIncentUsers = 3, maxConcurrentImmersiveAds = 3, bannerRefreshRate = 30,
      timeBetweenRewarded = 0, minRewardedVidCoins = 10, showAtt = 1, DelayAdSdkInit = 1;

  // Analytics, notifications and device
  // The first three have no effect until further texts are added: see the end of NotificationsManager.cpp.
  bool showLunchNotifs = false, showNightNotifs = false, showEveningNotifs = false, LogEventsToMonitoring = true,
       sendExcludedEventsToAdjust = false, DeviceInfoEnabled = false, AndroidMemoryOptimizationEnabled = false,
       IOSMemoryOptimizationEnabled = false, SaveErrorLogKillswitch = false, CloudSaveMergeKillswitch = false;
  engine::OrderedMap<std::string, float> EventSendProbability;  // read from the JSON below
  std::string EventSendProbabilityJson = R"({"example_event": 0.1, "default_is_1": 1})";
  std::string excludedAdjustEventsJson =
      R"(["Ad View","Search","Achievement","View","Level Complete","Registration Complete","Add to Wishlist",)"
      R"("Push Opened","Add Shipping Info","Ad Click","Add to Cart","Checkout Start","View Promotion","Join Group",)"
      R"("Start Trial","Rating"])";
  std::string ANRDetectorConfig =
      R"({"anrCountUntilAdBlock": 2,"anrThresholdMs": 3500,"closeAppBeforeGoogleANR": true})";

  // Driving and online play
  int OnlineDisabled = 0;  // above 0 = nobody plays online; below 0 = players choose their region in the settings
  int cameraTest = 1, OnlineRoomSize = 16, OnlineLobbyZoneLocked = -1, OnlinePropsEnabled = 1, defaultRight = 1,
      QualitySettings = 3, DifficultyTest = -1;

  // Live events and the card game
  int K = 16;  // how much one match can change a rating
  int iapStarterTest = 3, SalePurchaseGraceHours = 0, NonSalePurchaseGraceHours = 0, LowCurrencyAmount = 27500,
      churnTest = 0, FireChurn = 0, FirePayer = 0, FireChurnPayer = 0, leaderboardBotMaxTrophyToMimic = 4000,
      leaderboardBotMaxTrophyLoadoutToUse = 4000,
      MaxMatchmakingPing = 100;                   // milliseconds
  float GeneralTrophyRangeSearchModifier = 1.5f;  // factor on the arena's range for an opponent's trophies
  float shopRareDiscoveryChance = 0.2f, chestRareDiscoveryChance = 0.2f, leaderboardBotTrophyMultiplier = 0.92f;
  bool AdditionalTrophiesForWinStreak = true, OnlyFaceUserCassettes = false, UseStorageForSaves = false,
       ShowRecommendedDecks = false, UsePinchTapes = true, UseUpgradeRoad = false, AllowDailySpin = false,
       DisableXSub = false, RequireAuthToSetReferrer = false;
  // The cards in DisabledPlayerStaticInfoIDs are only kept out of co-op matches.
  std::string GameLoopConfig, DisabledPlayerStaticInfoIDs = "[]", leaderboardBotNames = R"(["Ava","Milo","Nadia"])";

  // Races, rewards and chests
  int TempZoneUnlockSeconds = 120, IsTrafficDisabled = 0, UseAdditionalBundlesPrompt = 0, IsCarDeformationDisabled = 0,
      OnlineRaceFirstRewardBronzeKeys = 30, OnlineRaceSecondRewardBronzeKeys = 100,
      OnlineRaceThirdRewardSilverKeys = 10, OnlineRaceCoinsReward = 1900, RacePassTierPurchaseDiamondCost = 150,
      DailyChestUnlocks = 3;
  bool UseNewShop2025 = true, TempZoneUnlockSwitchesRoom = false, AutoOpenChests = false;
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
