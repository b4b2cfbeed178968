#pragma once
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// The goal of a quest. The numbers are saved, and must stay below 128: see ParseAnyCase.
enum class QuestType : int {
  WatchAd = 6,
  ClearDaily = 7,
  EarnGold = 11,
  PlayAnyGame = 12,
  GainTrophy = 13,
  OpenGoalChest = 16,
  BuyDailyDeal = 17,
  EarnTrophyRoad = 18,
  UpgradeTower = 21,
  ClearWeekly = 25,
  UnlockSpecificChest = 27,
  OpenSpecificChest = 28,
  EarnSpecificTrophyRoad = 30,
  UseMagicalExchange = 31,
  EarnHearts = 32,
  UnlockChest = 48,
  WatchRewardedAd = 50,
  ClearMain = 72
};

// Which list a quest belongs to, and when it ends. The numbers of this and the next two enums are saved, so add new
// values at the end. Keep the weeks and their bonuses in order: the code counts through them.
enum class QuestCategory : int {
  Ad,
  Daily,
  Weekly,
  Special,
  Bonus,
  Sample,
  WeeklyBonus,
  Tutorial,
  WeekOne,
  WeekTwo,
  WeekThree,
  WeekFour,
  WeekOneBonus,
  WeekTwoBonus,
  WeekThreeBonus,
  WeekFourBonus,
  Main
};

// When a quest is removed from the player's list. NextSession and Restart have no effect so far.
enum class QuestExpire : int { Season, Duration, Never, OnRedeem, NextSession, Restart, OnComplete };

// Special: one of the listed cards. Cards: a card of a listed rarity. Hearts: points for the season pass.
enum class QuestRewardType : int { Gold, Gems, Special, Hearts, Cards };

struct QuestReward {
  QuestRewardType rewardType = QuestRewardType::Gold;
  int rewardQuantity = 0;
  std::vector<int> specialRewardIndex;  // Special: card ids; Cards: indices in `cardRarities`
  int rolledRewardIndex = -1;           // id of the card that was drawn; −1 = none yet
  std::string rewardDisplay;            // shown after the amount

  QuestReward() = default;
  QuestReward(QuestRewardType type, int quantity, const std::string& specialIndex, const std::string& display);
  void RollReward();
};
FIELDS(QuestReward, rewardType, rewardQuantity, specialRewardIndex, rolledRewardIndex, rewardDisplay)

// A quest as written in the catalogue. New fields also have to be copied in the constructor of Quest.
struct JSONQuest {
  int ID = 0, Set = 0;
  std::string qType, qCategory, qExpire;
  int qTarget = 0;
  std::string qDescription;
  bool newUsersOnly = false, allowAddMidseason = false, gameEndReset = false, pvpGameLossReset = false,
       coopGameLossReset = false, eventGameLossReset = false, seasonEndReset = false;
  int minArena = 0, maxArena = 0;
  std::vector<std::string> rType;
  std::vector<int> rQuantity;
  std::vector<std::string> rDisplay, rSpecial;
  std::vector<int> sID;
  std::vector<std::string> sID2, sName;
  bool rerollOnComplete = false;
  int lockDuration = 0, hideDuration = 0;
  bool isPlaceholder = false, assignedByPlaceholder = false;
  int replacedByID = 0, replacedByIDPayer = 0;
  bool removeForPayers = false;
};
FIELDS(JSONQuest, ID, Set, qType, qCategory, qExpire, qTarget, qDescription, newUsersOnly, allowAddMidseason,
       gameEndReset, pvpGameLossReset, coopGameLossReset, eventGameLossReset, seasonEndReset, minArena, maxArena, rType,
       rQuantity, rDisplay, rSpecial, sID, sID2, sName, rerollOnComplete, lockDuration, hideDuration, isPlaceholder,
       assignedByPlaceholder, replacedByID, replacedByIDPayer, removeForPayers)

// Replaces `word` where it stands alone: NUM in "NUM matches", but not in "NUMBER".
std::string WithWholeWord(std::string text, std::string_view word, const std::string& value);

// A quest that players can get. New fields about its task also have to be copied in ActiveQuest::Refresh().
struct Quest {
  struct SpecificEntry {  // one of the alternatives for REPLACE in the description
    int entryID = 0;
    std::string entryStringID, entryName;
  };
  int trackingID = 0, questSet = 0;
  QuestType questType = QuestType::PlayAnyGame;
  QuestCategory questCategory = QuestCategory::Ad;
  QuestExpire questExpire = QuestExpire::Season;
  std::vector<QuestReward> questRewards;
  int questTarget = 0;
  std::string questDescription;
  bool allowAddMidseason = false, newUsersOnly = false;
  // When its progress is reset. So far, only `resetOnSeasonEnd` has an effect.
  bool resetOnGameEnd = false, resetOnPVPGameLoss = false, resetOnCoopGameLoss = false, resetOnEventGameLoss = false,
       resetOnSeasonEnd = false;
  bool rerollOnComplete = false;
  int lockDuration = 0;                // seconds that it stays locked after the season's start
  int hideDuration = 0;                // seconds that it stays hidden after the player gets it
  bool isPlaceholder = false;          // replacements are inserted before the first placeholder
  bool assignedByPlaceholder = false;  // seasons don't add it: it only replaces another quest
  int replacedByID = 0;                // id of the quest that replaces it; below 1 = none
  int replacedByIDPayer = 0;           // the same for players who have paid with real money
  bool removeForPayers = false;
  std::vector<SpecificEntry> questSpecifics;  // ProgressQuests() skips quests that have any

  Quest() = default;
  Quest(const JSONQuest& json, bool& questValid);  // `questValid` is false if the entry can't be used
  void SetQuestDescription(const std::string& text);
  void AddSpecifics(const std::string& idList, const std::string& nameList);
  bool CanAdd() const;
  bool CanAddMidseason() const { return allowAddMidseason && CanAdd(); }
};
FIELDS(Quest::SpecificEntry, entryID, entryStringID, entryName)
FIELDS(Quest, trackingID, questSet, questType, questCategory, questExpire, questRewards, questTarget, questDescription,
       allowAddMidseason, newUsersOnly, resetOnGameEnd, resetOnPVPGameLoss, resetOnCoopGameLoss, resetOnEventGameLoss,
       resetOnSeasonEnd, rerollOnComplete, lockDuration, hideDuration, isPlaceholder, assignedByPlaceholder,
       replacedByID, replacedByIDPayer, removeForPayers, questSpecifics)

// The catalogue, sorted into the lists from which quests are drawn.
struct QuestPool {
  using Quests = std::vector<Quest>;
  std::optional<Quest> adQuest, bonusQuest, weeklyBonusQuest, tutorialQuest;
  Quests dailyQuestPool, weeklyQuestPool, specialQuestPool;  // quests drawn one by one are taken out of these lists
  // Sets of quests that are given together, by number
  OrderedMap<int, Quests> dailyQuestSets, weeklyQuestSets, specialQuestSets;
  Quests weekQuests[4];  // by week of the season
  std::optional<Quest> weekBonusQuests[4];
  Quests mainQuests;

  explicit QuestPool(const std::vector<JSONQuest>& catalogue, int arena);
  void AddDailyQuest(int set, const Quest& quest) { AddTo(dailyQuestPool, dailyQuestSets, set, quest); }
  void AddWeeklyQuest(int set, const Quest& quest) { AddTo(weeklyQuestPool, weeklyQuestSets, set, quest); }
  void AddSpecialQuest(int set, const Quest& quest) { AddTo(specialQuestPool, specialQuestSets, set, quest); }
  Quests GetDailyQuestSet(int set) const { return LookupOr(dailyQuestSets, set, Quests()); }
  Quests GetWeeklyQuestSet(int set) const { return LookupOr(weeklyQuestSets, set, Quests()); }
  std::vector<int> GetNonFTUEDailySets() const;  // without the sets for new players (FTUE), which are given in order
  std::vector<int> GetNonFTUEWeeklySets() const;

 private:
  void Add(const Quest& quest);
  static void AddTo(Quests& pool, OrderedMap<int, Quests>& sets, int set, const Quest& quest);
};
