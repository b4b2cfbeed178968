#pragma once
#include "game/cards/menus/quests/ActiveQuest.h"

// The player's quests, as they are stored.
struct QuestTracker {
  std::vector<ActiveQuest> activeQuests;     // in the order shown
  std::vector<ActiveQuest> completedQuests;  // that have left the list
  QuestTime nextDailyQuest, nextWeeklyQuest;
  bool initialized = false, dailiesChecked = false, weekliesChecked = false;
  bool assignedSeasonQuests = false;
  std::vector<int> questsToAdd;           // ids of quests that replace some which the last check removed
  std::vector<ActiveQuest> lapsedQuests;  // finished, but not collected in time

  void Initialize() { *this = {.initialized = true}; }
  void RemoveActiveQuest(int index);
  void KeepLapsed(const ActiveQuest& quest);
  void ExpireDailyQuests();
  void ExpireWeeklyQuests();
  int RemoveSeasonQuests();  // both return how many they removed
  int RemoveOtherQuestsOnNewSeason();
  static void SendExpireEventOnNewSeason(int expired);
  bool IDInUse(int questID) const;
  bool HasQuestActive(int trackingID) const;
  bool HasQuestCompleted(int trackingID) const;
  bool CanAddMidseason(int trackingID) const { return !HasQuestActive(trackingID) && !HasQuestCompleted(trackingID); }
  int Count(QuestCategory category) const;
  int dailyQuestCount() const { return Count(QuestCategory::Daily); }
  int weeklyQuestCount() const { return Count(QuestCategory::Weekly); }
  int specialQuestCount() const { return Count(QuestCategory::Special); }
  bool dailiesRedeemed() const;  // the advertisement and the bonus, too
  bool weekliesRedeemed() const;
};
FIELDS(QuestTracker, activeQuests, completedQuests, nextDailyQuest, nextWeeklyQuest, initialized, dailiesChecked,
       weekliesChecked, assignedSeasonQuests, questsToAdd, lapsedQuests)

// The quests of the card game: three small jobs a day and three a week, each batch with a bonus for all of them. The
// driving game has quests of its own. Nothing runs by itself: quests are checked when the menu opens and a match ends.
//
//   QuestManager.cpp   the list, its checks and periods     QuestSeasons.cpp   quests that come with a season
//   QuestCounts.cpp    what moves them on
class QuestManager {
 public:
  using QuestType = ::QuestType;
  using QuestCategory = ::QuestCategory;
  using QuestExpire = ::QuestExpire;
  using RewardType = QuestRewardType;

  struct QuestManagerData {
    int dailyQuestCap = 0, dailyQuestGrant = 0;  // when they are drawn one by one
    float dailyQuestDuration = 0;                // seconds
    int weeklyQuestCap = 0, weeklyQuestGrant = 0;
    float weeklyQuestDuration = 0;
    int specialQuestCap = 0, specialQuestGrant = 0;
    bool replaceAdQuest = false;     // by another daily one, where there are no advertisements
    int ftueDailyQuestSets = 0;      // the first sets come in order
    bool useDailyQuestSets = false;  // the later ones by chance
    int ftueWeeklyQuestSets = 0;
    bool useWeeklyQuestSets = false, disableWeeklyQuests = false;
    // Each season brings quests of its own. They take away those of the day and the week, also finished ones that wait
    // to be collected; the next day and week bring new ones beside them.
    bool useSeasonQuests = false;
    int midseasonInsertIndex = 0;  // below 0: at the end
  };
  static inline std::optional<QuestManagerData> ManagerData;
  static inline QuestTracker questTracker;
  static inline std::unique_ptr<QuestPool> questPool;   // made once a run, for the arena that the player has then
  static inline Event<> QuestsUpdated, RefreshDisplay;  // a quest has changed; the list has

  static void CheckQuests(bool notifyOnCompletion);
  static void LoadQuests();
  static void SaveQuests();
  static void LoadQuestManagerData();
  static void LoadQuestPool(bool removeExistingQuests);
  static void NewQuest();
  static bool PeriodIsOver();  // a day's or a week's: the next check brings new quests

  static void ProgressQuests(QuestType type, int value);
  static void RedeemQuest(int questID);
  // Another quest takes its place, unless it is complete. `invoke` also raises QuestsUpdated.
  static void RefreshQuest(int questID, bool invoke);
  static void VerifyClearQuests();  // a bonus counts what has been redeemed

  static void AddQuestByID(int trackingID, QuestCategory category);
  static void AddSeasonQuests();
  static void AddUpdatedSeasonQuests();
  static void NewSeason();
  static void ResetPerSeasonQuests();

  // A number below 0 and an empty text keep the defaults of a new quest.
  static void AddCustomQuest(int insertIndex, int trackingNumber, const std::string& category,
                             const std::string& questType, int target, int progress, const std::string& description,
                             int gemReward, int coinReward, const std::string& specificIds,
                             const std::string& specificNames, bool resetOnGameEnd, bool resetOnLoss);

  static int GenerateQuestID();
  static ActiveQuest GetActiveQuest(int questID);  // an empty one when there is none
  static void ExpireDailyQuests();
  static void ExpireWeeklyQuests();
  static std::string GetTimeUntilWeeklyQuest(int week);
  static std::vector<QuestCategory> CompletedCategories();  // of the active quests that are complete
  // Whether such a quest is complete and waits to be collected
  static bool CompletedTutorialQuest();
  static bool CompletedQuestWithID(int id);
  static bool CompletedQuestOfType(int questType);
  static bool WeeklyEnabled() { return !ManagerData || !ManagerData->disableWeeklyQuests; }
  static bool IsListed(ActiveQuest& quest);  // the player can see it: it has come, and is not switched off
  static bool WaitsInList(ActiveQuest& quest) { return IsWaiting(quest) && IsListed(quest); }  // to be collected
  static void NotifyQuests(bool redeemableQuest);
  static void ListWasSeen();  // until new quests come, the menu no longer points at them

 private:
  friend struct QuestTracker;
  using Quests = QuestPool::Quests;
  static void BringBackLapsed();
  static void StartDailyPeriod();
  static void StartWeeklyPeriod();
  static void Activate(const Quest& quest) { questTracker.activeQuests.emplace_back(quest); }
  static void Activate(const std::optional<Quest>& quest) {
    if (quest) Activate(*quest);
  }
  static void Activate(const Quests& quests) {
    for (const Quest& quest : quests) Activate(quest);
  }
  static void ActivateOneOf(Quests& pool);  // and takes it out of the pool
  static bool IsWaiting(const ActiveQuest& quest) { return quest.complete && !quest.redeemed; }

  static inline bool loaded = false;              // whether the stored quests have been read
  static inline bool callRefreshDisplay = false;  // the list has changed since a quest was redeemed
};
FIELDS(QuestManager::QuestManagerData, dailyQuestCap, dailyQuestGrant, dailyQuestDuration, weeklyQuestCap,
       weeklyQuestGrant, weeklyQuestDuration, specialQuestCap, specialQuestGrant, replaceAdQuest, ftueDailyQuestSets,
       useDailyQuestSets, ftueWeeklyQuestSets, useWeeklyQuestSets, disableWeeklyQuests, useSeasonQuests,
       midseasonInsertIndex)
