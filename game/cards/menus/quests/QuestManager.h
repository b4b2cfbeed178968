#pragma once
#include "game/cards/menus/quests/ActiveQuest.h"

// The player's quests, as they are saved.
struct QuestTracker {
  std::vector<ActiveQuest> activeQuests;     // in the order shown
  std::vector<ActiveQuest> completedQuests;  // no longer in the list
  QuestTime nextDailyQuest, nextWeeklyQuest;
  bool initialized = false;
  bool dailiesChecked = false, weekliesChecked = false;  // the player has seen the current quests
  bool assignedSeasonQuests = false;
  std::vector<int> questsToAdd;           // replacements for removed quests, by tracking id
  std::vector<ActiveQuest> lapsedQuests;  // finished, but not collected in time

  void Initialize() { *this = {.initialized = true}; }
  void RemoveActiveQuest(int index);
  void KeepUncollected(const ActiveQuest& quest);
  void ExpireDailyQuests();
  void ExpireWeeklyQuests();
  int RemoveSeasonQuests();  // this and the next return the number of removed quests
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
  bool dailiesRedeemed() const;  // including the ad quest and the bonus
  bool weekliesRedeemed() const;
};
FIELDS(QuestTracker, activeQuests, completedQuests, nextDailyQuest, nextWeeklyQuest, initialized, dailiesChecked,
       weekliesChecked, assignedSeasonQuests, questsToAdd, lapsedQuests)

// Manages the quests of the card game: three small tasks a day and three a week, each set with a bonus for completing
// all of them. The driving game has its own quests. CheckQuests() updates the list when the menu opens, when a match
// ends, and when a day or a week is over.
//
//   QuestManager.cpp   the list, its checks and periods     QuestSeasons.cpp   quests that come with a season
//   QuestCounts.cpp    what counts as progress
class QuestManager {
 public:
  using QuestType = ::QuestType;
  using QuestCategory = ::QuestCategory;
  using QuestExpire = ::QuestExpire;
  using RewardType = QuestRewardType;

  struct QuestManagerData {
    int dailyQuestCap = 0;         // maximum in the list, if they are drawn one by one
    int dailyQuestGrant = 0;       // how many a new day brings, up to that maximum
    float dailyQuestDuration = 0;  // seconds
    int weeklyQuestCap = 0, weeklyQuestGrant = 0;
    float weeklyQuestDuration = 0;
    int specialQuestCap = 0, specialQuestGrant = 0;
    bool replaceAdQuest = false;     // with another daily quest, if there are no ads
    int ftueDailyQuestSets = 0;      // how many sets new players get in order
    bool useDailyQuestSets = false;  // afterwards, a random set; false: single quests
    int ftueWeeklyQuestSets = 0;
    bool useWeeklyQuestSets = false, disableWeeklyQuests = false;
    // Each season has its own quests. They replace the daily and weekly ones, even those that are finished but not
    // collected yet. The next day and week bring new daily and weekly quests in addition.
    bool useSeasonQuests = false;
    int midseasonInsertIndex = 0;  // negative = at the end
  };
  static inline std::optional<QuestManagerData> ManagerData;
  static inline QuestTracker questTracker;
  static inline std::unique_ptr<QuestPool> questPool;  // created once per run, for the arena that the player is in then
  static inline Event<> QuestsUpdated;                 // a quest has changed
  static inline Event<> RefreshDisplay;                // quests have been added or removed

  static void CheckQuests(bool notifyOnCompletion);
  static void LoadQuests();
  static void SaveQuests();
  static void LoadQuestManagerData();
  static void LoadQuestPool(bool removeExistingQuests);  // true: single draws leave out types that the player has
  static void NewQuest();                                // gives the quests of a new day or week, if one is due
  static bool PeriodIsOver();                            // a day or a week has ended: the next check gives new quests

  static void ProgressQuests(QuestType type, int value);
  static bool RedeemQuest(int questID);  // returns false if the player's data isn't loaded yet
  // Replaces the quest with another one, unless it is complete. `invoke` also raises QuestsUpdated.
  static void RefreshQuest(int questID, bool invoke);
  static void VerifyClearQuests();  // updates the progress of quests that count other quests

  static void AddQuestByID(int trackingID, QuestCategory category);
  static void AddSeasonQuests();         // in place of the previous season's, the daily and the weekly ones
  static void AddUpdatedSeasonQuests();  // adds those that are new in the catalogue
  static void NewSeason();
  static void ResetPerSeasonQuests();

  // For guides. Negative numbers and empty texts mean the defaults: a tutorial quest to play any match, listed last.
  static void AddCustomQuest(int insertIndex, int trackingNumber, const std::string& category,
                             const std::string& questType, int target, int progress, const std::string& description,
                             int gemReward, int coinReward, const std::string& specificIds,
                             const std::string& specificNames, bool resetOnGameEnd, bool resetOnLoss);

  static int GenerateQuestID();
  static ActiveQuest GetActiveQuest(int questID);  // an empty one if there is none
  static void ExpireDailyQuests();
  static void ExpireWeeklyQuests();
  static std::string GetTimeUntilWeeklyQuest(int week);
  static std::vector<QuestCategory> CompletedCategories();  // of the active quests that are complete
  // Whether such a quest is complete, but not collected yet
  static bool CompletedTutorialQuest();
  static bool CompletedQuestWithID(int id);
  static bool CompletedQuestOfType(int questType);
  static bool WeeklyEnabled() { return !ManagerData || !ManagerData->disableWeeklyQuests; }
  static bool IsListed(ActiveQuest& quest);  // the player can see it: it isn't hidden, and its kind isn't disabled
  // Complete and visible to the player, but not collected yet.
  static bool CanBeCollected(ActiveQuest& quest) { return IsUncollected(quest) && IsListed(quest); }
  static void NotifyQuests(bool redeemableQuest);  // shows the menu's badge for quests
  static void MarkAsSeen();                        // the menu no longer marks the current quests as new

 private:
  friend struct QuestTracker;
  using Quests = QuestPool::Quests;
  static void RestoreLapsed();
  static void RemoveEndedQuests(bool periodsMayEnd, bool notifyOnCompletion);
  static void AddNewQuests(bool periodsMayEnd);
  static void StartDailyPeriod();
  static void StartWeeklyPeriod();
  static void Activate(const Quest& quest) { questTracker.activeQuests.emplace_back(quest); }
  static void Activate(const std::optional<Quest>& quest) {
    if (quest) Activate(*quest);
  }
  static void Activate(const Quests& quests) {
    for (const Quest& quest : quests) Activate(quest);
  }
  static void ActivateOneOf(Quests& pool);  // a random one, which leaves the pool
  static bool IsUncollected(const ActiveQuest& quest) { return quest.complete && !quest.redeemed; }

  static inline bool loaded = false;              // the saved quests have been loaded
  static inline bool callRefreshDisplay = false;  // the list has changed since RedeemQuest() was called
};
FIELDS(QuestManager::QuestManagerData, dailyQuestCap, dailyQuestGrant, dailyQuestDuration, weeklyQuestCap,
       weeklyQuestGrant, weeklyQuestDuration, specialQuestCap, specialQuestGrant, replaceAdQuest, ftueDailyQuestSets,
       useDailyQuestSets, ftueWeeklyQuestSets, useWeeklyQuestSets, disableWeeklyQuests, useSeasonQuests,
       midseasonInsertIndex)
