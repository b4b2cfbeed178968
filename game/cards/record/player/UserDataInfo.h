#pragma once
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/player/ChurnTracker.h"
#include "game/cards/record/player/PublicProfile.h"
#include "game/cards/record/player/TutorialProgress.h"
#include "game/cards/record/player/UserRecords.h"
#include "game/shared/shop/ads/popups/CinemaReward.h"

struct PlayerInfoStatic;

// A card and the level at which it plays.
struct CardAndLevel {
  const PlayerInfoStatic* Item1 = nullptr;
  int Item2 = 0;
};

// The same as it is stored: of the card only its id.
struct StoredCard {
  int id = 0;
};
FIELDS(StoredCard, id)
struct StoredCardAndLevel {
  StoredCard Item1;
  int Item2 = 0;
};
FIELDS(StoredCardAndLevel, Item1, Item2)

// A special event that the player has entered.
struct UserSpecialEventsData {
  int totalWin = 0, totalLose = 0;
  int maxWins = 0, maxLoses = 0;  // the event ends at either
  int totalMatches = 0;
  bool retired = false;
  int totalRetry = 0;
  std::vector<int> rewardProgress;  // wins whose reward he has claimed
  std::string lastUniqueID;         // which instance of the event it is
  int uniqueEventID = 0;            // its pictures
  std::vector<int> aiOpponentProfileID;
  std::vector<StoredCardAndLevel> playerRosterAndLevel;
  std::vector<bool> rosterFeaturedStatus;  // for each card of that roster
};
FIELDS(UserSpecialEventsData, totalWin, totalLose, maxWins, maxLoses, totalMatches, retired, totalRetry, rewardProgress,
       lastUniqueID, uniqueEventID, aiOpponentProfileID, playerRosterAndLevel, rosterFeaturedStatus)

// What he has reached in a season that is not the present one, see SeasonsLeft. UserDataSeason.cpp fills each member
// when the season is left, and takes it back.
struct LeftCardSeason {
  int season = 0;
  bool pass = false;
  int points = 0, pointsToday = 0;
  int64_t dayTimestampTicks = 0;
  std::vector<int> freeProgress, premiumProgress;
  std::vector<int> checkIns;
  int64_t lastCheckInTicks = 0;
  int trophies = 0;
  std::vector<int> trophyRewards;
  int coinsBanked = 0;  // paid for tiers beyond the last one
  int coopGames = 0;    // games for two that were left that day
};
FIELDS(LeftCardSeason, season, pass, points, pointsToday, dayTimestampTicks, freeProgress, premiumProgress, checkIns,
       lastCheckInTicks, trophies, trophyRewards, coinsBanked, coopGames)

// The experience that each level needs, and what upgrades and experience add to the cards. From the content.
struct UserExp {
  std::vector<int> expLevels;
  float expModifier = 0, critModifier = 0;
};
FIELDS(UserExp, expLevels, expModifier, critModifier)

// All that the card game stores of its player. Change it through UserData, which saves it and tells others. The
// defaults here are for fields that a stored text lacks; UserData sets those of a new player. Ticks are UTC, of 100 ns.
// A member is stored under its name: it can't be renamed.
struct UserDataInfo {
  // Name and account
  std::string nickname;
  std::optional<std::string> firebaseUniqueId;  // of his account; the player may have chosen it: never a path or key
  bool paidForNameChange = false;
  std::string countryIcon;
  std::optional<std::string> photonId;  // in rooms and among friends
  std::string photonKey;                // proves that it is his, see RoomSession::Connect

  // Matches and quests
  int arena = 0, winCount = 0, winStreak = 0, dailyWinCount = 0;
  int coopModeCount = 0, maxCoopMode = 0;  // games for two: left, and after a refill
  std::string lastCoopModeTicks;
  int goalTarget = 0;  // the points that he has for the crowd chest
  int64_t dailyWinTimestampTicks = 0;
  int lossCount = 0, easyMatchupsRemaining = 0;
  int currentChest = 0, totalChests = 0;  // his place in `chestCycle` (MatchRewards.cpp); how many he has opened
  int currentDailyQuestSet = 0, currentWeeklyQuestSet = 0;
  int cpuGKLevel = 0;

  // What he has
  int freemiumCurrency = 0, premiumCurrency = 0;  // coins, gems
  int experiencePoints = 0;
  std::vector<int> arenaTrophies;
  std::vector<int> trophyRewardsProgress;
  std::optional<OrderedMap<EventID, UserSpecialEventsData>> userSpecialEventsData;  // with a marker: see EachEntry
  OrderedMap<std::string, int> userSpecialEventsHistory;  // how often he entered each instance
  std::vector<UserSpecialEventsData> eventsLeft;          // another one took their place before they were finished
  float upgradeModifier = 0;
  int eventTickets = 0;

  // What he has bought and was offered
  std::vector<std::string> purchasedIapItems, offeredIapItems, offeredIapCollectionItems, purchasedUniqueIapIds;

  // First steps, as older versions stored them: see tutorialProgress
  int tut1Complete = 0, tut2Complete = 0, tut3Complete = 0, coopTutComplete = 0, skipUpgradeTut = 0, skipQuestTut = 0;

  // The season's pass
  std::vector<int> battlePassFreeProgress, battlePassPremiumProgress;
  bool isVip = false;
  int lastRolloverFinished = 0;  // the season that was last properly begun: what he has reached in it is never doubted
  int currentBattlePassSeason = 0, battlePassPoints = 0, battlePassPointsToday = 0;
  int64_t battlePassDayTimestampTicks = 0;
  std::vector<LeftCardSeason> seasonsLeft;
  int seasonOfClock = 0;  // the clock's season when that was first behind his own; 0: it is not behind

  int discordGrantClaimed = 0, redditGrantClaimed = 0, whatsappGrantClaimed = 0, tiktokGrantClaimed = 0;
  UserRecords userRecords;
  int64_t boostTimeStampTicks = 0;
  int boostCount = 0;
  int64_t exchangeTimeStampTicks = 0;
  int exchangeCount = 0;
  TutorialProgress tutorialProgress;

  // How he looks
  std::vector<int> unlockedEmotes, currentEmotes, unlockedAvatars;  // -1 among the current ones: an empty slot
  int currentAvatar = 0;

  std::vector<std::string> redeemedPromoCode;
  std::vector<int> dailyCheckInProgress;
  int64_t lastDailyCheckInTicks = 0, lastGameOpenInTicks = 0;
  float versionPlayed = 0;
  OrderedMap<std::string, int> eventPoints;
  OrderedMap<std::string, std::vector<int>> pointEventProgress;
  std::string regionPref, lastConnectedRegion;
  bool powerSavingEnabled = false;

  // Friends
  std::vector<std::string> friendPhotonIDs, outgoingFriendRequests;
  OrderedMap<std::string, PublicProfile> outgoingBotFriendRequestPhotonIdToPp;

  ChurnTracker churnTracker;
  std::string referer;
  std::vector<std::string> claimedReferrals;
  int64_t lastDailySpinTicks = 0;
  bool manuallySetPowersave = false;
  std::vector<int> unlockedPerks;
  std::optional<OrderedMap<int, int>> selectedPerks;  // selectedPerksNew as older versions stored it
  std::vector<int> selectedPerksNew;

  // The cinema
  std::optional<std::vector<CinemaReward>> cinemaEntries;
  int currentCinemaUid = 0, currentCinemaIndex = 0, currentCinemaTheme = 0, cinemaPathsRemaining = 0;
  int64_t lastCinemaReset = 0, nextCinemaReset = 0;
  bool isFirstCinema = true, hasSeenCinema = false;

  int selectedRoster = -1;  // the line-up that he plays with; −1: he has not chosen one since it is stored here
  int firstPlayerCardCount = 0, chestUnlocksToday = 0;
  int64_t nextDailyChestResetTicks = 0;
  std::vector<std::string> grantedOrders;                     // granted, but not yet confirmed to the store
  OrderedMap<int, int> TrophySeasonRecords{{markerKey, -1}};  // the most trophies of each season

  bool operator==(const UserDataInfo& other) const;  // the same text
};
FIELDS(UserDataInfo, nickname, firebaseUniqueId, paidForNameChange, countryIcon, photonId, arena, winCount, winStreak,
       dailyWinCount, coopModeCount, maxCoopMode, lastCoopModeTicks, goalTarget, dailyWinTimestampTicks, lossCount,
       easyMatchupsRemaining, currentChest, totalChests, currentDailyQuestSet, currentWeeklyQuestSet, cpuGKLevel,
       freemiumCurrency, premiumCurrency, experiencePoints, arenaTrophies, trophyRewardsProgress, userSpecialEventsData,
       userSpecialEventsHistory, upgradeModifier, eventTickets, purchasedIapItems, offeredIapItems,
       offeredIapCollectionItems, purchasedUniqueIapIds, tut1Complete, tut2Complete, tut3Complete, coopTutComplete,
       skipUpgradeTut, skipQuestTut, battlePassFreeProgress, battlePassPremiumProgress, isVip, lastRolloverFinished,
       currentBattlePassSeason, battlePassPoints, battlePassPointsToday, battlePassDayTimestampTicks,
       discordGrantClaimed, redditGrantClaimed, whatsappGrantClaimed, tiktokGrantClaimed, userRecords,
       boostTimeStampTicks, boostCount, exchangeTimeStampTicks, exchangeCount, tutorialProgress, unlockedEmotes,
       currentEmotes, unlockedAvatars, currentAvatar, redeemedPromoCode, dailyCheckInProgress, lastDailyCheckInTicks,
       lastGameOpenInTicks, versionPlayed, eventPoints, pointEventProgress, regionPref, lastConnectedRegion,
       powerSavingEnabled, friendPhotonIDs, outgoingFriendRequests, outgoingBotFriendRequestPhotonIdToPp, churnTracker,
       referer, claimedReferrals, lastDailySpinTicks, manuallySetPowersave, unlockedPerks, selectedPerks,
       selectedPerksNew, cinemaEntries, currentCinemaUid, currentCinemaIndex, currentCinemaTheme, cinemaPathsRemaining,
       lastCinemaReset, nextCinemaReset, isFirstCinema, hasSeenCinema, selectedRoster, firstPlayerCardCount,
       chestUnlocksToday, nextDailyChestResetTicks, grantedOrders, TrophySeasonRecords, seasonsLeft, seasonOfClock,
       eventsLeft, photonKey)
