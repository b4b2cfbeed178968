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

// CardAndLevel as it is stored, with only the id of the card.
struct StoredCard {
  int id = 0;
};
FIELDS(StoredCard, id)
struct StoredCardAndLevel {
  StoredCard Item1;
  int Item2 = 0;
};
FIELDS(StoredCardAndLevel, Item1, Item2)

// The player's progress in a special event.
struct UserSpecialEventsData {
  int totalWin = 0, totalLose = 0;
  int maxWins = 0, maxLoses = 0;  // the event ends when either is reached
  int totalMatches = 0;
  bool retired = false;
  int totalRetry = 0;
  std::vector<int> rewardProgress;  // numbers of wins for which the reward was claimed
  std::string lastUniqueID;         // identifies the run of the event
  int uniqueEventID = 0;            // its `eventGraphicIndex`
  std::vector<int> aiOpponentProfileID;
  std::vector<StoredCardAndLevel> playerRosterAndLevel;
  std::vector<bool> rosterFeaturedStatus;  // for each card of that roster
};
FIELDS(UserSpecialEventsData, totalWin, totalLose, maxWins, maxLoses, totalMatches, retired, totalRetry, rewardProgress,
       lastUniqueID, uniqueEventID, aiOpponentProfileID, playerRosterAndLevel, rosterFeaturedStatus)

// The player's progress in a season other than the current one, in case they return to it. See OtherSeasons.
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
  int coinsBanked = 0;  // already paid from the bonus bank, for tiers beyond the last one
  int coopGames = 0;    // co-op matches that were left that day
};
FIELDS(LeftCardSeason, season, pass, points, pointsToday, dayTimestampTicks, freeProgress, premiumProgress, checkIns,
       lastCheckInTicks, trophies, trophyRewards, coinsBanked, coopGames)

// From the content: the experience that each level needs, and how much upgrades and experience add to the player's
// multipliers.
struct UserExp {
  std::vector<int> expLevels;
  float expModifier = 0, critModifier = 0;
};
FIELDS(UserExp, expLevels, expModifier, critModifier)

// The player's save data for the card game. Cards, chests and some others have files of their own. Change it through
// UserData, which saves it and raises events. The defaults here are for fields that are missing in a save file;
// UserData sets those of a new player. Ticks are UTC, in units of 100 ns. Members are stored by name, so they can't be
// renamed.
struct UserDataInfo {
  // Name and account
  std::string nickname;
  // The player may have chosen this id, so never use it in a path or as a key.
  std::optional<std::string> firebaseUniqueId;
  bool paidForNameChange = false;
  std::string countryIcon;
  std::optional<std::string> photonId;  // id in online rooms and for friends
  std::string photonKey;                // proves that the id belongs to the player, see RoomSession::Connect

  // Matches and quests
  int arena = 0, winCount = 0, winStreak = 0, dailyWinCount = 0;
  int coopModeCount = 0;  // how many co-op matches are left
  int maxCoopMode = 0;    // how many there are after a refill
  std::string lastCoopModeTicks;
  int goalTarget = 0;  // the player's points for the crowd chest (GoalChest)
  int64_t dailyWinTimestampTicks = 0;
  int lossCount = 0, easyMatchupsRemaining = 0;
  int currentChest = 0;  // index in `chestCycle` (MatchRewards.cpp)
  int totalChests = 0;   // number of opened chests
  int currentDailyQuestSet = 0, currentWeeklyQuestSet = 0;
  int cpuGKLevel = 0;

  // Currencies and progress
  int freemiumCurrency = 0;  // coins
  int premiumCurrency = 0;   // gems
  int experiencePoints = 0;
  std::vector<int> arenaTrophies;
  std::vector<int> trophyRewardsProgress;
  std::optional<OrderedMap<EventID, UserSpecialEventsData>> userSpecialEventsData;  // has a marker, see ForEachEntry
  OrderedMap<std::string, int> userSpecialEventsHistory;  // how often the player entered each run
  std::vector<UserSpecialEventsData> eventsLeft;  // entries for events that another one has replaced, the newest last
  float upgradeModifier = 0;
  int eventTickets = 0;

  // Purchases and offers
  std::vector<std::string> purchasedIapItems, offeredIapItems, offeredIapCollectionItems, purchasedUniqueIapIds;

  // Guides, as older versions stored them; see tutorialProgress
  int tut1Complete = 0, tut2Complete = 0, tut3Complete = 0, coopTutComplete = 0, skipUpgradeTut = 0, skipQuestTut = 0;

  // The season pass
  std::vector<int> battlePassFreeProgress, battlePassPremiumProgress;
  bool isVip = false;
  // The last season begun by NewSeason() or BeginFirstSeason(). Its progress is never taken for an older season's.
  int lastRolloverFinished = 0;
  int currentBattlePassSeason = 0, battlePassPoints = 0, battlePassPointsToday = 0;
  int64_t battlePassDayTimestampTicks = 0;
  std::vector<LeftCardSeason> seasonsLeft;
  int seasonOfClock = 0;  // the clock's season when it first fell behind the player's; 0 if it isn't behind

  int discordGrantClaimed = 0, redditGrantClaimed = 0, whatsappGrantClaimed = 0, tiktokGrantClaimed = 0;
  UserRecords userRecords;
  int64_t boostTimeStampTicks = 0;
  int boostCount = 0;
  int64_t exchangeTimeStampTicks = 0;
  int exchangeCount = 0;
  TutorialProgress tutorialProgress;

  // Cosmetics
  std::vector<int> unlockedEmotes, currentEmotes, unlockedAvatars;  // -1 in currentEmotes: an empty slot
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

  // The cinema: a path of rewards, each for watching an ad
  std::optional<std::vector<CinemaReward>> cinemaEntries;
  int currentCinemaUid = 0, currentCinemaIndex = 0, currentCinemaTheme = 0, cinemaPathsRemaining = 0;
  int64_t lastCinemaReset = 0, nextCinemaReset = 0;
  bool isFirstCinema = true, hasSeenCinema = false;

  int selectedRoster = -1;  // the selected line-up; −1: still stored in the preferences
  int firstPlayerCardCount = 0, chestUnlocksToday = 0;
  int64_t nextDailyChestResetTicks = 0;
  std::vector<std::string> grantedOrders;                     // granted, but not yet confirmed to the store
  OrderedMap<int, int> TrophySeasonRecords{{markerKey, -1}};  // the highest number of trophies in each season

  bool operator==(const UserDataInfo& other) const;  // compares the stored text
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
