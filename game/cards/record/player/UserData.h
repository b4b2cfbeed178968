#pragma once
#include "game/cards/record/player/RewardInfos.h"
#include "game/cards/record/player/UserDataInfo.h"

class LeaderboardController;
class NicknameController;
class Session;
struct IAPItem;
struct MatchData;
struct SpecialEventInfo;
enum class ChestOrigin : int;
enum class MatchResult : int;
enum class QuestCategory : int;

// How a change of season affects the player. If the clock was ahead before, `oldSeason` can be later than `newSeason`.
struct NewSeasonInfo {
  int oldTrophy = 0, oldSeason = 0, newTrophy = 0, newSeason = 0;
  int coinsBanked = 0;  // paid for tiers of the season pass beyond the last one
};

// Something that the player has just been given. RecordNotices.cpp passes it to the screen that shows it.
struct Granted {
  int coins = 0, gems = 0, eventTickets = 0;
  std::vector<int> emotes, avatars;
  const PlayerInfoStatic* card = nullptr;
  int copies = 0;
  std::string title, text;  // the default title is used if there is none
  Action<> seen;            // called when the popup closes; if it shows several gifts, only the first one's is called
};

// Keeps the player's save data for the card game. Check FinishedLoading() first, then use Instance. Changes raise
// events, and are saved together at the end of the frame. Some names differ from the words that players read:
//   freemium, premium currency: coins, gems
//   battle pass, VIP: the season pass. Its points are called hearts.
//   tower, in some names player: a card; roster: a line-up; wave: a street that was fed in a co-op match
//   goal: the crowd chest, which fills up with points from co-op matches
class UserData : public Component {
 public:
  using RecordCategory = ::RecordCategory;
  using NewSeasonInfo = ::NewSeasonInfo;
  enum class Currency { Coins, Gems, Tickets };

  static constexpr int newPlayerCoins = 100, newPlayerGems = 30;
  // The limit for each currency, low enough to add a reward without an overflow.
  static constexpr int maxCurrency = 2'000'000'000;
  static constexpr int maxDailyWinCount = 20;
  static constexpr int duplicateEmoteGems = 25, duplicateAvatarGems = 25;

  static inline Ref<UserData> Instance;
  static bool FinishedLoading() { return Instance && Instance->finishedLoading; }
  UserDataInfo userDataInfo;                            // code that changes it directly must call SaveUserData
  ::Session* Session() const { return session.get(); }  // lasts until the program ends

  static inline Event<> OnFinishedLoading;
  static inline Event<int> OnFreemiumChange, OnPremiumChange;  // the new number of coins, or of gems
  static inline Event<int> OnFreemiumDiff;                     // new number of coins minus the old one
  static inline Event<int> OnExperienceChange;
  static inline Event<> OnTrophyChange;
  static inline Event<const std::string&> OnNameChange;
  static inline Event<bool> OnVipChange;    // whether the player has the season pass
  static inline Event<> OnTourChange;       // SetArena() was called, perhaps with the same arena
  static inline Event<int> OnArenaChanged;  // the number of trophies has moved the player to another arena
  static inline Event<EventID> OnSpecialEventDataChange;
  static inline Event<float> OnUpgradeModifierChanged;
  static inline Event<bool> OnEventTicketChange;  // whether the player has any tickets
  static inline Event<> OnTicketSeen;             // the player has closed the popup about a new ticket
  static inline Event<> OnBattlePassChange, OnTrophyRewardChange, OnExchangeCountChange;
  static inline Event<int> OnAvatarChange;  // passes the player's total trophies, not the avatar
  static inline Event<> OnEmoteChange, OnPointEventChange;
  static inline Event<int> OnGoalProgressChange;
  static inline Event<bool> OnPowerPreferenceChanged;
  static inline Event<> OnNewSeason;
  static inline Event<> OnSeasonOver;  // the next season is due; the menu starts it, if it is open
  // The menu shows these, if it is open. See RecordNotices.cpp.
  static inline Event<const Granted&> OnGranted;
  static inline Event<const std::string&> OnNotice;  // a text for a toast
  static inline Event<bool> OnNewCosmetic;           // true for an avatar, false for an emote

  // Saving and loading (UserData.cpp). There is no copy in the cloud, so parameters about Firebase are ignored.
  void SaveUserData(bool uploadToFirebase);
  void LoadUserData(bool downloadFromFirebase, bool forceDownload);  // reads the file again
  // SetUserDataFromJson() replaces the data in memory. SaveUserDataFromJson() only replaces the file.
  static void SetUserDataFromJson(const std::string& json);
  static std::string GetUserDataJson();
  static void SaveUserDataFromJson(const std::string& json, bool uploadToFirebase);
  static void SaveUserDataFromJsonStorageController(const std::string& json, bool saveEvenIfDownloadingFromCloud);
  bool EqualsUserData(const UserDataInfo& otherInfo, std::string& message) const;
  void InvokeListeners();  // raises the events for coins, gems and the name
  OrderedMap<EventID, UserSpecialEventsData>& UserSpecialEventsDataDict();  // created if it is missing
  static void SendSlackNotificationIfBattlePassDisappeared();
  static void UpdateBattlePassOnFirebaseMonitoringDb();  // tells the developers who has the pass
  static void TestUserJson();                            // for testers: loads sample data
  void ResetOverrides();
  // Overrides for testers. Matches don't use them so far.
  int playerAtkOverride = 0, playerDefOverride = 0, AIAtkOverride = 0, AIDefOverride = 0;
  bool ForceUsingHeuristicAI = false, ForceUsingHeuristicAIOnAllTowers = false, HeuristicAITakesOverRecording = false;
  Ref<LeaderboardController> lbController;
  Ref<NicknameController> nicknameController;

  // Counters and currencies (UserDataCounters.cpp)
  bool Pay(Currency currency, int price);    // returns false and changes nothing if the player can't afford it
  void Give(Currency currency, int amount);  // anything above `maxCurrency` is lost
  int FreemiumCurrency() const { return userDataInfo.freemiumCurrency; }
  void SetFreemiumCurrency(int coins);
  int PremiumCurrency() const { return userDataInfo.premiumCurrency; }
  void SetPremiumCurrency(int gems);
  int EventTickets() const { return userDataInfo.eventTickets; }
  void SetEventTickets(int tickets);
  void CheckEventTickets() { OnEventTicketChange.Raise(EventTickets() > 0); }
  int WinCount() const { return userDataInfo.winCount; }
  void SetWinCount(int value) { Store(userDataInfo.winCount, value); }
  int WinStreak() const { return userDataInfo.winStreak; }
  void SetWinStreak(int value) { Store(userDataInfo.winStreak, value); }
  int LossCount() const { return userDataInfo.lossCount; }
  void SetLossCount(int value) { Store(userDataInfo.lossCount, value); }
  int MatchCount() const { return WinCount() + LossCount(); }
  // How many matches a new player plays before offers appear. Guides depend on the number of wins instead, see
  // tools/cards/data/guides.py.
  static constexpr int offersAfter = 4;
  static constexpr int passOfferAfter = 11;  // the offer of the season pass
  bool IsNewcomer() const { return MatchCount() < offersAfter; }
  int DailyWinCount() const { return userDataInfo.dailyWinCount; }
  void SetDailyWinCount(int value);  // starts again with 1 on a new day
  float WinRatio() const;            // percent
  // The chest for the next win, as an index in `chestCycle` (MatchRewards.cpp).
  int CurrentChest() const { return userDataInfo.currentChest; }
  void SetCurrentChest(int value) { Store(userDataInfo.currentChest, value); }
  void SetSelectedRoster(int value) { Store(userDataInfo.selectedRoster, value); }
  int TotalChests() const { return userDataInfo.totalChests; }
  void SetTotalChests(int value) { Store(userDataInfo.totalChests, value); }
  int CurrentDailyQuestSet() const { return userDataInfo.currentDailyQuestSet; }
  void SetCurrentDailyQuestSet(int value) { Store(userDataInfo.currentDailyQuestSet, value); }
  int CurrentWeeklyQuestSet() const { return userDataInfo.currentWeeklyQuestSet; }
  void SetCurrentWeeklyQuestSet(int value) { Store(userDataInfo.currentWeeklyQuestSet, value); }
  int CpuGKLevel() const { return userDataInfo.cpuGKLevel; }
  void SetCpuGKLevel(int value) { Store(userDataInfo.cpuGKLevel, value); }
  int Arena() const { return userDataInfo.arena; }
  void SetArena(int value) { Store(userDataInfo.arena, value, OnTourChange); }
  // Boosts. A player who watches an ad gets more for the next win.
  int BoostCount() const { return userDataInfo.boostCount; }
  void SetBoostCount(int value);
  void ResetDailyBoostLimit();
  static inline bool isBoostAvailable = false;  // for match reports: whether the player was offered a boost
  // Exchanges of two cards for another one. Their number per day is limited.
  int ExchangeCount() const { return userDataInfo.exchangeCount; }
  void SetExchangeCount(int value);  // a count of 1 also saves the time, as it is the first of the day
  void ResetExchangeCount();         // does nothing until the next day
  static bool PowerSaveEnabled() { return Instance && Instance->userDataInfo.powerSavingEnabled; }
  static void SetPowerSaveEnabled(bool on);
  ::ChurnTracker& ChurnTracker() { return userDataInfo.churnTracker; }
  ::TutorialProgress& TutorialProgress() { return userDataInfo.tutorialProgress; }

  // Names and the account (UserDataAccount.cpp)
  const std::string& Nickname() const { return userDataInfo.nickname; }
  void SetNickname(const std::string& newNick);
  static std::string SanitizeNickname(const std::string& nickname);
  static std::string SanitizeInvisChars(const std::string& str);
  // Claims the name for the player. Passes on whether somebody else has it, and a UsernameFetchError (always NoError).
  void UsernameTaken(const std::string& username, Action<bool, int> returnAction);
  const std::string& GetLeaderboardUID() const { return Nickname(); }
  bool FirebaseIDExists() const { return !userDataInfo.firebaseUniqueId.value_or("").empty(); }
  static bool AccountExists();
  static void SetAccountExists(bool exists);
  static bool AutoLogin();
  static void SetAutoLogin(bool on);
  static std::string UserEmail();
  static void SetUserEmail(const std::string& email);
  static std::string UserUID();
  static void SetUserUID(const std::string& uid);
  static std::string SocialID();
  static void SetSocialID(const std::string& id);

  // Emotes and avatars (UserDataCosmetics.cpp)
  const std::vector<int>& CurrentEmotes() const { return userDataInfo.currentEmotes; }
  void SetCurrentEmotes(std::vector<int> emotes);
  const std::vector<int>& UnlockedEmotes() const { return userDataInfo.unlockedEmotes; }
  void SetUnlockedEmotes(std::vector<int> emotes);
  bool UnlockEmote(int emoteDBIdx, bool grantRewardIfDuplicate);  // true when it is new
  bool SwapCurrentEmote(int currentEmoteToSwap, int newEmote);
  int CurrentAvatar() const { return userDataInfo.currentAvatar; }
  void SetCurrentAvatar(int avatar);
  const std::vector<int>& UnlockedAvatars() const { return userDataInfo.unlockedAvatars; }
  void SetUnlockedAvatars(std::vector<int> avatars);
  bool UnlockAvatar(int avatarIdx, bool grantRewardIfDuplicate);
  bool lastCosmeticWasDuplicate = false;  // set by UnlockEmote() and UnlockAvatar()

  // Purchases, offers and flags (UserDataMarks.cpp)
  const std::vector<std::string>& PurchasedIapItems() const { return userDataInfo.purchasedIapItems; }
  void SetPurchasedIapItems(std::vector<std::string> ids) { Store(userDataInfo.purchasedIapItems, std::move(ids)); }
  const std::vector<std::string>& OfferedIapItems() const { return userDataInfo.offeredIapItems; }
  void SetOfferedIapItems(std::vector<std::string> ids) { Store(userDataInfo.offeredIapItems, std::move(ids)); }
  const std::vector<std::string>& OfferedIapCollectionItems() const { return userDataInfo.offeredIapCollectionItems; }
  void SetOfferedIapCollectionItems(std::vector<std::string> ids) {
    Store(userDataInfo.offeredIapCollectionItems, std::move(ids));
  }
  int GetPurchaseCount(const IAPItem* iapItem) const;
  int GetUniqueIdPurchaseCount(const std::string& uniqueIapId) const;
  void AddPurchasedItem(const IAPItem& iapItem);
  bool IapItemHasBeenOffered(const IAPItem& product) const;
  void AddOfferedIapItem(const IAPItem& product, bool checkForExisting);
  void ResetIapSaleCollection() { SetOfferedIapCollectionItems({}); }
  bool HasReceivedCheckInReward(int uniqueID) const;
  bool RequestDailyCheckInReward(const DailyCheckInRewardInfo& rewardInfo, int checkInDay);
  int64_t LastDailyCheckInTicks() const { return userDataInfo.lastDailyCheckInTicks; }
  // If the save data has no value for one of these, up to VersionPlayed(), or a 0, they return the preference
  // (QvPrefs). So change them through PlayerPrefsHandler, which sets both.
  int Tut1Complete() const;
  void SetTut1Complete(int value);
  int Tut2Complete() const;
  void SetTut2Complete(int value);
  int Tut3Complete() const;  // the step; 99 and above: finished
  void SetTut3Complete(int value);
  int CoopTutComplete() const;
  void SetCoopTutComplete(int value);
  int SkipQuestTutorial() const;
  void SetSkipQuestTutorial(int value) { Store(userDataInfo.skipQuestTut, value); }
  int SkipUpgradeTutorial() const;
  void SetSkipUpgradeTutorial(int value) { Store(userDataInfo.skipUpgradeTut, value); }
  int RedditGrantClaimed() const;
  void SetRedditGrantClaimed(int value) { Store(userDataInfo.redditGrantClaimed, value); }
  int DiscordGrantClaimed() const;
  void SetDiscordGrantClaimed(int value) { Store(userDataInfo.discordGrantClaimed, value); }
  int WhatsappGrantClaimed() const;
  void SetWhatsappGrantClaimed(int value) { Store(userDataInfo.whatsappGrantClaimed, value); }
  int TiktokGrantClaimed() const;
  void SetTiktokGrantClaimed(int value) { Store(userDataInfo.tiktokGrantClaimed, value); }
  int CoopModeCount() const;
  void SetCoopModeCount(int value) { Store(userDataInfo.coopModeCount, value); }
  int MaxCoopMode() const;
  void SetMaxCoopMode(int value) { Store(userDataInfo.maxCoopMode, value); }
  std::string LastCoopModeTicks() const;
  void SetLastCoopModeTicks(const std::string& ticks) { Store(userDataInfo.lastCoopModeTicks, ticks); }
  int GoalTarget() const;  // the player's points for the crowd chest
  float VersionPlayed() const;
  void SetVersionPlayed(float version) { Store(userDataInfo.versionPlayed, version); }

  // Match statistics (UserDataRecords.cpp)
  void GameEnded(bool victory);
  void CoopGameEnded(int waves);
  void BossResult(int ID, int round, bool victory, int statCount);
  void LogRecording(const std::string& recordingId);
  void ResetRecordingHistory();
  const std::vector<std::string>& GetRecordingHistory() { return userDataInfo.userRecords.GetRecordingHistory(); }
  int GetVictories(RecordCategory cat) const { return userDataInfo.userRecords.GetVictories(cat); }
  int GetDefeats(RecordCategory cat) const { return userDataInfo.userRecords.GetDefeats(cat); }
  int GetBestWave(RecordCategory cat) const { return userDataInfo.userRecords.GetBestWave(cat); }
  int GetFavouriteTower(RecordCategory cat) { return userDataInfo.userRecords.GetFavouriteTower(cat); }
  float GetWinrate(RecordCategory cat, int games) const;  // percent; 100 without any matches
  float GetTowerWinrate(int towerID, RecordCategory cat) const;
  float GetTowerAvgWaves(int towerID, RecordCategory cat) const;
  int GetTowerTimesUsed(int towerID, RecordCategory cat) const;
  static std::vector<MatchData> GetLastUsedLoadouts();  // all that are stored, the oldest first
  static std::optional<MatchData> GetLastUsedPvpLoadout();

  // Trophies, which open arenas and the rewards of the trophy road (UserDataTrophies.cpp)
  int TotalTrophies() const { return TotalTrophies(userDataInfo); }
  static int TotalTrophies(const UserDataInfo& record);
  // Each arena's share of the trophies. Overflow from its neighbours can take it past its limit or below 0.
  std::vector<int>& ArenaTrophies() { return userDataInfo.arenaTrophies; }
  void IncrementTrophyCount(int trophyAmount, int arena = -1);  // excess goes to the next arena; -1: the player's arena
  void UpdateArenaTrophyCount(int arenaID, int trophyAmount);   // excess is lost
  void SetTotalTrophyAmount(int totalTrophies);
  void CheckCurrentArena(bool alwaysRaise);  // raises OnArenaChanged if the player has moved, or always
  OrderedMap<int, int>& TrophySeasonRecords() { return Marked(userDataInfo.TrophySeasonRecords, markerKey); }
  void SetTrophyRecord(int trophyCount, int season);
  int GetHighestTrophies(RecordCategory cat) const { return userDataInfo.userRecords.GetHighestTrophies(cat); }
  // Rewards of the trophy road
  bool HasReceivedReward(int uniqueID) const;
  void RequestReward(int index, const TrophyRewardInfo& rewardInfo);
  void ResetReceivedRewards(int resetLevel, int minRewardReset);  // those that need more trophies than both
  bool CanClaimTrophyReward() const;
  int ClaimedTrophyRewardsCount() const { return int(userDataInfo.trophyRewardsProgress.size()); }

  // Experience, which players get for upgrading cards (UserDataExperience.cpp)
  std::vector<int> ExperienceLevels = defaultExperienceLevels;  // points at which each level starts
  float ExperienceModifier = 0;  // added to UpgradeModifier() for each level of each card
  float CriticalModifier = 0;    // added to CurrentCriticalMultiplier() for each experience point
  int ExperiencePoints() const { return userDataInfo.experiencePoints; }
  void SetExperiencePoints(int value) { Store(userDataInfo.experiencePoints, value, OnExperienceChange); }
  float UpgradeModifier() const { return userDataInfo.upgradeModifier; }
  void SetUpgradeModifier(float value) { Store(userDataInfo.upgradeModifier, value, OnUpgradeModifierChanged); }
  void LoadExperienceThresholds();
  int CurrentExperienceLevel() const;
  static std::vector<int> ExperienceBonus();  // in percent, for each level
  void CalculateExperiencePoints();
  void CalculateUpgradeModifier();
  void CalculateUpgradeModifier(int totalUpgrades);
  float CurrentCriticalMultiplier() const;
  int CurrentCriticalMultiplierDisplay() const { return int(CurrentCriticalMultiplier() * 100); }

  // Rewards (UserDataRewards.cpp). See RewardTypeOf for the values of `rewardType`. Check CanAddReward before you mark
  // a reward as claimed.
  static bool CanAddReward(const RewardInfo& rewardInfo);
  // Afterwards, `overrideCardId` is the id of the card that was given, or -1.
  void AddReward(const std::string& rewardType, int amount, int rewardArena, const std::string& rewardId,
                 ChestOrigin chestOrigin, int& overrideCardId, const std::string& cardPool);
  void AddReward(const TrophyRewardInfo& rewardInfo);
  void AddReward(const BattlePassRewardInfo& rewardInfo, bool premium);
  void AddReward(const DailyCheckInRewardInfo& rewardInfo, int checkInDay);
  void AddReward(const PointEventRewardInfo& rewardInfo);
  void AddReward(EventID eventID, const EventRewardInfo& rewardInfo);
  void AddReward(const ReferralRewardInfo& rewardInfo);
  void CheckDraftTutorial() { OnTicketSeen.Raise(); }

  // The season pass, and changes of season (UserDataSeason.cpp)
  int GetBattlePassPoints() const { return userDataInfo.battlePassPoints; }
  void SetBattlePassPoints(int value, bool useDailyCap, bool allowDecrease);
  int BattlePassTier() const;
  int BattlePassCurrentTierPoints() const;
  bool IsBattlePassUnlocked() const { return userDataInfo.isVip; }
  int HeartsLeftToday() const;  // hearts that the player can still get today
  bool HasHitBattlePassDailyLimit() const { return HeartsLeftToday() == 0; }
  void UpdateBattlePassTimeStamp();  // resets the hearts of the day on a new day
  bool HasReceivedBattlePassReward(int uniqueID, bool premium) const;
  void RequestBattlePassReward(const BattlePassRewardInfo& rewardInfo, bool premium);
  void UnlockBattlePass(bool unlock);
  void UnlockPlusTiers();  // those included in the larger purchase
  void UnlockNextTier();
  void BeginFirstSeason();  // does nothing while only the device's clock is known
  bool IsNewSeason() const;
  bool CurrentSeasonProgressIsImprobable() const;
  static bool IsImpossibleQuestWeek(DateTime now, QuestCategory category);
  NewSeasonInfo NewSeason();
  int RewardBattlePassBonusBank();  // pays for the tiers beyond the last one; returns the coins
  int CoinsBanked() const;          // paid for this season already, because a wrong clock ended it too early
  // How many trophies the player keeps when the season changes. `minRewardReset` is for ResetReceivedRewards().
  int GetResetTrophies() const;
  int GetResetTrophies(int& minRewardReset) const;

  // Special events (UserDataEvents.cpp). Numbers are -1 if the player hasn't entered the event.
  static inline bool IsBackupRoster = false;  // if set, the event page hides the line-up that was saved last
  OrderedMap<std::string, int>& UserSpecialEventsHistory() { return userDataInfo.userSpecialEventsHistory; }
  bool HasStartedEvent(EventID eventID) const;
  bool HasStartedEvent(const std::string& uniqueID) const;
  int SpecialEventWins(EventID eventID) const;
  int SpecialEventLoses(EventID eventID) const;
  int SpecialEventMaxWins(EventID eventID) const;
  int SpecialEventMaxLoses(EventID eventID) const;
  int SpecialEventRetries(EventID eventID) const;
  bool HasFinishedEvent(EventID eventID) const;
  std::string SpecialEventUniqueID(EventID eventID) const;  // of the run that was entered
  int SpecialEventUniqueEventID(EventID eventID) const;     // its `eventGraphicIndex`
  std::vector<int> SpecialEventRewardProgress(EventID eventID) const;
  bool HasReceivedSpecialEventReward(EventID eventID, int wins) const;
  std::optional<std::vector<CardAndLevel>> GetSpecialEventPlayerRoster(EventID eventID) const;
  bool GetIsPlayerEventLocked(EventID eventID, int playerID) const;  // whether the event has chosen this card
  bool HasPlayedAIOpponentProfileID(EventID eventID, int aiOpponentProfileID) const;
  void OnNewSpecialEventStarted(const SpecialEventInfo& specialEventInfo);
  void OnSpecialEventGameStart(EventID eventID);  // the match counts as lost until it is won
  void OnSpecialEventGameOver(EventID eventID, MatchResult matchResult);
  void OnSpecialEventDevMenu(EventID eventID, MatchResult matchResult);  // for testers: adds a result
  void OnSpecialEventMatchWin(EventID eventID);
  void OnSpecialEventMatchLose(EventID eventID);
  void UndoOnSpecialEventMatchLose(EventID eventID);
  void RetireFromSpecialEvent(EventID eventID);
  void RetrySpecialEvent(EventID eventID);
  void FinishSpecialEvent(EventID eventID, bool forceFinish);
  void CheckSpecialEventUniqueID(EventID eventID, const std::string& uniqueID);
  void SetSpecialEventPlayerRoster(EventID eventID, const std::vector<CardAndLevel>& playerRoster, bool isBackup);
  // `featuredStatus` says for each card whether the event has chosen it. None of the cards may be null.
  void SetSpecialEventPlayerRoster(EventID eventID, const std::vector<CardAndLevel>& playerRoster,
                                   const std::vector<bool>& featuredStatus);
  void AddAIOpponentProfileID(EventID eventID, int aiOpponentProfileID);
  void RequestEventReward(EventID eventID, const EventRewardInfo& rewardInfo, int wins);

  // Point events, daily check-in, referrals, and what friends see (UserDataPoints.cpp)
  void GrantEventPoints(const std::string& eventId, int points);
  void SetEventPoints(const std::string& eventId, int points);
  int GetEventPoints(const std::string& eventId) const;
  bool HasReceivedPointEventReward(const std::string& eventName, int uniqueID);
  bool RequestPointEventReward(const std::string& eventName, const PointEventRewardInfo& rewardInfo);
  std::vector<int>& DailyCheckInProgress() { return userDataInfo.dailyCheckInProgress; }
  void ResetDailyCheckinRewardProgress();
  bool RequestReferralReward(const ReferralRewardInfo& rewardInfo);
  std::string PhotonUserID();  // created on first use
  std::string PhotonKey();     // proves that the id belongs to this player
  PublicProfile Pp();
  static void FireGoalProgressChangeEvent();

  // A player who returns after more than HoursAwayForEasyMatchups should get EasyMatchupsOnReturn easy opponents. The
  // choice of opponents ignores this so far.
  int HoursAwayForEasyMatchups = 38, EasyMatchupsOnReturn = 2;

  void OnCreate() override;
  void OnDestroy() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  MEMBERS(UserData, Component, ExperienceLevels, ExperienceModifier, CriticalModifier, HoursAwayForEasyMatchups,
          EasyMatchupsOnReturn)

 private:
  static const std::vector<int> defaultExperienceLevels;

  // Sets a value and saves it. Then raises the event, with the value if it takes one.
  template <class T>
  void Store(T& field, std::type_identity_t<T> value) {
    field = std::move(value);
    SaveUserData(true);
  }
  template <class T, class... A>
  void Store(T& field, std::type_identity_t<T> value, Event<A...>& event) {
    Store(field, std::move(value));
    if constexpr (sizeof...(A) == 0)
      event.Raise();
    else
      event.Raise(field);
  }

  int TargetSeason() const;
  void LeaveSeason(int coinsBanked);
  void EnterSeason(const LeftCardSeason& season);
  int CarryOverTrophies(const LeftCardSeason& next, bool goesBack);

  int Balance(Currency currency) const;
  void SetBalance(Currency currency, int amount);
  bool Load();  // false if the file can't be opened right now
  Routine RetryLoad();
  void Initialize();
  void ResetGameOpen();
  void Sanitize();
  void OnBundlesLoaded();
  void SaveIfChanged();

  bool finishedLoading = false;
  bool hasUnsavedChanges = false;
  std::shared_ptr<::Session> session;
};
