#pragma once
#include "game/cards/menus/quests/Quest.h"
#include "game/cards/record/events/QuestTime.h"

// One of the player's quests, with its progress.
struct ActiveQuest : Quest {
  int questID = 0;  // unique among the player's quests
  int questProgress = 0;
  bool complete = false;      // its goal has been reached
  bool redeemed = false;      // its reward has been collected
  bool hasRefreshed = false;  // its task has been replaced, or started again
  int specificIndex = -1;     // index in `questSpecifics`; −1 = none
  // Countdowns: until the quest ends, until the player can work on it, and until the list shows it.
  QuestTime questTime, lockedTime, hideTime;
  std::vector<int> exclusiveIDs;  // nothing fills these two so far
  std::vector<std::string> exclusiveStrings;

  ActiveQuest() = default;
  explicit ActiveQuest(const Quest& definition);

  void Progress(int value) { SetProgress(questProgress + value); }
  void SetProgress(int value);
  void Complete();                      // gives the reward, and marks the quest as redeemed
  void Refresh(const Quest& newQuest);  // replaces its task and rewards
  void SelectSpecifics();               // picks one of `questSpecifics` for the description

  bool CountsTowardsBonus() const;  // towards the daily bonus
  // For a bonus quest, the category whose redeemed quests it counts. Otherwise empty.
  std::optional<QuestCategory> CountedByBonus() const;
  // Whether its goal is to clear all quests of a day or week. Always false with `checkMainOnly`, which excludes them.
  bool IsClearBonusQuest(bool checkMainOnly) const;
  bool EndsWithDay() const;
  bool EndsWithWeek() const;
  bool HasSpecifics() const { return specificIndex >= 0; }
  bool IsSeasonBased() const;  // belongs to one of the season's four weeks
  bool IsReplacedBySeason() const;
  bool ForceRemove();                                    // whether to remove it before its time is up
  bool CheckLockState() { return Elapsed(lockedTime); }  // true once it is unlocked
  bool CheckHideState() { return Elapsed(hideTime); }    // true once the list shows it
  bool IsHidden() { return !CheckHideState(); }

  std::string GetDescription() const;
  std::string GetLocalizedDescription() const;
  std::string GetRewardString() const;
  void Report(const std::string& type) const;

 private:
  static bool Elapsed(QuestTime& time);  // updates the countdown first
  void CheckQuestCompleted();
};
FIELDS_OF(ActiveQuest, Quest, questID, questProgress, complete, redeemed, hasRefreshed, specificIndex, questTime,
          lockedTime, hideTime, exclusiveIDs, exclusiveStrings)
